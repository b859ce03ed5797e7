import { TestBed } from '@angular/core/testing';
import { of, throwError } from 'rxjs';
import { CmsService } from '../../core/content/cms.service';
import { AdventCalendarPageComponent } from './advent-calendar-page.component';

it('the advent calendar opens even if its headings can’t be loaded, and keeps those that it has loaded before', async () => {
  const answers = [undefined, [{ calendar_title: 'Adwent' }], undefined];
  let reads = 0;
  const cms = {
    getAdventCalendarContent: () => {
      const headings = answers[reads++];
      return headings ? of(headings) : throwError(() => 'none');
    },
    getAdventCalendar: () => of([{ index: `0${reads}/24`, active: 'false' }]),
  };
  TestBed.configureTestingModule({ providers: [{ provide: CmsService, useValue: cms }] });
  const { componentInstance, nativeElement } = TestBed.createComponent(AdventCalendarPageComponent);
  const shown = () => (nativeElement as HTMLElement).textContent.replace(/\s+/g, ' ');
  await vi.waitFor(() => expect(shown()).toMatch(/^ ?01\/24/));
  for (const window of ['02/24', '03/24']) {
    componentInstance['calendar'].reload();
    await vi.waitFor(() => expect(shown()).toMatch(new RegExp(`^ ?Adwent ?${window}`)));
  }
});

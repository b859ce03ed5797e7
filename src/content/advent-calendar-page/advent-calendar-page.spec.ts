import { TestBed } from '@angular/core/testing';
import { of, throwError } from 'rxjs';
import { CmsService } from '../../core/content/cms.service';
import { AdventCalendarPageComponent } from './advent-calendar-page.component';

it('shows the windows though the document of the headings can’t be had', async () => {
  const cms = {
    getAdventCalendarContent: () => throwError(() => 'none'),
    getAdventCalendar: () => of([{ index: '01/24', active: 'false' }]),
  };
  TestBed.configureTestingModule({ providers: [{ provide: CmsService, useValue: cms }] });
  const page = TestBed.createComponent(AdventCalendarPageComponent).nativeElement as HTMLElement;
  await vi.waitFor(() => expect(page.querySelector('button')?.textContent).toContain('01/24'));
});

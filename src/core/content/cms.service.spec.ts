import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { AppTypeService } from '../device/app-type.service';
import { CmsService } from './cms.service';

it.each([
  { status: 404, heard: [[[]], [{}], [[]]], failures: 0 },
  { status: 502, heard: [], failures: 3 },
])('treats a missing menu, slider or list of leagues as empty, but not one that failed to load ($status)', (answer) => {
  vi.spyOn(console, 'error').mockReturnValue();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: AppTypeService, useValue: { appTypeForCmsJson: 'mobile' } },
    ],
  });
  const cms = TestBed.inject(CmsService);
  const [next, error] = [vi.fn(), vi.fn()];
  for (const read of [cms.getMenu(), cms.getSlider(), cms.getPromotedLeagues()])
    (read as ReturnType<typeof cms.getMenu>).subscribe({ next, error });
  for (const request of TestBed.inject(HttpTestingController).match(() => true))
    request.flush('', { status: answer.status, statusText: 'x' });
  expect(next.mock.calls).toEqual(answer.heard);
  expect(error).toHaveBeenCalledTimes(answer.failures);
});

import { inject } from '@angular/core';
import { type Observable, combineLatest, map } from 'rxjs';
import { CmsService } from '../../core/content/cms.service';
import { type Reading, reading } from '../../core/requests/loaded';
import { loadCleaner } from '../../ui/pipes/html.pipe';

/**
 * Loads the operator's texts together with the code that sanitizes their HTML. Otherwise, the parts of the page would
 * appear one after another.
 */
export function readingTexts<T>(read: (cmsService: CmsService) => Observable<T>): Reading<T> {
  const cmsService = inject(CmsService);
  return reading({ read: () => combineLatest([read(cmsService), loadCleaner()]).pipe(map(([texts]) => texts)) });
}

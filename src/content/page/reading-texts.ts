import { inject } from '@angular/core';
import { type Observable, combineLatest, map } from 'rxjs';
import { CmsService } from '../../core/content/cms.service';
import { type Reading, reading } from '../../core/requests/loaded';
import { loadCleaner } from '../../ui/pipes/html.pipe';

/**
 * Loads the operator's texts for a page, and with them the code that cleans their markup: otherwise the page would
 * appear heading by heading.
 */
export function readingTexts<T>(read: (cmsService: CmsService) => Observable<T>): Reading<T> {
  const cmsService = inject(CmsService);
  return reading({ read: () => combineLatest([read(cmsService), loadCleaner()]).pipe(map(([texts]) => texts)) });
}

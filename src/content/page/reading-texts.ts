import { inject } from '@angular/core';
import { type Observable, combineLatest, map } from 'rxjs';
import { CmsService } from '../../core/content/cms.service';
import { type Reading, reading } from '../../core/requests/loaded';
import { loadCleaner } from '../../ui/pipes/html.pipe';

/**
 * Reads the operator's texts for a page. They come once they can be shown all at once: the page isn't drawn heading by
 * heading.
 */
export function readingTexts<T>(read: (cmsService: CmsService) => Observable<T>): Reading<T> {
  const cmsService = inject(CmsService);
  return reading({ read: () => combineLatest([read(cmsService), loadCleaner()]).pipe(map(([texts]) => texts)) });
}

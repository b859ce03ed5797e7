import { type Observable, combineLatest, map } from 'rxjs';
import { type Reading, reading } from '../../core/requests/loaded';
import { loadCleaner } from '../../ui/pipes/html.pipe';

/** For a document of the operator's texts: its page is drawn once, when they can be shown, and not heading by heading. */
export const readingTexts = <T>(read: () => Observable<T>): Reading<T> =>
  reading({ read: () => combineLatest([read(), loadCleaner()]).pipe(map(([texts]) => texts)) });

import { EMPTY, type Observable, catchError, defer, exhaustMap, timer } from 'rxjs';

/**
 * Reads at once, then every `every` ms. While a read is still under way no other one begins, and a failed read doesn't
 * stop the later ones.
 */
export const poll = <Answer>(every: number, read: () => Observable<Answer>): Observable<Answer> =>
  timer(0, every).pipe(exhaustMap(() => defer(read).pipe(catchError(() => EMPTY))));

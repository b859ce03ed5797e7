import { EMPTY, type Observable, catchError, defer, exhaustMap, timer } from 'rxjs';

/**
 * Reads now and then every `every` ms. A read that is still under way is waited for, never doubled, and a failed one
 * leaves the next its turn.
 */
export const poll = <Answer>(every: number, read: () => Observable<Answer>): Observable<Answer> =>
  timer(0, every).pipe(exhaustMap(() => defer(read).pipe(catchError(() => EMPTY))));

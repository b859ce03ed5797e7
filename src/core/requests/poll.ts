import { EMPTY, type Observable, catchError, defer, exhaustMap, timer } from 'rxjs';

/**
 * Calls `read` at once and then every `every` ms, unless the previous read is still running. A failed read doesn't stop
 * the polling.
 */
export const poll = <Answer>(every: number, read: () => Observable<Answer>): Observable<Answer> =>
  timer(0, every).pipe(exhaustMap(() => defer(read).pipe(catchError(() => EMPTY))));

import { type Observable, merge, timer } from 'rxjs';

const LONGEST = 60_000;

/**
 * The wait before a failed read is retried: 2 s, 4 s, 8 s …, so that the phones don't overload a busy server. It ends
 * early when one of `hopes` emits, such as a new connection.
 */
export const backoff = (attempt: number, ...wakeUps: Observable<unknown>[]): Observable<unknown> =>
  merge(timer(Math.min(1000 * 2 ** attempt, LONGEST)), ...wakeUps);

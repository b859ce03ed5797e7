import { type Observable, merge, timer } from 'rxjs';

const LONGEST = 60_000;

/**
 * The wait before a failed read is tried again: 2 s, 4 s, 8 s … A busy server must not be pressed by every phone. An
 * event that gives hope, such as a new connection, ends the wait earlier.
 */
export const backoff = (attempt: number, ...hopes: Observable<unknown>[]): Observable<unknown> =>
  merge(timer(Math.min(1000 * 2 ** attempt, LONGEST)), ...hopes);

import { type Observable, merge, timer } from 'rxjs';

const LONGEST = 60_000;

/** Emits when a failed read may be repeated: after 2 s, 4 s, 8 s and so on, or as soon as one of `wakeUps` emits. */
export const backoff = (attempt: number, ...wakeUps: Observable<unknown>[]): Observable<unknown> =>
  merge(timer(Math.min(1000 * 2 ** attempt, LONGEST)), ...wakeUps);

import { type Observable, timer } from 'rxjs';

const LONGEST = 60_000;

/** The wait before a failed read is tried again: 2 s, 4 s, 8 s … A busy server must not be pressed by every phone. */
export const patience = (attempt: number): Observable<unknown> => timer(Math.min(1000 * 2 ** attempt, LONGEST));

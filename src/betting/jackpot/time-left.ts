import { type Observable, fromEvent, interval, map, merge, of, startWith, takeWhile } from 'rxjs';
import type { ServerClock } from '../../core/requests/server-clock.service';

/** Empty texts for a start that had passed already. */
export interface TimeLeft {
  days: number | '';
  hours: number | '';
  minutes: number | '';
}
export const NO_TIME: TimeLeft = { days: '', hours: '', minutes: '' };

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

/** Emits the time left until a jackpot's start, and completes when it is zero. */
export function timeLeftTo(start: Date | null, period: number, clock: ServerClock): Observable<TimeLeft> {
  const remaining = () => Number(start) - clock.now();
  if (remaining() <= 0) return of(NO_TIME);
  // A phone that wakes up doesn't wait for the next tick.
  return merge(interval(period), fromEvent(document, 'visibilitychange'), clock.corrected).pipe(
    startWith(null),
    map(remaining),
    takeWhile((left) => left > 0, true),
    map((left) => partsOf(Math.max(0, left))),
  );
}

const partsOf = (left: number): TimeLeft => ({
  days: Math.floor(left / HOUR / 24),
  hours: Math.floor((left / HOUR) % 24),
  minutes: Math.floor((left / MINUTE) % 60),
});

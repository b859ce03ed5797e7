import { type Observable, fromEvent, interval, map, merge, of, startWith, takeWhile } from 'rxjs';
import type { ServerClock } from '../../core/requests/server-clock.service';

export interface TimeLeft {
  days: number | '';
  hours: number | '';
  minutes: number | '';
}
export const NO_TIME: TimeLeft = { days: '', hours: '', minutes: '' };

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

/** Emits the time left until `start`, and completes when there is none left. */
export function timeLeftTo(start: Date | null, period: number, clock: ServerClock): Observable<TimeLeft> {
  const remaining = () => Number(start) - clock.now();
  if (remaining() <= 0) return of(NO_TIME);
  // Updates the countdown immediately when a phone wakes up.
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

import { ServerClock } from '../../core/requests/server-clock.service';
import { type TimeLeft, timeLeftTo } from './time-left';

const HOUR = 3_600_000;

describe('time left', () => {
  const seen = (shown: TimeLeft[]) => Object.values(shown.at(-1)!);
  beforeEach(() => void vi.useFakeTimers({ now: 0 }));
  afterEach(() => void vi.useRealTimers());

  it('counts down to zero, even if the phone slept past the start', () => {
    const shown: TimeLeft[] = [];
    timeLeftTo(new Date(50 * HOUR + 90_000), 60_000, new ServerClock()).subscribe((left) => shown.push(left));
    expect(seen(shown)).toEqual([2, 2, 1]);
    vi.advanceTimersByTime(60_000);
    expect(seen(shown)).toEqual([2, 2, 0]);
    vi.setSystemTime(60 * HOUR);
    document.dispatchEvent(new Event('visibilitychange'));
    expect(seen(shown)).toEqual([0, 0, 0]);
    expect(vi.getTimerCount()).toBe(0);
  });

  it.each([new Date(-1), null])('is empty for a start of %s', (start) => {
    const shown: TimeLeft[] = [];
    timeLeftTo(start, 1_000, new ServerClock()).subscribe((left) => shown.push(left));
    expect(shown.map((left) => Object.values(left))).toEqual([['', '', '']]);
  });
});

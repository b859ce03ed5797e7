import { TestBed } from '@angular/core/testing';
import { WebVisibilityService } from './web-visibility.service';

describe('WebVisibilityService', () => {
  const listen = () => {
    const emitted: boolean[] = [];
    TestBed.inject(WebVisibilityService)
      .activityChange()
      .subscribe((isActive) => emitted.push(isActive));
    return emitted;
  };
  const show = (isShown: boolean, minutes = 0) => {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(!isShown);
    document.dispatchEvent(new Event('visibilitychange'));
    vi.advanceTimersByTime(minutes * 60_000);
  };
  /** Lets time pass without running any timers, like a phone that has suspended a hidden page. */
  const sleep = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1_000);

  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  it('reports a pause once the page has been hidden for five minutes, and its end when the page is shown', () => {
    const emitted = listen();
    show(false, 4);
    show(true, 9);
    expect(emitted).toEqual([true]);
    show(false, 5);
    show(true);
    expect(emitted).toEqual([true, false, true]);
  });

  it('reports a pause when a phone has suspended the hidden page, but not when a computer only slows it down', () => {
    const emitted = listen();
    show(false);
    for (let minute = 0; minute < 3; minute++) {
      sleep(55);
      vi.advanceTimersByTime(5_000);
    }
    show(true);
    expect(emitted).toEqual([true]);
    show(false);
    sleep(120);
    show(true);
    expect(emitted).toEqual([true, false, true]);
  });

  it('also counts the minutes of a tab that opens in the background', () => {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
    const emitted = listen();
    vi.advanceTimersByTime(5 * 60_000);
    expect(emitted).toEqual([true, false]);
  });
});

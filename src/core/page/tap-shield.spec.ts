import { TestBed } from '@angular/core/testing';
import { TAP_PAUSE, TapShieldService } from './tap-shield.service';

describe('TapShieldService', () => {
  const ROW = 50;
  /** A list of buttons, one below the other, on a page without a layout of its own. */
  function setUp() {
    vi.useFakeTimers();
    const keys: HTMLElement[] = [];
    const taken: string[] = [];
    const add = (text: string, place = keys.length) => {
      const key = document.createElement('button');
      key.textContent = text;
      key.addEventListener('click', () => taken.push(text));
      key.checkVisibility = () => true;
      key.getBoundingClientRect = () => new DOMRect(0, keys.indexOf(key) * ROW, 200, ROW - 10);
      keys.splice(place, 0, key);
      document.body.append(key);
    };
    const remove = (place: number) => keys.splice(place, 1)[0]!.remove();
    const keyAt = (y: number): HTMLElement | undefined => keys[Math.floor(y / ROW)];
    document.elementsFromPoint = (_x, y) => [keyAt(y) ?? document.body];
    const now = () => performance.now();
    /** A tap at this height of the page, made at `madeAt` and handled now. */
    const tap = (clientY: number, madeAt = now()) => {
      const event = new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1, clientX: 20, clientY });
      Object.defineProperty(event, 'timeStamp', { value: madeAt });
      (keyAt(clientY) ?? document.body).dispatchEvent(event);
    };
    onTestFinished(() => {
      keys.forEach((key) => key.remove());
      vi.useRealTimers();
    });
    ['a', 'b', 'c'].forEach((text) => add(text));
    return { shield: TestBed.inject(TapShieldService), add, remove, tap, taken, now };
  }
  const FRAMES = 40;

  it.each([60, 200, 500])('after an answer, no tap meets a key that has moved up: %i ms', (gap) => {
    const { shield, remove, tap, taken } = setUp();
    shield.guard();
    remove(1);
    vi.advanceTimersByTime(FRAMES + gap);
    tap(1.2 * ROW);
    tap(0.2 * ROW);
    expect(taken).toEqual(['a']);
    vi.advanceTimersByTime(TAP_PAUSE);
    tap(1.2 * ROW);
    expect(taken).toEqual(['a', 'c']);
  });

  it('a key that came where nothing was is free at once', () => {
    const { shield, add, tap, taken } = setUp();
    shield.guard();
    add('d');
    vi.advanceTimersByTime(FRAMES);
    tap(3.4 * ROW);
    expect(taken).toEqual(['d']);
  });

  it('a tap counts by the time at which it was made', () => {
    const { shield, remove, tap, taken, now } = setUp();
    shield.raise();
    vi.advanceTimersByTime(FRAMES);
    const madeAt = now() + 300;
    vi.advanceTimersByTime(2_000);
    tap(0.2 * ROW, madeAt);
    expect(taken).toEqual([]);
    tap(0.2 * ROW);
    expect(taken).toEqual(['a']);
    remove(0);
  });

  it('the second tap of two meets the same key or none; quick taps beside each other all count', () => {
    const { remove, tap, taken } = setUp();
    tap(0.7 * ROW);
    vi.advanceTimersByTime(130);
    tap(1.1 * ROW);
    vi.advanceTimersByTime(130);
    tap(1.1 * ROW);
    expect(taken).toEqual(['a', 'b', 'b']);
    remove(1);
    vi.advanceTimersByTime(130);
    tap(1.2 * ROW);
    expect(taken).toEqual(['a', 'b', 'b']);
  });
});

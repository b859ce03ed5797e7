/*
 * Taps on a column of buttons under a fake clock, and checks which taps the shield lets through.
 * The shield listens on the document in the capture phase, so it judges a tap before the button's
 * own listener can add its text to `taken`. A blocked tap therefore leaves `taken` unchanged.
 */
import { TestBed } from '@angular/core/testing';
import { TAP_PAUSE, TapShieldService } from './tap-shield.service';

describe('TapShieldService', () => {
  const ROW = 50;
  /**
   * Puts three buttons on the page, one below the other. The test page has no layout, so their positions are calculated
   * here.
   */
  function setUp() {
    vi.useFakeTimers();
    const buttons: HTMLElement[] = [];
    const taken: string[] = [];
    const add = (text: string, place = buttons.length) => {
      const button = document.createElement('button');
      button.textContent = text;
      button.addEventListener('click', () => taken.push(text));
      button.checkVisibility = () => true;
      // The position is looked up on each call, so removing a button moves those below it up by 50
      // pixels, well beyond the shield's tolerance of 8.
      button.getBoundingClientRect = () => new DOMRect(0, buttons.indexOf(button) * ROW, 200, ROW - 10);
      buttons.splice(place, 0, button);
      document.body.append(button);
    };
    const remove = (place: number) => buttons.splice(place, 1)[0]!.remove();
    const buttonAt = (y: number): HTMLElement | undefined => buttons[Math.floor(y / ROW)];
    document.elementsFromPoint = (_x, y) => [buttonAt(y) ?? document.body];
    const now = () => performance.now();
    /** Taps at this height of the page. `madeAt` is the time of the tap, which may be earlier than now. */
    const tap = (clientY: number, madeAt = now()) => {
      // With a `detail` of 0, the shield would take the click for a keyboard click and never block
      // it.
      const event = new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1, clientX: 20, clientY });
      // The shield compares this with times from the fake clock, so the event needs a time from
      // the same clock.
      Object.defineProperty(event, 'timeStamp', { value: madeAt });
      (buttonAt(clientY) ?? document.body).dispatchEvent(event);
    };
    onTestFinished(() => {
      buttons.forEach((button) => button.remove());
      vi.useRealTimers();
    });
    ['a', 'b', 'c'].forEach((text) => add(text));
    return { shield: TestBed.inject(TapShieldService), add, remove, tap, taken, now };
  }
  // In ms: enough for the two frames that the shield waits for before `TAP_PAUSE` begins.
  const FRAMES = 40;

  it.each([60, 200, 500])('after an answer, blocks a tap %i ms later on a button that has moved up', (gap) => {
    const { shield, remove, tap, taken } = setUp();
    shield.guard();
    // Button c moves from 100 to 50, so a tap at 60 now hits c instead of b. Button a stays in
    // place and isn't blocked.
    remove(1);
    vi.advanceTimersByTime(FRAMES + gap);
    tap(1.2 * ROW);
    tap(0.2 * ROW);
    expect(taken).toEqual(['a']);
    vi.advanceTimersByTime(TAP_PAUSE);
    tap(1.2 * ROW);
    expect(taken).toEqual(['a', 'c']);
  });

  it('allows taps at once on a button that appears in an empty place', () => {
    const { shield, add, tap, taken } = setUp();
    shield.guard();
    // The new button covers 150 to 190, where no button was before, and the other three haven't
    // moved.
    add('d');
    vi.advanceTimersByTime(FRAMES);
    tap(3.4 * ROW);
    expect(taken).toEqual(['d']);
  });

  it('judges a tap by the time at which it was made', () => {
    const { shield, remove, tap, taken, now } = setUp();
    shield.raise();
    vi.advanceTimersByTime(FRAMES);
    // About 340 ms after `raise`, so still within the pause, although the tap is handled only
    // after the shield has gone.
    const madeAt = now() + 300;
    vi.advanceTimersByTime(2_000);
    tap(0.2 * ROW, madeAt);
    expect(taken).toEqual([]);
    tap(0.2 * ROW);
    expect(taken).toEqual(['a']);
    remove(0);
  });

  it('blocks the second half of a double tap if its button was replaced, but no quick taps on neighbours', () => {
    const { remove, tap, taken } = setUp();
    tap(0.7 * ROW);
    vi.advanceTimersByTime(130);
    tap(1.1 * ROW);
    vi.advanceTimersByTime(130);
    tap(1.1 * ROW);
    expect(taken).toEqual(['a', 'b', 'b']);
    // A tap at 55 now hits c. The next tap, at 60, is within 32 pixels of the last one, so it
    // counts as its second half.
    remove(1);
    vi.advanceTimersByTime(130);
    tap(1.2 * ROW);
    expect(taken).toEqual(['a', 'b', 'b']);
  });
});

import { DOCUMENT, Service, inject } from '@angular/core';

type Way = 'rise' | 'fall';

const LOOK_EVERY = 500;
/**
 * A button's mark for risen or fallen odds fades at its fifth check. With a check every 500 ms, each mark is visible
 * for 2 to 2.5 seconds.
 */
const CHECKS_UNTIL_FADE = 5;
/**
 * If more odds buttons than this have a new mark, old marks disappear without fading, because constant fading would
 * slow down rendering.
 */
const QUIET = 8;

/**
 * Removes the mark for risen or fallen odds from a button after 2 to 2.5 seconds. One timer serves all buttons, because
 * a delayed animation for each would cost time in every frame.
 */
@Service()
export class FlashEnd {
  private readonly document = inject(DOCUMENT);
  private marks = new Map<Element, { way: Way; looks: number }>();
  private isRunning = false;

  /**
   * Starts the timer that removes the marks for risen or fallen odds. Must be called whenever an odds button may get
   * such a mark.
   */
  expectMarks(): void {
    if (this.isRunning) return;
    this.isRunning = true;
    setTimeout(() => this.look(), LOOK_EVERY);
  }

  private look(): void {
    const before = this.marks;
    this.marks = new Map();
    const old: [Element, Way][] = [];
    for (const button of this.document.querySelectorAll('.qv-odds:is(.is-increased, .is-decreased)')) {
      const way = button.classList.contains('is-increased') ? 'rise' : 'fall';
      const known = before.get(button);
      const looks = known?.way === way ? known.looks + 1 : 1;
      if (looks > CHECKS_UNTIL_FADE) {
        clearMarks(button);
        continue;
      }
      if (looks === 1) button.classList.remove(...FADES);
      if (looks === CHECKS_UNTIL_FADE) old.push([button, way]);
      this.marks.set(button, { way, looks });
    }
    if (this.marks.size - old.length <= QUIET) for (const [button, way] of old) button.classList.add(`${way}-fades`);
    this.isRunning = false;
    if (this.marks.size) this.expectMarks();
  }
}

/**
 * Classes that fade out a mark. Each direction has its own class, so that a fading rise mark doesn't make a new fall
 * mark fade, too.
 */
const FADES = ['rise-fades', 'fall-fades'];

export const clearMarks = (button: Element): void => button.classList.remove('is-increased', 'is-decreased', ...FADES);

import { DOCUMENT, Service, inject } from '@angular/core';

type Way = 'rise' | 'fall';

const CHECK_INTERVAL = 500;
const CHECKS_UNTIL_FADE = 5;
/**
 * If more odds than this have just changed, older arrows on the odds buttons disappear without an animation, to keep
 * the app fast.
 */
const FADE_LIMIT = 8;

/**
 * Removes the mark for risen or fallen odds from a button after 2 to 2.5 seconds. One timer serves all buttons, because
 * a delayed animation for each would cost time in every frame.
 */
@Service()
export class FlashEnd {
  private readonly document = inject(DOCUMENT);
  private marks = new Map<Element, { way: Way; checks: number }>();
  private isRunning = false;

  /**
   * Starts the timer that removes the marks for risen or fallen odds. Must be called whenever an odds button may get
   * such a mark.
   */
  expectMarks(): void {
    if (this.isRunning) return;
    this.isRunning = true;
    setTimeout(() => this.checkMarks(), CHECK_INTERVAL);
  }

  private checkMarks(): void {
    const before = this.marks;
    this.marks = new Map();
    const old: [Element, Way][] = [];
    for (const button of this.document.querySelectorAll('.qv-odds:is(.is-increased, .is-decreased)')) {
      const way = button.classList.contains('is-increased') ? 'rise' : 'fall';
      const known = before.get(button);
      const checks = known?.way === way ? known.checks + 1 : 1;
      if (checks > CHECKS_UNTIL_FADE) {
        clearMarks(button);
        continue;
      }
      if (checks === 1) button.classList.remove(...FADES);
      if (checks === CHECKS_UNTIL_FADE) old.push([button, way]);
      this.marks.set(button, { way, checks });
    }
    if (this.marks.size - old.length <= FADE_LIMIT)
      for (const [button, way] of old) button.classList.add(`${way}-fades`);
    this.isRunning = false;
    if (this.marks.size) this.expectMarks();
  }
}

/**
 * One class fades out the mark for risen odds, the other the mark for fallen odds. With a single class, odds that fall
 * right after they have risen would show a mark that is already fading.
 */
const FADES = ['rise-fades', 'fall-fades'];

export const clearMarks = (button: Element): void => button.classList.remove('is-increased', 'is-decreased', ...FADES);

import { DOCUMENT, Service, inject } from '@angular/core';

type Way = 'rise' | 'fall';

const LOOK_EVERY = 500;
/**
 * A rise or fall mark begins to fade at its fifth check. The marks are checked every 500 ms, so a mark is shown for two
 * to two and a half seconds.
 */
const CHECKS_UNTIL_FADE = 5;
/**
 * While there are more than this many newer rise and fall marks, old marks vanish without fading: with so many, some
 * mark would be fading all the time.
 */
const QUIET = 8;

/**
 * Removes the rise or fall mark from an odds button when its time is up. Odds that go on rising, or falling, get no new
 * mark. One timer does this for all buttons: delayed animations, one for each button, would cost every frame as much as
 * running ones.
 */
@Service()
export class FlashEnd {
  private readonly document = inject(DOCUMENT);
  private marks = new Map<Element, { way: Way; looks: number }>();
  private isRunning = false;

  /** Must be called whenever an odds button may get a rise or fall mark. */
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
 * Classes that let a rise mark and a fall mark fade. There are two, so that odds which fall while their rise mark fades
 * show the fall mark in full.
 */
const FADES = ['rise-fades', 'fall-fades'];

export const clearMarks = (button: Element): void => button.classList.remove('is-increased', 'is-decreased', ...FADES);

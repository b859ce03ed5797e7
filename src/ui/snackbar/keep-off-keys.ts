import { type Subscription, timer } from 'rxjs';

/**
 * In ms: how often a notice looks for buttons below it. Buttons come with answers and move, and no event tells of it.
 */
const LOOK_EVERY = 100;
/** Space left free around a notice, in pixels. */
const GAP = 8;
/** Buttons that a notice must not cover, and the header's line, which has the menu and the balance. */
const MAIN_KEYS = '.qv-btn-main, [role=dialog] .qv-btn, .qv-header';
const KEYBOARDS = '.keypad, virtual-keyboard .keys';

/** Sends a notice to the top of the screen if it would cover a main button, or keys to type on, in its own place. */
export function keepOffKeys(notice: HTMLElement): Subscription {
  let lift = 0;
  return timer(0, LOOK_EVERY).subscribe(() => {
    const { top, bottom, left, right } = notice.getBoundingClientRect();
    const keys = keysInUse(notice.ownerDocument).filter((key) => key.left < right && key.right > left);
    const isFree = (wanted: number) =>
      keys.every((key) => key.bottom <= top + lift - wanted || key.top >= bottom + lift - wanted);
    // A notice that was moved doesn't come back by itself: it would jump to and fro while the page scrolls.
    if (isFree(lift)) return;
    const tops = [GAP, ...keys.map((key) => key.bottom + GAP).sort((one, other) => one - other)];
    lift = [0, ...tops.map((wanted) => top + lift - wanted)].find((one) => one >= 0 && isFree(one)) ?? lift;
    notice.style.translate = `0 ${-lift}px`;
  });
}

/** Places of the buttons in use: not the notice's own, nor the page's while a dialog or the betslip lies over it. */
function keysInUse(document: Document): DOMRect[] {
  const shown = (selector: string, place: ParentNode = document) =>
    [...place.querySelectorAll(selector)].filter(
      (one) => one.checkVisibility() && !one.closest('[inert], .snack-panel'),
    );
  const keys = [...shown(MAIN_KEYS, shown('[role=dialog]').at(-1)), ...shown(KEYBOARDS)];
  return keys.map((key) => key.getBoundingClientRect());
}

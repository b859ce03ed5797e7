import { type Subscription, timer } from 'rxjs';

/**
 * In ms: how often a notice checks for buttons below it. Buttons appear with the server's answers and move, and no
 * event reports that.
 */
const LOOK_EVERY = 100;
/** Space left free around a notice, in pixels. */
const GAP = 8;
/** Buttons that a notice must not cover, and the header's line, which has the menu and the balance. */
const MAIN_BUTTONS = '.qv-btn-main, [role=dialog] .qv-btn, .qv-header';
const KEYBOARDS = '.keypad, virtual-keyboard .keys';

/** Moves a notice to the top of the screen if it would cover a main button or an on-screen keyboard. */
export function keepOffButtons(notice: HTMLElement): Subscription {
  let lift = 0;
  return timer(0, LOOK_EVERY).subscribe(() => {
    const { top, bottom, left, right } = notice.getBoundingClientRect();
    const buttons = buttonsInUse(notice.ownerDocument).filter((button) => button.left < right && button.right > left);
    const isFree = (wanted: number) =>
      buttons.every((button) => button.bottom <= top + lift - wanted || button.top >= bottom + lift - wanted);
    // A notice that was moved doesn't return by itself: it would jump up and down while the page scrolls.
    if (isFree(lift)) return;
    const tops = [GAP, ...buttons.map((button) => button.bottom + GAP).sort((one, other) => one - other)];
    lift = [0, ...tops.map((wanted) => top + lift - wanted)].find((one) => one >= 0 && isFree(one)) ?? lift;
    notice.style.translate = `0 ${-lift}px`;
  });
}

/** Positions of the usable buttons: not the notice's own, nor the page's while a dialog or the betslip lies over it. */
function buttonsInUse(document: Document): DOMRect[] {
  const shown = (selector: string, place: ParentNode = document) =>
    [...place.querySelectorAll(selector)].filter(
      (one) => one.checkVisibility() && !one.closest('[inert], .snack-panel'),
    );
  const buttons = [...shown(MAIN_BUTTONS, shown('[role=dialog]').at(-1)), ...shown(KEYBOARDS)];
  return buttons.map((button) => button.getBoundingClientRect());
}

import { type Subscription, timer } from 'rxjs';

/**
 * In ms: how often to check whether the message covers a button. Buttons can appear or move at any time, and no event
 * reports that.
 */
const LOOK_EVERY = 100;
/** In pixels: space to leave free around the message. */
const GAP = 8;
/** Elements that the message must not cover: important buttons, and the header with the menu and the balance. */
const MAIN_BUTTONS = '.qv-btn-main, [role=dialog] .qv-btn, .qv-header';
const KEYBOARDS = '.keypad, virtual-keyboard .keys';

/** Moves a message up if it covers an important button or an on-screen keyboard. */
export function keepOffButtons(notice: HTMLElement): Subscription {
  let lift = 0;
  return timer(0, LOOK_EVERY).subscribe(() => {
    const { top, bottom, left, right } = notice.getBoundingClientRect();
    const buttons = buttonsInUse(notice.ownerDocument).filter((button) => button.left < right && button.right > left);
    const isFree = (wanted: number) =>
      buttons.every((button) => button.bottom <= top + lift - wanted || button.top >= bottom + lift - wanted);
    // A message that was moved up stays there until it covers another button. Otherwise, it would jump up and down
    // while the page scrolls.
    if (isFree(lift)) return;
    const tops = [GAP, ...buttons.map((button) => button.bottom + GAP).sort((one, other) => one - other)];
    lift = [0, ...tops.map((wanted) => top + lift - wanted)].find((one) => one >= 0 && isFree(one)) ?? lift;
    notice.style.translate = `0 ${-lift}px`;
  });
}

/**
 * Positions of the buttons that the player can use. The message's own buttons are left out, and so are buttons behind a
 * dialog or the betslip.
 */
function buttonsInUse(document: Document): DOMRect[] {
  const shown = (selector: string, place: ParentNode = document) =>
    [...place.querySelectorAll(selector)].filter(
      (one) => one.checkVisibility() && !one.closest('[inert], .snack-panel'),
    );
  const buttons = [...shown(MAIN_BUTTONS, shown('[role=dialog]').at(-1)), ...shown(KEYBOARDS)];
  return buttons.map((button) => button.getBoundingClientRect());
}

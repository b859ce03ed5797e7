import { DOCUMENT, Service, afterEveryRender, inject } from '@angular/core';

/**
 * The control that was last used by keyboard or screen reader. `places` is its position on the page: the elements
 * around it, from the inside out, each with the index of the child that contains the control.
 */
interface Spot {
  control: HTMLElement;
  places: readonly { parent: Element; position: number }[];
  /** The fields of the control's form at the time when the control was used. */
  fields: readonly HTMLElement[];
  /** The element that has the focus in the control's place, until the control is back. */
  substitute?: HTMLElement;
}

const FIELDS = ':is(input, select, textarea):enabled';
const WRONG_FIELD = '.is-alerted :is(input, select, textarea, button):enabled';

/**
 * Keeps the keyboard focus where the user was. When the control that he has used disappears, the browser would move the
 * focus to the top of the page. This service moves it to a field that the control has opened, or else to what has
 * replaced the control. After a refused form the focus goes to the first field in error. When a dialog closes, it
 * returns to where it was. Touch and mouse users don't need any of this.
 */
@Service()
export class FocusKeeper {
  private readonly document = inject(DOCUMENT);
  private spot?: Spot;
  /** Where the focus returns to when a dialog closes, one entry for each open dialog, the topmost last. */
  private returnSpots: { spot: Spot; dialog: Element }[] = [];

  constructor() {
    const forget = () => {
      this.spot = undefined;
      this.returnSpots = [];
    };
    this.document.addEventListener('pointerdown', forget, { capture: true, passive: true });
    // Controls are remembered only if they are used by keyboard or screen reader: such clicks have a `detail` of 0.
    this.document.addEventListener('click', (event) => !event.detail && this.remember(event.target), { capture: true });
    this.document.addEventListener('focusin', ({ target }) => {
      if (target !== this.spot?.control && target !== this.spot?.substitute) this.leave(target as Element);
    });
    afterEveryRender({
      mixedReadWrite: () => {
        while (this.returnSpots.length && !isShown(this.returnSpots.at(-1)!.dialog))
          this.spot = this.returnSpots.pop()!.spot;
        if (this.spot) this.keep(this.spot);
      },
    });
  }

  private leave(to: Element): void {
    const { spot } = this;
    const dialog = to.closest('[role=dialog]');
    if (spot && dialog && !spot.places.some(({ parent }) => parent === dialog)) this.returnSpots.push({ spot, dialog });
    this.spot = undefined;
  }

  private remember(target: EventTarget | null): void {
    const { activeElement, body } = this.document;
    // "Enter" in a field makes the browser click the form's button: the control that was used is the field.
    const control = activeElement === body ? target : activeElement;
    if (!(control instanceof HTMLElement)) return;
    const places: { parent: Element; position: number }[] = [];
    for (let child: Element = control; child.parentElement; child = child.parentElement)
      places.push({ parent: child.parentElement, position: [...child.parentElement.children].indexOf(child) });
    this.spot = { control, places, fields: fieldsAround(places) };
  }

  private keep(spot: Spot): void {
    const { control, places, substitute } = spot;
    const { activeElement, body } = this.document;
    // The user has moved the focus elsewhere. If he moved it into a frame, no event has reported that. An element that
    // was just hidden keeps the focus for a moment, which doesn't count.
    if (activeElement?.checkVisibility() && ![body, control, substitute].includes(activeElement as HTMLElement))
      this.leave(activeElement);
    else if (isShown(control)) {
      if (control.matches(':disabled, [aria-busy="true"]')) return;
      const wrong = control.closest('form')?.querySelector<HTMLElement>(WRONG_FIELD);
      if (wrong) {
        // The field in error keeps the focus, even if "Enter" was pressed in it: the player goes on typing there.
        this.spot = undefined;
        wrong.focus();
      } else if (activeElement !== control) control.focus({ preventScroll: true });
    } else if (activeElement !== substitute || !substitute?.checkVisibility()) {
      const opened = fieldsAround(places).find((field) => !spot.fields.includes(field));
      // This focus makes the `focusin` listener forget the old place.
      if (opened) return opened.focus();
      const place = places.find(({ parent }) => isShown(parent));
      if (!place) return;
      const successor = [...place.parent.children].slice(place.position).map(boxOf).find(Boolean);
      spot.substitute = (successor ?? place.parent) as HTMLElement;
      if (spot.substitute.tabIndex < 0) spot.substitute.tabIndex = -1;
      spot.substitute.focus({ preventScroll: true });
    }
  }
}

const isShown = (element: Element): boolean => element.isConnected && element.checkVisibility();

function fieldsAround(places: Spot['places']): HTMLElement[] {
  const form = places.find(({ parent }) => parent.matches('form'))?.parent;
  return [...(form?.querySelectorAll<HTMLElement>(FIELDS) ?? [])].filter(isShown);
}

/**
 * The element itself, or the first visible one inside it: an element that only wraps others may have no box of its own.
 */
const boxOf = (element: Element): Element | undefined =>
  [element, ...element.querySelectorAll('*')].find((one) => one.checkVisibility());

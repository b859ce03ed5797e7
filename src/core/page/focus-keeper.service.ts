import { DOCUMENT, Service, afterEveryRender, inject } from '@angular/core';

/**
 * A control that was used by keyboard or screen reader. `places` remembers where it was, so that a control near by can
 * get the focus if this one disappears.
 */
interface Spot {
  control: HTMLElement;
  places: readonly { parent: Element; position: number }[];
  /**
   * All fields that the form had at the time of the click. If the clicked button disappears, the app uses this list to
   * find the first new field and moves the focus there.
   */
  fields: readonly HTMLElement[];
  /** Element that has the focus while the control is missing from the page. */
  substitute?: HTMLElement;
}

const FIELDS = ':is(input, select, textarea):enabled';
const WRONG_FIELD = '.is-alerted :is(input, select, textarea, button):enabled';

/**
 * Keeps the keyboard focus where the user was. Without this, the browser would move it to the top of the page whenever
 * the focused control disappears, for example with its dialog.
 */
@Service()
export class FocusKeeper {
  private readonly document = inject(DOCUMENT);
  private spot?: Spot;
  /**
   * For each open dialog, the control that gets the focus when the dialog closes. The topmost dialog is the last entry.
   */
  private returnSpots: { spot: Spot; dialog: Element }[] = [];

  constructor() {
    const forget = () => {
      this.spot = undefined;
      this.returnSpots = [];
    };
    this.document.addEventListener('pointerdown', forget, { capture: true, passive: true });
    // Clicks by keyboard or screen reader have a `detail` of 0. Touch and mouse clicks are ignored.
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
    // Pressing "Enter" in a field makes the browser click the form's button. The user is still in the field, so the
    // field is remembered and not the button.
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
    // The user has moved the focus to another visible element, for example into an iframe, which fires no `focusin`
    // event.
    if (activeElement?.checkVisibility() && ![body, control, substitute].includes(activeElement as HTMLElement))
      this.leave(activeElement);
    else if (isShown(control)) {
      if (control.matches(':disabled, [aria-busy="true"]')) return;
      const wrong = control.closest('form')?.querySelector<HTMLElement>(WRONG_FIELD);
      if (wrong) {
        // Without this line, the focus could jump to the next invalid field while the player is still correcting the
        // first one.
        this.spot = undefined;
        wrong.focus();
      } else if (activeElement !== control) control.focus({ preventScroll: true });
    } else if (activeElement !== substitute || !substitute?.checkVisibility()) {
      const opened = fieldsAround(places).find((field) => !spot.fields.includes(field));
      // `this.spot` needn't be cleared here: focusing the field triggers the `focusin` listener, which does that.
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

/** Returns the element or, if it has no box of its own (`display: contents`), its first visible descendant. */
const boxOf = (element: Element): Element | undefined =>
  [element, ...element.querySelectorAll('*')].find((one) => one.checkVisibility());

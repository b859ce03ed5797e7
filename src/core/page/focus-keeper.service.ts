import { DOCUMENT, Service, afterEveryRender, inject } from '@angular/core';

/** The control that was used last without a pointer, and where it stands: its parents, each with its child's position. */
interface Spot {
  control: HTMLElement;
  places: readonly { parent: Element; position: number }[];
  /** The fields that its form had. */
  fields: readonly HTMLElement[];
  /** What has the focus until the control is back. */
  substitute?: HTMLElement;
}

const FIELDS = ':is(input, select, textarea):enabled';
const WRONG_FIELD = '.is-alerted :is(input, select, textarea, button):enabled';

/**
 * Where a control gives way to something else, the browser puts the focus back to the page's top. Here it goes on to what
 * came instead or to the fields that it has opened, and after a refused form to the first field in error. A dialog only
 * borrows it. Fingers and mice don't need it.
 */
@Service()
export class FocusKeeper {
  private readonly document = inject(DOCUMENT);
  private spot?: Spot;
  /** Where to go on when a dialog has closed, the topmost last. */
  private lent: { spot: Spot; dialog: Element }[] = [];

  constructor() {
    const forget = () => {
      this.spot = undefined;
      this.lent = [];
    };
    this.document.addEventListener('pointerdown', forget, { capture: true, passive: true });
    // Keys and screen readers click without a count.
    this.document.addEventListener('click', (event) => !event.detail && this.remember(event.target), { capture: true });
    this.document.addEventListener('focusin', ({ target }) => {
      if (target !== this.spot?.control && target !== this.spot?.substitute) this.leave(target as Element);
    });
    afterEveryRender({
      mixedReadWrite: () => {
        while (this.lent.length && !isShown(this.lent.at(-1)!.dialog)) this.spot = this.lent.pop()!.spot;
        if (this.spot) this.keep(this.spot);
      },
    });
  }

  private leave(to: Element): void {
    const { spot } = this;
    const dialog = to.closest('[role=dialog]');
    if (spot && dialog && !spot.places.some(({ parent }) => parent === dialog)) this.lent.push({ spot, dialog });
    this.spot = undefined;
  }

  private remember(target: EventTarget | null): void {
    const { activeElement, body } = this.document;
    // "Enter" in a field clicks the form's button.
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
    // A framed page has taken the focus, which isn't told here. A key that was just hidden has it for a moment more.
    if (activeElement?.checkVisibility() && ![body, control, substitute].includes(activeElement as HTMLElement))
      this.leave(activeElement);
    else if (isShown(control)) {
      if (control.matches(':disabled, [aria-busy="true"]')) return;
      const wrong = control.closest('form')?.querySelector<HTMLElement>(WRONG_FIELD);
      if (wrong) {
        // Also where "Enter" was pressed in this very field: he goes on typing there.
        this.spot = undefined;
        wrong.focus();
      } else if (activeElement !== control) control.focus({ preventScroll: true });
    } else if (activeElement !== substitute || !substitute?.checkVisibility()) {
      const opened = fieldsAround(places).find((field) => !spot.fields.includes(field));
      // Leaves the spot.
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

/** Some elements only hold others and have no place of their own on the page. */
const boxOf = (element: Element): Element | undefined =>
  [element, ...element.querySelectorAll('*')].find((one) => one.checkVisibility());

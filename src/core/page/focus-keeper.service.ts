import { DOCUMENT, Service, afterEveryRender, inject } from '@angular/core';

/** The control that was used last without a pointer, and where it stands: its parents, each with its child's position. */
interface Spot {
  control: HTMLElement;
  places: readonly { parent: Element; position: number }[];
  /** What has the focus until the control is back. */
  substitute?: HTMLElement;
}

const WRONG_FIELD = '.is-alerted :is(input, select, textarea, button):enabled';

/**
 * Where a control gives way to something else, the browser puts the focus back to the page's top. Here it goes on to what
 * came instead, and after a refused form to the first field in error. Fingers and mice don't need it.
 */
@Service()
export class FocusKeeper {
  private readonly document = inject(DOCUMENT);
  private spot?: Spot;

  constructor() {
    const forget = () => (this.spot = undefined);
    this.document.addEventListener('pointerdown', forget, { capture: true, passive: true });
    // Keys and screen readers click without a count.
    this.document.addEventListener('click', (event) => !event.detail && this.remember(event.target), { capture: true });
    this.document.addEventListener('focusin', ({ target }) => {
      if (target !== this.spot?.control && target !== this.spot?.substitute) forget();
    });
    afterEveryRender({ mixedReadWrite: () => this.spot && this.keep(this.spot) });
  }

  private remember(target: EventTarget | null): void {
    const { activeElement, body } = this.document;
    // "Enter" in a field clicks the form's button.
    const control = activeElement === body ? target : activeElement;
    if (!(control instanceof HTMLElement)) return;
    const places: { parent: Element; position: number }[] = [];
    for (let child: Element = control; child.parentElement; child = child.parentElement)
      places.push({ parent: child.parentElement, position: [...child.parentElement.children].indexOf(child) });
    this.spot = { control, places };
  }

  private keep(spot: Spot): void {
    const { control, places, substitute } = spot;
    const { activeElement, body } = this.document;
    // A framed page has taken the focus, which isn't told here.
    if (activeElement && ![body, control, substitute].includes(activeElement as HTMLElement)) this.spot = undefined;
    else if (control.isConnected && control.checkVisibility()) {
      if (control.matches(':disabled, [aria-busy="true"]')) return;
      const wrong = control.closest('form')?.querySelector<HTMLElement>(WRONG_FIELD);
      // Leaves the spot.
      if (wrong) wrong.focus();
      else if (activeElement !== control) control.focus({ preventScroll: true });
    } else if (activeElement !== substitute || !substitute?.checkVisibility()) {
      const place = places.find(({ parent }) => parent.isConnected && parent.checkVisibility());
      if (!place) return;
      const successor = [...place.parent.children].slice(place.position).map(boxOf).find(Boolean);
      spot.substitute = (successor ?? place.parent) as HTMLElement;
      if (spot.substitute.tabIndex < 0) spot.substitute.tabIndex = -1;
      spot.substitute.focus({ preventScroll: true });
    }
  }
}

/** Some elements only hold others and have no place of their own on the page. */
const boxOf = (element: Element): Element | undefined =>
  [element, ...element.querySelectorAll('*')].find((one) => one.checkVisibility());

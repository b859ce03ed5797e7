import { Service, type Signal, type Type, computed, signal } from '@angular/core';
import { Subject } from 'rxjs';

/** The part of a dialog frame that other code may use. */
interface ModalFrame {
  readonly visible: Signal<boolean>;
  readonly isComing: Signal<boolean>;
  readonly moveToModalContainer: Signal<boolean>;
  readonly thisElement: HTMLElement;
}

export interface ModalEntry {
  component: Type<unknown>;
  data: ModalFrame;
}

/** Parts outside the dialogs that stay open to screen readers, as a dialog's user hears or uses them, too. */
const IN_REACH = 'snackbar-host, logout-cover, virtual-keyboard, .cdk-overlay-container, .cdk-live-announcer-element';

/** Knows every dialog frame that exists, oldest first. */
@Service()
export class ModalService {
  readonly modalListUpdate = new Subject<ModalEntry>();
  private readonly hidden: Element[] = [];
  private readonly entries = signal<readonly ModalEntry[]>([]);
  /** The dialogs that are to be seen, the topmost last. */
  readonly shown = computed(() => this.entries().filter(({ data }) => data.visible()));
  /** Whether a dialog is to be seen, or will be in a moment. */
  readonly isAnyOpen = computed(() => this.entries().some(({ data }) => data.visible() || data.isComing()));

  get modals(): readonly ModalEntry[] {
    return this.entries();
  }

  add(entry: ModalEntry): void {
    this.entries.update((entries) => [...entries, entry]);
    this.modalListUpdate.next(entry);
  }

  remove(frame: ModalFrame): void {
    this.entries.update((entries) => entries.filter(({ data }) => data !== frame));
  }

  /** Only the dialog that lies on top answers the keyboard. */
  isOnTop(frame: ModalFrame): boolean {
    return this.shown().at(-1)?.data === frame;
  }

  /**
   * The screen readers of phones swipe past `aria-modal`, so what lies around the topmost dialog is hidden from them.
   */
  keepReadersInside(): void {
    for (const element of this.hidden.splice(0)) element.removeAttribute('aria-hidden');
    let inner = this.shown().at(-1)?.data.thisElement;
    for (; inner?.parentElement && inner !== inner.ownerDocument.body; inner = inner.parentElement)
      for (const element of inner.parentElement.children) if (element !== inner) this.hide(element);
  }

  private hide(element: Element): void {
    if (element.matches(IN_REACH) || element.hasAttribute('aria-hidden')) return;
    if (element.querySelector(IN_REACH)) {
      for (const child of element.children) this.hide(child);
      return;
    }
    element.setAttribute('aria-hidden', 'true');
    this.hidden.push(element);
  }
}

import { Service, type Signal, type Type, computed, signal } from '@angular/core';
import { Subject } from 'rxjs';

/** The members of `ModalComponent` that other code may use. */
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

/** Elements outside the dialogs that screen readers can still read while a dialog is open. */
const IN_REACH = 'snackbar-host, logout-cover, virtual-keyboard, .cdk-overlay-container, .cdk-live-announcer-element';

/** Keeps a list of all dialogs, oldest first. */
@Service()
export class ModalService {
  readonly modalListUpdate = new Subject<ModalEntry>();
  private readonly hidden: Element[] = [];
  private readonly entries = signal<readonly ModalEntry[]>([]);
  /** The visible dialogs, the topmost last. */
  readonly shown = computed(() => this.entries().filter(({ data }) => data.visible()));
  /** Whether any dialog is visible or about to open. */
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

  /** Whether this is the topmost dialog. Only that one responds to the keyboard. */
  isOnTop(frame: ModalFrame): boolean {
    return this.shown().at(-1)?.data === frame;
  }

  /**
   * Hides everything around the topmost dialog from screen readers. On phones, `aria-modal` alone doesn't keep them
   * inside the dialog.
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

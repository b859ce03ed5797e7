import { Service, type Signal, type Type, computed, signal } from '@angular/core';
import { Subject } from 'rxjs';

/** What is known of a dialog frame from outside. */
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

/** Knows every dialog frame that exists, oldest first. */
@Service()
export class ModalService {
  readonly modalListUpdate = new Subject<ModalEntry>();
  private readonly entries = signal<readonly ModalEntry[]>([]);
  /** The frames that are to be seen, the topmost last. */
  readonly shown = computed(() => this.entries().filter(({ data }) => data.visible()));
  /** Whether a frame is to be seen, or will be in a moment. */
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

  /** The frame that lies on top answers the keyboard. */
  isOnTop(frame: ModalFrame): boolean {
    return this.shown().at(-1)?.data === frame;
  }
}

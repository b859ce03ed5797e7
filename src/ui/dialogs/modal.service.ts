import { Service, type Signal, type Type } from '@angular/core';
import { Subject } from 'rxjs';

/** What is known of a dialog frame from outside. */
export interface ModalFrame {
  readonly visible: Signal<boolean>;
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
  private entries: ModalEntry[] = [];

  get modals(): readonly ModalEntry[] {
    return this.entries;
  }

  add(entry: ModalEntry): void {
    this.entries.push(entry);
    this.modalListUpdate.next(entry);
  }

  remove(frame: ModalFrame): void {
    this.entries = this.entries.filter(({ data }) => data !== frame);
  }

  /** The frame that lies on top answers the keyboard. */
  isOnTop(frame: ModalFrame): boolean {
    return this.entries.filter(({ data }) => data.visible()).at(-1)?.data === frame;
  }
}

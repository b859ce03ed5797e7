import { Service, type Type } from '@angular/core';
import { Subject } from 'rxjs';
import type { ModalComponent } from './modal.component';

export interface ModalEntry {
  component: Type<unknown>;
  data: ModalComponent;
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

  remove(frame: ModalComponent): void {
    this.entries = this.entries.filter(({ data }) => data !== frame);
  }

  /** The frame that lies on top answers the keyboard. */
  isOnTop(frame: ModalComponent): boolean {
    return this.entries.filter(({ data }) => data.visible()).at(-1)?.data === frame;
  }
}

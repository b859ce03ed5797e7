import { Component, type ElementRef, type OnInit, inject, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { type ModalEntry, ModalService } from '../../ui/dialogs/modal.service';

/** Container for dialogs that can't stay inside the component that opens them. */
@Component({ selector: 'modal-container', template: `<ul #list></ul>` })
export class ModalContainerComponent implements OnInit {
  private readonly modalService = inject(ModalService);
  private readonly list = viewChild.required<ElementRef<HTMLElement>>('list');
  private readonly updates = this.modalService.modalListUpdate.pipe(takeUntilDestroyed());

  ngOnInit(): void {
    this.modalService.modals.forEach((entry) => this.take(entry));
    this.updates.subscribe((entry) => this.take(entry));
  }

  private take({ data: frame }: ModalEntry): void {
    // The dialog registers itself before its inputs are set, so reading them must wait.
    queueMicrotask(() => {
      if (frame.moveToModalContainer()) this.list().nativeElement.append(frame.thisElement);
    });
  }
}

import { Component, inject, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { CommonModalService } from '../../core/messages/common-modal.service';
import { ModalComponent } from './modal.component';

@Component({
  selector: 'error-modal',
  imports: [ModalComponent],
  template: `
    <app-modal #modal cssClasses="modal-error">
      <span class="modal-header">Błąd</span>
      <div class="modal-context">
        <p class="message" role="alert">{{ commonModalData()?.message }}</p>
        <button type="button" class="qv-btn qv-btn-main" (click)="onClose()"><span class="qv-cap">ok</span></button>
      </div>
    </app-modal>
  `,
  styleUrl: './common-modal.css',
})
export class ErrorModalComponent {
  readonly commonModalData = toSignal(inject(CommonModalService).invokeModal);
  protected readonly modal = viewChild.required<ModalComponent>('modal');

  show(): void {
    this.modal().show();
  }

  onClose(): void {
    void this.modal().close();
  }
}

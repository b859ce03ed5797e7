import { Component } from '@angular/core';
import { ErrorModalComponent } from './error-modal.component';
import { ModalComponent } from './modal.component';

@Component({
  selector: 'confirmation-modal',
  imports: [ModalComponent],
  template: `
    <app-modal #modal cssClasses="modal-confirmation">
      <span class="modal-header">{{ commonModalData()?.title ?? 'Czy jesteś pewien?' }}</span>
      <div class="modal-context">
        <p class="message">{{ commonModalData()?.message }}</p>
        <div class="qv-options-grid">
          <button type="button" class="qv-btn qv-btn-main" (click)="onConfirm()">
            {{ commonModalData()?.confirmLabel ?? 'Potwierdź' }}
          </button>
          <button type="button" class="qv-btn" (click)="onClose()"><span class="qv-cap">anuluj</span></button>
        </div>
      </div>
    </app-modal>
  `,
  styleUrl: './common-modal.css',
})
export class ConfirmationModalComponent extends ErrorModalComponent {
  onConfirm(): void {
    const { callback, context } = this.commonModalData() ?? {};
    callback?.call(context);
    this.onClose();
  }
}

import { Component, model } from '@angular/core';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import type { EarlyCashoutRefusal } from '../my-bets.service';

@Component({
  selector: 'early-cashout-error',
  imports: [ModalComponent],
  template: `
    @if (error(); as error) {
      <app-modal cssClasses="modal-error" [visible]="true" (closeEvent)="close()">
        <span class="modal-header"><span class="qv-cap">kupon</span> {{ error.title }}</span>
        <p class="modal-context qv-banner is-error" role="alert">
          {{ error.detail || 'Nic nie zostało wypłacone, kupon gra dalej. Spróbuj ponownie.' }}
        </p>
      </app-modal>
    }
  `,
})
export class EarlyCashoutErrorComponent {
  readonly error = model<EarlyCashoutRefusal | undefined>();

  protected close(): void {
    this.error.set(undefined);
  }
}

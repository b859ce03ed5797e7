import { Component, computed, inject } from '@angular/core';
import { ModalComponent } from '../../../../ui/dialogs/modal.component';
import { EBetslipService } from '../../services/e-betslip/e-betslip.service';

/** Dialog that says why the betslip couldn't be stored as an e-coupon. */
@Component({
  selector: 'e-betslip-error',
  imports: [ModalComponent],
  template: `
    @if (error(); as error) {
      <app-modal cssClasses="modal-error" [visible]="true" (closeEvent)="eBetslipService.result.set(undefined)">
        <span class="modal-header"><span class="qv-cap">kupon</span> {{ error.title }}</span>
        <div class="modal-context">
          <p class="qv-banner is-error qv-modal-general-error" role="alert">
            {{ error.detail ?? 'Podczas przetwarzania zakładu wystąpiły problemy z połączeniem.' }}
          </p>
        </div>
      </app-modal>
    }
  `,
})
export class EBetslipErrorComponent {
  protected readonly eBetslipService = inject(EBetslipService);
  protected readonly error = computed(() => {
    const result = this.eBetslipService.result();
    return result?.state === 'rejected' ? result.error : undefined;
  });
}

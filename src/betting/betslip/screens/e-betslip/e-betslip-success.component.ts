import { Component, computed, inject } from '@angular/core';
import { ModalComponent } from '../../../../ui/dialogs/modal.component';
import { EBetslipService } from '../../services/e-betslip/e-betslip.service';

/** Dialog that shows the code of a new e-coupon. */
@Component({
  selector: 'e-betslip-success',
  imports: [ModalComponent],
  template: `
    @if (code(); as code) {
      <app-modal cssClasses="modal-placed" [visible]="true" (closeEvent)="eBetslipService.result.set(undefined)">
        <span class="modal-header"><span class="qv-cap">kupon</span> Twój e-kupon został postawiony</span>
        <div class="modal-context" role="status">
          <p class="qv-modal-general-success">
            Numer: <b>{{ code }}</b>
          </p>
          <p class="qv-banner is-done qv-modal-general-success">Kupon może zostać opłacony w naszych placówkach</p>
        </div>
      </app-modal>
    }
  `,
  styles: `
    b {
      font-size: var(--qv-text-2xl);
      letter-spacing: 0.05em;
      user-select: all;
    }
    .qv-banner {
      margin-top: var(--qv-3);
    }
  `,
})
export class EBetslipSuccessComponent {
  protected readonly eBetslipService = inject(EBetslipService);
  protected readonly code = computed(() => {
    const result = this.eBetslipService.result();
    return result?.state === 'stored' ? result.id : undefined;
  });
}

import { Component, inject } from '@angular/core';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { ProcessingModalComponent } from '../../ui/dialogs/processing-modal.component';
import { CashPayoutService } from './cash-payout.service';

/** Stays until the customer has the voucher in hand. */
@Component({
  selector: 'cash-payout',
  imports: [ModalComponent, ProcessingModalComponent],
  template: `
    @switch (payout.state()) {
      @case ('under-way') {
        <processing-modal mobileHeaderTitle="wypłata" title="Trwa wypłata. Poczekaj na wydruk vouchera." />
      }
      @case ('printing') {
        <processing-modal mobileHeaderTitle="wypłata" title="Voucher jest drukowany" />
      }
      @case ('unprinted') {
        <app-modal [isClosable]="false">
          <span class="modal-header">Wypłata</span>
          <div class="modal-context">
            <p class="qv-banner is-error" role="alert">
              Voucher nie został wydrukowany. Twoje pieniądze są bezpieczne: spróbuj ponownie albo poproś pracownika o
              pomoc.
            </p>
            <button type="button" class="qv-btn qv-btn-main" (click)="payout.print()">Wydrukuj ponownie</button>
          </div>
        </app-modal>
      }
    }
  `,
  styles: `
    .modal-context {
      display: grid;
      gap: var(--qv-3);
    }
  `,
})
export class CashPayoutComponent {
  protected readonly payout = inject(CashPayoutService);
}

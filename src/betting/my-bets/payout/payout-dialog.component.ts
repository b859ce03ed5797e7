import { Component, inject } from '@angular/core';
import { CashoutType } from '../../../records/account.enums';
import { unknownOutcomeMessage } from '../../../session/commands';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { ProcessingModalComponent } from '../../../ui/dialogs/processing-modal.component';
import { DateTextPipe } from '../../../ui/pipes/date-text.pipe';
import { PayoutsService } from './payouts.service';

/** The dialog for a payout, which can open over any page. It tells the cashier when to hand out the money. */
@Component({
  selector: 'payout-dialog',
  imports: [DateTextPipe, ModalComponent, ProcessingModalComponent],
  templateUrl: './payout-dialog.component.html',
  styles: `
    .modal-context {
      display: grid;
      gap: var(--qv-2);
    }
    .amount {
      font-size: var(--qv-text-2xl);
      font-weight: var(--qv-bold);
    }
    .where {
      font-weight: var(--qv-bold);
    }
  `,
})
export class PayoutDialogComponent {
  protected readonly payouts = inject(PayoutsService);
  protected readonly types = CashoutType;
  protected readonly unknown = unknownOutcomeMessage('Sprawdź ponownie albo zapytaj pracownika.');
}

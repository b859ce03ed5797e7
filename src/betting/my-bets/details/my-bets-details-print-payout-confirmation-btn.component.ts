import { Component, inject, input, signal, viewChild } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { SnackbarService } from '../../../core/messages/snackbar.service';
import type { MyBet } from '../../../records/my-bet.model';
import { commands } from '../../../session/commands';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { serverMessage } from '../../../ui/forms/server-messages';
import { MyBetsPayoutService } from '../payout/my-bets-payout.service';

const FIELDS = [
  { name: 'name', label: 'imię' },
  { name: 'surname', label: 'nazwisko' },
  { name: 'id', label: 'PESEL' },
] as const;

const text = () => new FormControl('', { nonNullable: true, validators: Validators.required });

/** The cashier's button to register the person who received a payout, and to print a slip with that person's name. */
@Component({
  selector: 'div[my-bets-details-print-payout-confirmation-btn]',
  imports: [ModalComponent, ReactiveFormsModule],
  templateUrl: './my-bets-details-print-payout-confirmation-btn.component.html',
  styles: `
    form {
      display: grid;
      gap: var(--qv-3);
    }
    :host > .qv-btn {
      width: 100%;
    }
  `,
})
export class MyBetsDetailsPrintPayoutConfirmationBtnComponent {
  readonly myBet = input.required<MyBet>();
  private readonly payouts = inject(MyBetsPayoutService);
  private readonly commands = commands();
  private readonly snackbar = inject(SnackbarService);
  private readonly modal = viewChild.required(ModalComponent);

  protected readonly isSending = this.commands.isSending;
  protected readonly fields = FIELDS;
  protected readonly formGroup = new FormGroup({ name: text(), surname: text(), id: text() });
  protected readonly nationalIdValid = signal(true);

  protected showPrintPayoutConfirmationModal(): void {
    this.modal().show();
  }

  protected onSubmitPrint(): void {
    const payee = this.formGroup.getRawValue();
    this.nationalIdValid.set(/^[0-9]{11}$/.test(payee.id));
    if (!this.nationalIdValid()) return;
    const coupon = this.myBet();
    void this.commands.send(this.payouts.recordPayee(coupon, payee), {
      onResult: (result) => {
        if (result.state === 'done') return this.payouts.printExtraMerchantPayoutConfirmation(coupon, payee);
        const reason = result.state === 'refused' ? serverMessage(result.refusal) : undefined;
        const content = `Potwierdzenie wypłaty nie zostało wydrukowane${reason ? `: ${reason}` : ''}`;
        this.snackbar.show({ content });
      },
      notice: () => undefined,
    });
    this.modal().hide();
  }
}

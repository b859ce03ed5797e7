import { Component, inject, input, output } from '@angular/core';
import { MerchantService } from '../../../native/merchant.service';
import { commands } from '../../../session/commands';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { SafeUrlPipe } from '../../../ui/pipes/safe-url.pipe';
import { GuestFrameDirective } from '../../../ui/views/guest-frame.directive';
import { CashvioLoginComponent } from '../../login/cashvio-login/cashvio-login.component';
import { UNKNOWN_OUTCOME } from '../form/payment-outcome';
import { PaymentService } from '../payment.service';

/**
 * The cash provider's page for a deposit. It opens after a pay code was scanned, or as the next step of a deposit form.
 */
@Component({
  selector: 'cashvio-deposit',
  imports: [GuestFrameDirective, ModalComponent, SafeUrlPipe],
  templateUrl: '../../login/cashvio-login/cashvio-login.component.html',
  styleUrl: '../../login/cashvio-login/cashvio-login.component.css',
})
export class CashvioDepositComponent extends CashvioLoginComponent {
  /**
   * Address of the provider's page if a deposit form has already sent the payment. If the address is missing, this
   * dialog sends the payment itself.
   */
  readonly iframeSrc = input<string>();
  /** Emits when the player has left the provider's page, whether he has paid or not. */
  readonly ended = output<{ isPaid: boolean }>();

  private readonly paymentService = inject(PaymentService);
  private readonly payment = commands();
  private readonly merchant = inject(MerchantService);
  protected override readonly tryToLogInAfterSuccess = false;

  /** Shows the provider's page again without reloading it, so that the player can continue where he left off. */
  show(): void {
    this.modal().show();
  }

  override externalUserLeftSession(message: object): void {
    this.end(message, { isPaid: false });
  }
  override externalSessionSucceeded(message: object): void {
    this.end(message, { isPaid: true });
  }

  private end(message: object, result: { isPaid: boolean }): void {
    super.externalUserLeftSession(message);
    this.ended.emit(result);
    // If a player pays through a deposit form, the form sets `iframeSrc` and shows the result. If a cashier or a
    // customer at a terminal scans a voucher, there is no form, so the code below shows whether the voucher was
    // accepted. A cashier may hand out cash only for an accepted voucher.
    if (this.iframeSrc()) return;
    if (result.isPaid && this.authorizationService.isLoggedInAsMerchant()) this.merchant.pullOutCashbox();
    const status = result.isPaid ? 'przyjęta' : 'nie została potwierdzona';
    this.snackbarService.show({ content: `Wpłata Cashvio ${status}.` });
  }

  protected override async openProvider(): Promise<void> {
    const page = this.iframeSrc();
    if (page) return this.showProvider(page);
    const deposit = this.paymentService.postCashvioDepositMethod(this.navigationService.getNavigationData<string>());
    if (!deposit) return this.fail({ error_message: 'Wpłata tym kodem nie jest tu dostępna.' });
    const result = await this.payment.send(deposit, { unknown: UNKNOWN_OUTCOME });
    if (result?.state === 'done') this.showProvider(result.answer.options?.iframe_src);
    else if (result) this.fail({ error_message: result.message });
  }
}

import { DatePipe, NgTemplateOutlet } from '@angular/common';
import { Component, inject, input, signal, viewChild } from '@angular/core';
import { SnackContentEnum, SnackbarService } from '../../../core/messages/snackbar.service';
import { TapShieldService } from '../../../core/page/tap-shield.service';
import { terminalHost } from '../../../native/terminal-host';
import { CashoutType } from '../../../records/account.enums';
import type { MyBet } from '../../../records/my-bet.model';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { keepFresh } from '../keep-fresh';
import { MyBetsPayoutService } from '../my-bets-payout.service';
import { OpenedCoupon } from '../opened-coupon.service';

/** Pays a win out: into the session, as a voucher, or in cash at the counter, where a dialog leads the cashier. */
@Component({
  selector: 'div[my-bets-details-payout-btn]',
  imports: [DatePipe, ModalComponent, NgTemplateOutlet],
  templateUrl: './my-bets-details-payout-btn.component.html',
  styleUrl: './my-bets-details-payout-btn.component.css',
})
export class MyBetsDetailsPayoutBtnComponent {
  readonly myBet = input.required<MyBet>();
  readonly cashoutType = input.required<CashoutType>();

  protected readonly opened = inject(OpenedCoupon);
  private readonly payouts = inject(MyBetsPayoutService);
  private readonly snackbar = inject(SnackbarService);
  private readonly tapShield = inject(TapShieldService);
  private readonly merchantPayoutModal = viewChild.required(ModalComponent);

  protected readonly payoutInProgress = signal(false);
  protected readonly isMerchantPayoutConfirmed = signal(false);
  /** The answer was lost, and the coupon can't be read either. */
  protected readonly isUnknown = signal(false);
  /** The answer was lost, and the coupon is paid: by this till or by another one. */
  protected readonly paidSomewhere = signal<MyBet | undefined>(undefined);
  private wasAnswerLost = false;

  constructor() {
    // The key may come up under a finger that was on its way to something else.
    this.tapShield.raise();
    keepFresh(() => void (this.isUnknown() && !this.payoutInProgress() && this.lookAgain()));
  }

  protected payout(): void {
    if (!this.opened.begin()) return;
    if (this.cashoutType() !== CashoutType.MERCHANT) return this.send();
    terminalHost.TerminalFiscalDrawerOpen?.();
    this.merchantPayoutModal().show();
  }

  protected confirmMerchantPayout(): void {
    if (!this.payoutInProgress()) this.send();
  }

  /** The cashier says that the paid coupon is the one of this till. */
  protected confirmOwnPayout(coupon: MyBet): void {
    this.paidSomewhere.set(undefined);
    this.finish(coupon);
  }

  protected onClose(): void {
    if (this.isUnknown()) return;
    this.opened.end(this.myBet());
    this.opened.refresh();
  }

  protected closeModal(): void {
    void this.merchantPayoutModal().close();
  }

  /** Finds out what became of a payout whose answer was lost, perhaps refused at a second try. */
  protected async lookAgain(refusal?: { detail?: string }): Promise<void> {
    this.payoutInProgress.set(true);
    const coupon = await this.opened.ask(this.myBet());
    this.payoutInProgress.set(false);
    this.isUnknown.set(!coupon);
    if (!coupon) return;
    if (coupon.isCashoutAvailable)
      this.giveUp(() =>
        refusal
          ? this.payouts.showRefusal(refusal)
          : this.snackbar.show({ content: SnackContentEnum.CONNECTION_PROBLEM }),
      );
    else if (this.cashoutType() !== CashoutType.MERCHANT) this.finish(coupon);
    else {
      this.paidSomewhere.set(coupon);
      this.merchantPayoutModal().show();
    }
  }

  private send(): void {
    this.payoutInProgress.set(true);
    this.payouts.payout(this.myBet().uuid, this.cashoutType()).subscribe((result) => {
      this.payoutInProgress.set(false);
      if (result.state === 'done') return this.finish(result.answer);
      const refusal = result.state === 'refused' ? result.refusal : undefined;
      // After a lost answer, "no" may only mean that it has been paid by then.
      if (refusal && !this.wasAnswerLost) return this.giveUp(() => this.payouts.showRefusal(refusal));
      this.wasAnswerLost = true;
      void this.lookAgain(refusal);
    });
  }

  private giveUp(tell: () => void): void {
    tell();
    // The cashier's dialog stays for another try.
    if (!this.merchantPayoutModal().visible()) this.opened.end(this.myBet());
  }

  private finish(paid: MyBet): void {
    this.opened.finishPayout(this.cashoutType(), paid);
    if (this.cashoutType() !== CashoutType.MERCHANT) return this.opened.end(paid);
    this.isMerchantPayoutConfirmed.set(true);
    // A second tap would close what tells the cashier to hand out the money.
    this.tapShield.raise();
    this.payouts.printMerchantPayoutConfirmation(this.myBet());
  }
}

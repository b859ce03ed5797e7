import { Service, inject } from '@angular/core';
import { SnackContentEnum, SnackbarService } from '../../../core/messages/snackbar.service';
import type { Command } from '../../../core/requests/command';
import { BaseApiService } from '../../../core/sportsbook/base-api.service';
import { tryHost } from '../../../native/terminal-host';
import { CashoutType } from '../../../records/account.enums';
import type { MyBet } from '../../../records/my-bet.model';
import { CouponService } from '../../receipts/receipt-queue.service';
import { isCoupon } from '../../coupon/coupon';

interface Payee {
  name: string;
  surname: string;
  /** PESEL */
  id: string;
}

/** Requests payouts from the sportsbook, and prints the payout slips. */
@Service()
export class MyBetsPayoutService extends BaseApiService {
  private readonly couponService = inject(CouponService);
  private readonly snackbar = inject(SnackbarService);

  constructor() {
    super();
    this.url += this.betslipUrl;
  }

  payout(uuid: string, cashout_type: CashoutType, key: string): Command<MyBet, { detail?: string }> {
    const body = { printer_width: this.getPrinterWidth(), cashout_type };
    const isPaid = (answer: unknown): answer is MyBet =>
      isCoupon(answer) &&
      !answer.isCashoutAvailable &&
      (cashout_type !== CashoutType.CASHVIO || !!answer.cashvioVoucher?.url);
    return this.putAsCommand(`${this.url}cashout/${encodeURIComponent(uuid)}`, body, {
      read: (answer) => (isPaid(answer) ? answer : undefined),
      key,
    });
  }

  showRefusal({ detail }: { detail?: string }): void {
    this.snackbar.show({
      content: SnackContentEnum.CANNOT_PAYOUT,
      notTranslatedContent: detail ? `: ${detail}` : '',
    });
  }

  getPrinterWidth(): number {
    return tryHost((host) => host.TerminalPrinterWidth?.()) ?? 0;
  }

  printMerchantPayoutConfirmation(myBet: MyBet): void {
    this.couponService.addCouponDataToQueue({ type: 'payoutConfirmation', myBet });
  }

  /** Registers the payee with the sportsbook. This must succeed before the slip with the payee's name is printed. */
  recordPayee({ id }: MyBet, payee: Payee): Command {
    const body = { first_name: payee.name, last_name: payee.surname, pesel: payee.id };
    return this.putAsCommand(`${this.url}confirmation_document/${id}`, body, { read: (answer) => answer ?? {} });
  }

  printExtraMerchantPayoutConfirmation(myBet: MyBet, { name, surname, id }: Payee): void {
    this.couponService.addCouponDataToQueue({
      type: 'extraPayoutConfirmation',
      myBet,
      userName: name,
      userSurname: surname,
      userId: id,
    });
  }
}

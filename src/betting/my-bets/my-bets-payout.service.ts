import { Service, inject } from '@angular/core';
import { type Observable, tap } from 'rxjs';
import { SnackContentEnum, SnackbarService } from '../../core/messages/snackbar.service';
import { COMMAND_LIMIT, type Outcome, outcomeNow } from '../../core/requests/command';
import { BaseApiService } from '../../core/sportsbook/base-api.service';
import { terminalHost } from '../../native/terminal-host';
import type { CashoutType } from '../../records/account.enums';
import type { MyBet } from '../../records/my-bet.model';
import { CouponService } from '../coupon/coupon.service';
import { isCoupon } from './coupon';

/** Who has received the money. */
export interface Payee {
  name: string;
  surname: string;
  /** PESEL */
  id: string;
}

/** Client of the payouts and of their paper. */
@Service()
export class MyBetsPayoutService extends BaseApiService {
  private readonly couponService = inject(CouponService);
  private readonly snackbar = inject(SnackbarService);

  constructor() {
    super();
    this.url += this.betslipUrl;
  }

  payout(uuid: string, cashout_type: CashoutType): Observable<Outcome<MyBet, { detail?: string }>> {
    const isDone = (answer: unknown): answer is MyBet => isCoupon(answer) && !answer.isCashoutAvailable;
    return this.put(`cashout/${encodeURIComponent(uuid)}`, {
      printer_width: this.getPrinterWidth(),
      cashout_type,
    }).pipe(outcomeNow({ isDone }));
  }

  showRefusal({ detail }: { detail?: string }): void {
    this.snackbar.show({
      content: SnackContentEnum.CANNOT_PAYOUT,
      notTranslatedContent: detail ? `: ${detail}` : '',
    });
  }

  getPrinterWidth(): number {
    return terminalHost.TerminalPrinterWidth?.() ?? 0;
  }

  printMerchantPayoutConfirmation(myBet: MyBet): void {
    this.couponService.addCouponDataToQueue({ type: 'payoutConfirmation', myBet });
  }

  /** The slip names its receiver, so it is printed only once the sportsbook has the name. */
  printExtraMerchantPayoutConfirmation(myBet: MyBet, { name, surname, id }: Payee): Observable<unknown> {
    const job = { type: 'extraPayoutConfirmation', myBet, userName: name, userSurname: surname, userId: id } as const;
    return this.put(`confirmation_document/${myBet.id}`, { first_name: name, last_name: surname, pesel: id }).pipe(
      tap(() => this.couponService.addCouponDataToQueue(job)),
    );
  }

  private put(path: string, body: object): Observable<unknown> {
    return this.http.put(this.url + path, body, {
      headers: this.headers,
      withCredentials: true,
      timeout: COMMAND_LIMIT,
    });
  }
}

import { Component, computed, inject, input } from '@angular/core';
import { CashoutType } from '../../../records/account.enums';
import type { MyBet } from '../../../records/my-bet.model';
import { OpenedCoupon } from '../opened-coupon.service';
import { PayoutsService } from '../payout/payouts.service';

/** The button that pays out a win: to the logged-in account, as a voucher, or in cash at the counter. */
@Component({
  selector: 'div[my-bets-details-payout-btn]',
  template: `
    <button
      type="button"
      class="qv-btn"
      [class.qv-btn-main]="cashoutType() !== types.CASHVIO"
      [disabled]="!!payouts.current()"
      [attr.aria-busy]="payoutInProgress()"
      (click)="opened.payOut(cashoutType())"
    >
      @if (payoutInProgress()) {
        Wypłacanie
      } @else {
        <ng-content />
      }
    </button>
  `,
  styles: `
    .qv-btn {
      width: 100%;
    }
  `,
})
export class MyBetsDetailsPayoutBtnComponent {
  readonly myBet = input.required<MyBet>();
  readonly cashoutType = input.required<CashoutType>();

  protected readonly opened = inject(OpenedCoupon);
  protected readonly payouts = inject(PayoutsService);
  protected readonly types = CashoutType;
  protected readonly payoutInProgress = computed(() => {
    const payout = this.payouts.current();
    return payout?.state === 'under-way' && payout.type === this.cashoutType() && payout.coupon.id === this.myBet().id;
  });
}

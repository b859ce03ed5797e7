import { Component, inject, input } from '@angular/core';
import type { MyBet } from '../../../records/my-bet.model';
import { ProcessingModalComponent } from '../../../ui/dialogs/processing-modal.component';
import { AmountPipe } from '../../../ui/pipes/amount.pipe';
import { MAY_BE_PAID } from '../cash-outs.service';
import { OpenedCoupon } from '../opened-coupon.service';

/** The amount for an early cash-out on a coupon's page, with the button that accepts it. */
@Component({
  selector: 'my-bets-details-early-cashout',
  imports: [AmountPipe, ProcessingModalComponent],
  templateUrl: './my-bets-details-early-cashout.component.html',
  styleUrl: './my-bets-details-early-cashout.component.css',
})
export class MyBetsDetailsEarlyCashoutComponent {
  readonly myBet = input.required<MyBet>();
  protected readonly opened = inject(OpenedCoupon);
  protected readonly mayBePaid = MAY_BE_PAID;
  /** The amount that was shown when the player touched the button. It may change before he lifts his finger. */
  private touchedAmount?: number;

  protected touch(): void {
    this.touchedAmount = this.myBet().earlyAmount;
  }

  protected earlyCashout({ detail }: MouseEvent): void {
    const { earlyAmount } = this.myBet();
    // A tap accepts the amount that was shown when the player touched the button. A click from the keyboard (`detail`
    // is 0) accepts the amount shown now.
    const amount = detail ? (this.touchedAmount ?? earlyAmount) : earlyAmount;
    if (amount) void this.opened.cashOut(amount);
  }
}

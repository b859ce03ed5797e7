import { Component, inject, input } from '@angular/core';
import type { MyBet } from '../../../records/my-bet.model';
import { ProcessingModalComponent } from '../../../ui/dialogs/processing-modal.component';
import { AmountPipe } from '../../../ui/pipes/amount.pipe';
import { MAY_BE_PAID } from '../cash-outs.service';
import { OpenedCoupon } from '../opened-coupon.service';

/** The early cash-out offer on a coupon's page: what the player may take now instead of waiting for the results. */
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
  /** The amount that the player read when his finger came down: the offer may change before he lifts it. */
  private touchedAmount?: number;

  protected touch(): void {
    this.touchedAmount = this.myBet().earlyAmount;
  }

  protected earlyCashout({ detail }: MouseEvent): void {
    const { earlyAmount } = this.myBet();
    // A click from the keyboard (`detail` is 0) has no touch before it: it takes the amount that is on the screen.
    const amount = detail ? (this.touchedAmount ?? earlyAmount) : earlyAmount;
    if (amount) void this.opened.cashOut(amount);
  }
}

import { Component, inject, input, signal } from '@angular/core';
import { TapShieldService } from '../../../core/page/tap-shield.service';
import type { MyBet } from '../../../records/my-bet.model';
import { ProcessingModalComponent } from '../../../ui/dialogs/processing-modal.component';
import { AmountPipe } from '../../../ui/pipes/amount.pipe';
import { keepFresh } from '../keep-fresh';
import { MyBetsService } from '../my-bets.service';
import { OpenedCoupon } from '../opened-coupon.service';

/** What the player may take now instead of waiting for the results. */
@Component({
  selector: 'my-bets-details-early-cashout',
  imports: [AmountPipe, ProcessingModalComponent],
  templateUrl: './my-bets-details-early-cashout.component.html',
  styleUrl: './my-bets-details-early-cashout.component.css',
})
export class MyBetsDetailsEarlyCashoutComponent {
  readonly myBet = input.required<MyBet>();

  private readonly client = inject(MyBetsService);
  private readonly opened = inject(OpenedCoupon);

  protected readonly isProcessing = signal(false);
  /** A request has failed, and nobody knows yet how the coupon stands since. */
  protected readonly isOutdated = signal(false);
  /** The amount that was read when the finger came down. */
  private touchedAmount?: number;

  constructor() {
    // The key may come up under a finger that was on its way to something else.
    inject(TapShieldService).raise();
    keepFresh(() => void (this.isOutdated() && !this.isProcessing() && this.lookAgain()));
  }

  protected touch(): void {
    this.touchedAmount = this.myBet().earlyAmount;
  }

  protected earlyCashout({ detail }: MouseEvent): void {
    const { uuid, earlyAmount } = this.myBet();
    // The keyboard presses without touching.
    const amount = detail ? (this.touchedAmount ?? earlyAmount) : earlyAmount;
    if (!amount || this.isProcessing() || !this.opened.begin()) return;
    this.isProcessing.set(true);
    this.client.earlyCashout(uuid, amount).subscribe(async (result) => {
      if (result.state === 'done') return this.finish(result.answer);
      this.isOutdated.set(true);
      const isCashedOut = await this.lookAgain();
      if (!isCashedOut) this.opened.refuseEarly(this.myBet(), result.state === 'refused' ? result.refusal : {});
    });
  }

  /** Whether the coupon turns out to be cashed out: the answer that said so may have been lost. */
  protected async lookAgain(): Promise<boolean> {
    const coupon = await this.opened.ask(this.myBet());
    const isCashedOut = !!coupon?.bonusInfo?.earlyCashout;
    if (isCashedOut) {
      this.finish(coupon);
    } else {
      this.isProcessing.set(false);
      if (coupon) {
        this.isOutdated.set(false);
        this.opened.end(coupon);
        this.opened.replace(coupon);
      }
    }
    return isCashedOut;
  }

  private finish(coupon: MyBet): void {
    this.isProcessing.set(false);
    this.opened.finishEarly(coupon);
  }
}

import { Component, input } from '@angular/core';
import { roundStake } from '../../../core/money/money';
import { AmountPipe } from '../../../ui/pipes/amount.pipe';
import type { SystemSummary } from './coupon-summary';

/** One of the chosen systems, with the number of its combinations and their stakes. */
@Component({
  selector: 'merchant-coupon-summary-system-detail',
  imports: [AmountPipe],
  template: `
    @let system = systemData();
    <h4>{{ system.label }}, {{ system.numberOfBets }} {{ system.numberOfBets === 1 ? 'bet' : 'bets' }}</h4>
    <p>
      Stawka za zakład: <b>{{ system.stakePerBet | amount: currency() }}</b>
    </p>
    <p>
      Stawka: <b>{{ total(system) | amount: currency() }}</b>
    </p>
  `,
})
export class MerchantCouponSummarySystemDetailComponent {
  readonly systemData = input.required<SystemSummary>();
  readonly currency = input('');

  protected total({ stakePerBet, numberOfBets }: SystemSummary): number {
    return roundStake(stakePerBet * numberOfBets);
  }
}

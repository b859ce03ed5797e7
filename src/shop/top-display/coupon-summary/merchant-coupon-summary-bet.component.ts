import { Component, computed, inject, input } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { RateFormatTransformPipe } from '../../../offer/odds/rate-format-transform.pipe';
import { RateService } from '../../../offer/odds/rate.service';
import { AmountPipe } from '../../../ui/pipes/amount.pipe';
import type { CouponSummaryBet } from './coupon-summary';

const imports = [AmountPipe, RateFormatTransformPipe];
const host = { class: 'bet', '[class.is-suspended]': 'bet().isSuspended' };

/** One bet of the betslip, with its match, selection and odds. */
@Component({
  selector: '[merchant-coupon-summary-bet-single]',
  imports,
  host,
  templateUrl: './merchant-coupon-summary-bet.component.html',
  styleUrl: './merchant-coupon-summary-bet.component.css',
})
export class MerchantCouponSummaryBetSingleComponent {
  readonly bet = input.required<CouponSummaryBet>();
  readonly currency = input('');
  protected readonly rateType = toSignal(inject(RateService).type, { requireSync: true });

  protected readonly hasBankerMark: boolean = false;
  protected readonly hasLiveMark: boolean = true;
  protected readonly hasStake: boolean = true;

  protected readonly sport = computed(() => this.bet().match?.sportsGroups?.[0]?.label ?? '');
  protected readonly path = computed(() => (this.bet().match?.sportsGroups ?? []).map(({ name }) => name).join(' > '));
}

@Component({
  selector: '[merchant-coupon-summary-bet-combi]',
  imports,
  host,
  templateUrl: './merchant-coupon-summary-bet.component.html',
  styleUrl: './merchant-coupon-summary-bet.component.css',
})
export class MerchantCouponSummaryBetCombiComponent extends MerchantCouponSummaryBetSingleComponent {
  protected override readonly hasStake = false;
}

@Component({
  selector: '[merchant-coupon-summary-bet-system]',
  imports,
  host,
  templateUrl: './merchant-coupon-summary-bet.component.html',
  styleUrl: './merchant-coupon-summary-bet.component.css',
})
export class MerchantCouponSummaryBetSystemComponent extends MerchantCouponSummaryBetSingleComponent {
  protected override readonly hasBankerMark = true;
  protected override readonly hasLiveMark = false;
  protected override readonly hasStake = false;
}

import { formatNumber } from '@angular/common';
import { Component, computed, input } from '@angular/core';
import { config } from '../../../environments/config';
import { AmountPipe } from '../../../ui/pipes/amount.pipe';
import type { CouponSummary } from './coupon-summary';

interface SummaryLine {
  label: string;
  value: string | number;
}

const SUMMARY_LINES = `
  @for (line of lines(); track line.label) {
    <p>{{ line.label }}: <b>{{ line.value }}</b></p>
  }
`;

@Component({ selector: 'merchant-coupon-summary-single', template: SUMMARY_LINES })
export class MerchantCouponSummarySingleComponent {
  readonly couponData = input.required<CouponSummary>();
  protected readonly lines = computed(() => this.describe(this.couponData()));

  protected describe(coupon: CouponSummary): SummaryLine[] {
    const { type = '', bets = [], totalStake } = coupon;
    return [
      { label: 'typ', value: type },
      { label: 'liczba zakładów', value: bets.length },
      ...winnings(coupon),
      { label: 'Stawka całkowita', value: amount(totalStake?.gross, coupon) },
      { label: 'Podatek', value: amount(totalStake?.tax, coupon) },
    ];
  }
}

@Component({ selector: 'merchant-coupon-summary-combi', template: SUMMARY_LINES })
export class MerchantCouponSummaryCombiComponent extends MerchantCouponSummarySingleComponent {
  protected override describe(coupon: CouponSummary): SummaryLine[] {
    const { type = '', totalRate, totalStake } = coupon;
    return [
      { label: 'typ', value: type },
      { label: 'liczba zakładów', value: 1 },
      ...winnings(coupon),
      ...(totalRate
        ? [{ label: 'Kurs całkowity', value: formatNumber(totalRate.decimal, config.locale, '1.2-2') }]
        : []),
      ...(totalStake ? [{ label: 'Stawka całkowita', value: amount(totalStake.gross, coupon) }] : []),
      { label: 'Podatek', value: amount(totalStake?.tax, coupon) },
    ];
  }
}

@Component({ selector: 'merchant-coupon-summary-system', template: SUMMARY_LINES })
export class MerchantCouponSummarySystemComponent extends MerchantCouponSummarySingleComponent {
  protected override describe(coupon: CouponSummary): SummaryLine[] {
    const [type, , ...others] = super.describe(coupon);
    return [type!, { label: 'liczba zakładów', value: coupon.systemData?.numberOfBets ?? 0 }, ...others];
  }
}

const amounts = new AmountPipe();
const amount = (value: number | undefined, { currency = '' }: CouponSummary): string =>
  value === undefined ? '' : amounts.transform(value, currency);

function winnings(coupon: CouponSummary): SummaryLine[] {
  const { max, min } = coupon.possibleWinnings ?? {};
  return [
    ...(max ? [{ label: 'maksymalne możliwe wygrane', value: amount(max, coupon) }] : []),
    ...(min ? [{ label: 'minimalne możliwe wygrane', value: amount(min, coupon) }] : []),
  ];
}

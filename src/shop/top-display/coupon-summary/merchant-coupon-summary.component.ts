import { Component, computed, input } from '@angular/core';
import { AutoscrollComponent } from './autoscroll.component';
import type { CouponSummary } from './coupon-summary';
import {
  MerchantCouponSummaryBetCombiComponent,
  MerchantCouponSummaryBetSingleComponent,
  MerchantCouponSummaryBetSystemComponent,
} from './merchant-coupon-summary-bet.component';
import {
  MerchantCouponSummaryCombiComponent,
  MerchantCouponSummarySingleComponent,
  MerchantCouponSummarySystemComponent,
} from './merchant-coupon-summary-single.component';
import { MerchantCouponSummarySystemDetailComponent } from './merchant-coupon-summary-system-detail.component';

/** Shows the cashier's current betslip to the customer at the counter. */
@Component({
  selector: 'merchant-coupon-summary',
  imports: [
    AutoscrollComponent,
    MerchantCouponSummaryBetCombiComponent,
    MerchantCouponSummaryBetSingleComponent,
    MerchantCouponSummaryBetSystemComponent,
    MerchantCouponSummaryCombiComponent,
    MerchantCouponSummarySingleComponent,
    MerchantCouponSummarySystemComponent,
    MerchantCouponSummarySystemDetailComponent,
  ],
  templateUrl: './merchant-coupon-summary.component.html',
  styleUrl: './merchant-coupon-summary.component.css',
})
export class MerchantCouponSummaryComponent {
  readonly couponData = input.required<CouponSummary>();
  /** If there are more bets than this, their list scrolls automatically. */
  readonly autoscrollNumOfBets = input<number>();

  protected readonly bets = computed(() => this.couponData().bets ?? []);
  protected readonly systems = computed(() => this.couponData().systemData?.types ?? []);
  protected readonly isAutoscrolled = computed(() => this.bets().length > (this.autoscrollNumOfBets() ?? Infinity));

  serveBetsCss(numberOfBets: number): string {
    return `bets ${numberOfBets > 8 ? 'columns3' : numberOfBets > 4 ? 'columns2' : 'columns1'}`;
  }
}

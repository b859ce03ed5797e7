import { Component, type ElementRef, afterRenderEffect, computed, input, viewChild } from '@angular/core';
import { LoopingStrip, type Pass, wantsLittleMotion } from '../../tv-shared/looping-strip';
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

const REST_TIME = 3000;
/** Pixels a second: slow enough to read. */
const SCROLL_SPEED = 40;

/** The coupon that a cashier is building, for the customer before him. */
@Component({
  selector: 'merchant-coupon-summary',
  imports: [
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
  /** A list of more bets than this moves by itself. */
  readonly autoscrollNumOfBets = input<number>();

  protected readonly bets = computed(() => this.couponData().bets ?? []);
  protected readonly systems = computed(() => this.couponData().systemData?.types ?? []);
  protected readonly isAutoscrolled = computed(() => this.bets().length > (this.autoscrollNumOfBets() ?? Infinity));

  private readonly window = viewChild.required<ElementRef<HTMLElement>>('window');
  private readonly list = viewChild.required<ElementRef<HTMLElement>>('list');
  private readonly strip = new LoopingStrip(
    'Y',
    () => this.list().nativeElement,
    () => this.next(),
  );
  private place = 0;

  constructor() {
    // A new message of the same coupon must not send it back to the top.
    afterRenderEffect(() => {
      this.bets();
      if (!this.isAutoscrolled() || !this.strip.isMoving) {
        this.place = 0;
        this.strip.restart();
      }
    });
  }

  serveBetsCss(numberOfBets: number): string {
    return `bets ${numberOfBets > 8 ? 'columns3' : numberOfBets > 4 ? 'columns2' : 'columns1'}`;
  }

  private next(): Pass | undefined {
    const height = this.window().nativeElement.clientHeight;
    const end = this.list().nativeElement.offsetHeight - height;
    if (!this.isAutoscrolled() || end <= 0) return undefined;
    const from = Math.min(this.place, end);
    if (from === end) {
      this.place = 0;
      return { from, to: from, rest: REST_TIME };
    }
    this.place = wantsLittleMotion() ? Math.min(from + height, end) : end;
    const time = wantsLittleMotion() ? 0 : ((end - from) / SCROLL_SPEED) * 1000;
    return { from, to: this.place, rest: REST_TIME, time };
  }
}

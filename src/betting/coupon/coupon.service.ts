import { Service, signal } from '@angular/core';
import type { CouponData } from './coupon-data';

/** The app's one queue of receipts. */
@Service()
export class CouponService {
  private readonly waiting = signal<readonly CouponData[]>([]);
  /** First in, first out. */
  readonly couponsDataQueue = this.waiting.asReadonly();

  addCouponDataToQueue(job: CouponData, isCopy = false): void {
    this.waiting.update((jobs) => [...jobs, { ...job, isCopy }]);
  }

  /** The second print of a receipt, marked as such. */
  addCouponDataCopyToQueue(job: CouponData): void {
    this.addCouponDataToQueue(job, true);
  }
}

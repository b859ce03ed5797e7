import { Service } from '@angular/core';
import { lazyCode } from '../../core/page/lazy-code';
import type { CouponData } from './coupon-data';
import type { DrawingOptions } from './receipt/draw-receipt';

/** Only devices that print ever load the code for it. */
@Service()
export class ReceiptDrawingService {
  private readonly code = lazyCode(() => import('./receipt/draw-receipt'));

  /** Waits for a lost connection: the customer waits for the receipt. */
  async draw(job: CouponData, options: DrawingOptions): Promise<HTMLCanvasElement> {
    await this.code.prepare();
    return this.code.loaded()!.drawReceipt(job, options);
  }
}

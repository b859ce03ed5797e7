import { Service, inject } from '@angular/core';
import { FirstOdds } from '../../core/page/first-odds.service';
import { lazyCode } from '../../core/page/lazy-code';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';
import type { CouponData } from './receipt-data';
import type { DrawingOptions } from './drawing/draw-receipt';

/** Draws receipts. The drawing code is loaded only on devices that print. */
@Service()
export class ReceiptDrawingService {
  private readonly code = lazyCode(() => import('./drawing/draw-receipt'));

  constructor() {
    // Terminals run for weeks. Before they print their first receipt, a new release may have replaced the drawing code
    // on the server, so they load it early.
    if (config.app === AppType.terminal) void inject(FirstOdds).idle.then(() => this.code.prepare());
  }

  /**
   * Retries until the drawing code is loaded. If a new release has replaced this code on the server, the app restarts
   * and then prints the receipt.
   */
  async draw(job: CouponData, options: DrawingOptions): Promise<HTMLCanvasElement> {
    await this.code.show();
    const code = this.code.loaded();
    return code ? code.drawReceipt(job, options) : new Promise<never>(() => undefined);
  }
}

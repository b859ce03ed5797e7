import { Service, inject } from '@angular/core';
import { FirstOdds } from '../../core/page/first-odds.service';
import { lazyCode } from '../../core/page/lazy-code';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';
import type { CouponData } from './receipt-data';
import type { DrawingOptions } from './drawing/draw-receipt';

/** Draws receipts. Only devices that print ever load the code for it. */
@Service()
export class ReceiptDrawingService {
  private readonly code = lazyCode(() => import('./drawing/draw-receipt'));

  constructor() {
    // Loads the code early, as a terminal runs for weeks: by its first receipt the server may have only the files of a
    // newer release.
    if (config.app === AppType.terminal) void inject(FirstOdds).idle.then(() => this.code.prepare());
  }

  /**
   * Keeps trying to load the drawing code, as the customer waits for the receipt. If the server has only a newer
   * release, the app restarts and prints the receipt then.
   */
  async draw(job: CouponData, options: DrawingOptions): Promise<HTMLCanvasElement> {
    await this.code.show();
    const code = this.code.loaded();
    return code ? code.drawReceipt(job, options) : new Promise<never>(() => undefined);
  }
}

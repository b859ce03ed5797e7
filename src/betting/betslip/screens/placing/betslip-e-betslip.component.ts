import { Component, inject } from '@angular/core';
import { config } from '../../../../environments/config';
import { AppType } from '../../../../records/app.enums';
import { PrintersService } from '../../../receipts/printers.service';
import { CouponService } from '../../../receipts/receipt-queue.service';
import { EBetslipService } from '../../services/e-betslip/e-betslip.service';
import { PlaceBetService } from '../../services/placing/place-bet.service';

/** Stores the betslip as an e-coupon, to be paid in a shop; no login is needed. */
@Component({
  selector: 'betslip-e-betslip',
  template: `
    <button type="button" class="qv-link" [disabled]="!placeBetService.isComplete()" (click)="onClick()">
      e-kupon
    </button>
  `,
  styles: `
    .qv-link {
      padding: 0 var(--qv-2);
    }
    .qv-link[disabled] {
      color: var(--qv-ink-3);
    }
  `,
})
export class BetslipEBetslipComponent {
  protected readonly placeBetService = inject(PlaceBetService);
  private readonly eBetslipService = inject(EBetslipService);
  private readonly printers = inject(PrintersService);
  private readonly receipts = inject(CouponService);

  async onClick(): Promise<void> {
    await this.eBetslipService.postBetslipCacheWithModal();
    const result = this.eBetslipService.result();
    // No e-coupon is printed while the queue holds tickets that the printer has refused: these would come out first,
    // and they belong to other people.
    const prints = config.app === AppType.terminal && this.printers.isHostOpen && !this.receipts.blocksSales();
    // The code comes on paper, too: nobody should have to carry it to the counter in his head.
    if (prints && result?.state === 'stored') this.placeBetService.printAnonymousCoupon(result.id);
  }
}

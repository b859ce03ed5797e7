import { Component, inject } from '@angular/core';
import { config } from '../../../../environments/config';
import { AppType } from '../../../../records/app.enums';
import { PrintersService } from '../../../receipts/printers.service';
import { CouponService } from '../../../receipts/receipt-queue.service';
import { EBetslipService } from '../../services/e-betslip/e-betslip.service';
import { PlaceBetService } from '../../services/placing/place-bet.service';

/** Button that stores the betslip as an e-coupon, which can be paid in a shop. No login is needed. */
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
    // After a printer fault, other customers' tickets may still be waiting. The e-coupon isn't printed then, because
    // those tickets would come out first.
    const prints = config.app === AppType.terminal && this.printers.canPrintThroughHost && !this.receipts.blocksSales();
    // Prints the code, so that the customer doesn't have to remember it.
    if (prints && result?.state === 'stored') this.placeBetService.printAnonymousCoupon(result.id);
  }
}

import { Component, inject } from '@angular/core';
import { config } from '../../../../environments/config';
import { AppType } from '../../../../records/app.enums';
import { PrintersService } from '../../../receipts/printers.service';
import { EBetslipService } from '../../services/e-betslip/e-betslip.service';
import { PlaceBetService } from '../../services/placing/place-bet.service';

/** Stores the betslip as an e-coupon, to be paid in a shop; no login is needed. */
@Component({
  selector: 'betslip-e-betslip',
  template: `
    <button type="button" class="qv-link" [disabled]="!placeBetService.isWhole()" (click)="onClick()">e-kupon</button>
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

  onClick(): void {
    // Nobody should have to carry the code to the counter in his head.
    if (config.app === AppType.terminal && this.printers.isHostOpen) this.placeBetService.printAnonymousCoupon();
    else void this.eBetslipService.postBetslipCacheWithModal();
  }
}

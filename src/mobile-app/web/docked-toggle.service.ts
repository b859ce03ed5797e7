import { Service, inject } from '@angular/core';
import { ToggleService } from '../../betting/betslip/toggle.service';
import { WideFrameService } from '../../frame/main-site-container/wide-frame.service';

/** A coupon that stands beside the page is always open. */
@Service()
export class DockedToggleService extends ToggleService {
  private readonly frame = inject(WideFrameService);

  override get isDocked(): boolean {
    return this.frame.isWide();
  }
  override get betslipActive(): boolean {
    return this.isDocked || super.betslipActive;
  }
  override set betslipActive(open: boolean) {
    super.betslipActive = open;
  }
  override toggle(open?: boolean): void {
    if (!this.isDocked) super.toggle(open);
  }
}

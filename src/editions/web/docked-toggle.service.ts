import { Service, effect, inject } from '@angular/core';
import { ToggleService } from '../../betting/betslip/toggle.service';
import { BackbuttonService } from '../../core/device/backbutton.service';
import { WideFrameService } from '../../frame/main-site-container/wide-frame.service';

/**
 * A betslip that is docked beside the page is always open. If the betslip covers the page instead, the back button
 * closes it.
 */
@Service()
export class DockedToggleService extends ToggleService {
  private readonly frame = inject(WideFrameService);

  constructor() {
    super();
    super.betslipActive = false;
    const backbutton = inject(BackbuttonService);
    effect((onClose) => {
      if (this.isDocked || !super.betslipActive) return;
      const layer = backbutton.subscribe(
        () => this.toggle(false),
        () => this.toggle(true),
      );
      onClose(() => layer.unsubscribe());
    });
  }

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

import { Service, inject } from '@angular/core';
import type { Subscription } from 'rxjs';
import { ToggleService } from '../../betting/betslip/toggle.service';
import { BackbuttonService } from '../../core/device/backbutton.service';

/** Lets the phone's back button close the open betslip. */
@Service()
export class MobileToggleService extends ToggleService {
  private readonly backbuttonService = inject(BackbuttonService);
  private backbuttonSubscription?: Subscription;

  override toggle(open = !this.betslipActive): void {
    super.toggle(open);
    if (open) this.backbuttonSubscription ??= this.backbuttonService.subscribe(() => this.toggle(false));
    else {
      this.backbuttonSubscription?.unsubscribe();
      this.backbuttonSubscription = undefined;
    }
  }
}

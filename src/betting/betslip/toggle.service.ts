import { Service, inject, signal } from '@angular/core';
import { Subject } from 'rxjs';
import { MobileGuardService } from '../../core/device/mobile-guard.service';
import { TapShieldService } from '../../core/page/tap-shield.service';

/** Opens and closes the betslip panel. On phones, the panel is closed at first. */
@Service()
export class ToggleService {
  private readonly tapShield = inject(TapShieldService);
  readonly toggleChange = new Subject<boolean>();
  private readonly open = signal(!inject(MobileGuardService).isMobile);

  /** True if the betslip is always visible beside the page, so that it can't be opened or closed. */
  get isDocked(): boolean {
    return false;
  }
  get betslipActive(): boolean {
    return this.open();
  }
  set betslipActive(open: boolean) {
    this.open.set(open);
  }

  toggle(open = !this.betslipActive): void {
    // Blocks all taps for a moment. The second tap of a double tap on the betslip button would undo the first.
    this.tapShield.raise();
    this.betslipActive = open;
    this.toggleChange.next(open);
  }
}

import { Service, inject, signal } from '@angular/core';
import { Subject } from 'rxjs';
import { MobileGuardService } from '../../core/device/mobile-guard.service';
import { TapShieldService } from '../../core/page/tap-shield.service';

/** Whether the betslip panel is open; on phones it starts closed. */
@Service()
export class ToggleService {
  private readonly tapShield = inject(TapShieldService);
  readonly toggleChange = new Subject<boolean>();
  private readonly open = signal(!inject(MobileGuardService).isMobile);

  /** True if the betslip is shown beside the page instead of over it: then there is nothing to open or close. */
  get isDocked(): boolean {
    return false;
  }
  /** Reads a signal: a template or `computed` that uses this follows the panel. */
  get betslipActive(): boolean {
    return this.open();
  }
  set betslipActive(open: boolean) {
    this.open.set(open);
  }

  toggle(open = !this.betslipActive): void {
    // The second half of a double tap is caught from now on: the betslip panel may open later, as its code may still
    // have to be loaded.
    this.tapShield.raise();
    this.betslipActive = open;
    this.toggleChange.next(open);
  }
}

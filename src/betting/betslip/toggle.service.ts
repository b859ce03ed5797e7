import { Service, inject, signal } from '@angular/core';
import { Subject } from 'rxjs';
import { MobileGuardService } from '../../core/device/mobile-guard.service';

/** Whether the betslip panel is open; on phones it starts closed. */
@Service()
export class ToggleService {
  readonly toggleChange = new Subject<boolean>();
  private readonly open = signal(!inject(MobileGuardService).isMobile);

  /** Read in a template or `computed`, it follows the panel. */
  get betslipActive(): boolean {
    return this.open();
  }
  set betslipActive(open: boolean) {
    this.open.set(open);
  }

  toggle(open = !this.betslipActive): void {
    this.betslipActive = open;
    this.toggleChange.next(open);
  }
}

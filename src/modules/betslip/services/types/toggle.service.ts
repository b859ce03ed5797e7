import { Service, signal } from '@angular/core';
import { Subject } from 'rxjs';
import { isPhoneBrowser } from '../../../core/device/device-type.service';
import { native } from '../../../../native/bridge';

/** Whether the betslip panel is open. Small on purpose: the bottom bar holds it from the start. */
@Service()
export class ToggleService {
  readonly betslipActive = signal(!isPhoneBrowser() && !native.isPresent);
  /** Every wish, also one that repeats the state. */
  readonly toggleChange = new Subject<boolean>();

  toggle(open = !this.betslipActive()): void {
    this.betslipActive.set(open);
    this.toggleChange.next(open);
  }
}

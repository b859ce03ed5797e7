import { Service, signal } from '@angular/core';
import { Subject } from 'rxjs';
import { notBuilt } from '../../../core/not-built';
import type { BetslipSelection } from '../../../shared/models/betslip-selection.model';

/** The betslip's way in: answers the taps on odds buttons and keeps the betslip's services alive. */
@Service()
export class BetslipService {
  /** Opens or closes the extra-options panel. */
  readonly toggleMobileOptionsSubject = new Subject<void>();
  /** The buttons "maks" and "pokaż limity" are shown. */
  readonly showMobileExtraButtons = signal(false);

  /** Adds the selection, or removes it when it is on the betslip. */
  addNewSelection(tapped: BetslipSelection): void {
    notBuilt(tapped);
  }
}

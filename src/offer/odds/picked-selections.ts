import { Service } from '@angular/core';
import { BehaviorSubject, Subject } from 'rxjs';
import type { BetslipSelection } from './betslip-selection.model';

/** Connects the odds buttons with the betslip, so that neither has to import the other. */
@Service()
export class PickedSelections {
  /** Taps on odds buttons, for the betslip to handle. */
  readonly addSelection = new Subject<BetslipSelection>();
  /** Ids of the selections on the betslip. Every change emits a new set. */
  readonly ids = new BehaviorSubject<ReadonlySet<number>>(new Set());
}

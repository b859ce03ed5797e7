import { Service } from '@angular/core';
import { BehaviorSubject, Subject } from 'rxjs';
import type { BetslipSelection } from './betslip-selection.model';

/**
 * The fact that odds buttons and betslip share, in a place that imports neither: which selections are on the betslip,
 * and the taps that wish to change it.
 */
@Service()
export class PickedSelections {
  /** Taps on odds buttons, for the betslip to answer. */
  readonly addSelection = new Subject<BetslipSelection>();
  /** Selection ids on the betslip; a new set after every change. */
  readonly ids = new BehaviorSubject<ReadonlySet<number>>(new Set());
}

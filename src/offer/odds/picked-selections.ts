import { Service } from '@angular/core';
import { BehaviorSubject, Subject } from 'rxjs';
import type { BetslipSelection } from './betslip-selection.model';

/**
 * Connects odds buttons and betslip, so that neither has to import the other: it holds which selections are on the
 * betslip, and emits which odds were tapped.
 */
@Service()
export class PickedSelections {
  /** Taps on odds buttons, for the betslip to handle. */
  readonly addSelection = new Subject<BetslipSelection>();
  /** Selection ids on the betslip; a new set after every change. */
  readonly ids = new BehaviorSubject<ReadonlySet<number>>(new Set());
}

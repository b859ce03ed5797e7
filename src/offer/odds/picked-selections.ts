import { Service } from '@angular/core';
import { BehaviorSubject, Subject } from 'rxjs';
import type { BetslipSelection } from './betslip-selection.model';

/**
 * What odds buttons and betslip tell each other: which selections are on the betslip, and which odds were tapped. With
 * this service between them, neither imports the other.
 */
@Service()
export class PickedSelections {
  /** Taps on odds buttons, for the betslip to answer. */
  readonly addSelection = new Subject<BetslipSelection>();
  /** Selection ids on the betslip; a new set after every change. */
  readonly ids = new BehaviorSubject<ReadonlySet<number>>(new Set());
}

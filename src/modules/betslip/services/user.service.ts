import { Service, signal } from '@angular/core';
import { Subject } from 'rxjs';
import { notBuilt } from '../../core/not-built';
import { oddsChangeState } from '../../shared/enums/betslip.enums';

/** The betslip's view of the player. */
@Service()
export class UserService {
  readonly logged = signal(false);
  /** After every report of the login state, also an equal one. */
  readonly userLoggedChanged = new Subject<boolean>();
  /** Win multiplier in force; 1 without an active bonus. */
  readonly multiplier = signal(1).asReadonly();
  /** Money of the active bonus. */
  readonly bonusMoney = signal<number | null>(null).asReadonly();
  /** The policy that the sportsbook applies to the player's bets. */
  readonly oddsChange = signal<oddsChangeState>(oddsChangeState.None).asReadonly();

  /** A win multiplier is active: the combination's stake is the bonus money. */
  isActivMultiplier(): boolean {
    return notBuilt();
  }
  /** Shown at once; a failed save returns to the earlier policy and tells of the connection problem. */
  saveOddsBetslipBehavior(policy: oddsChangeState): Promise<void> {
    return notBuilt(policy);
  }
}

import { Service, computed } from '@angular/core';
import { LocalStorageNamespace } from '../../../../core/device/local-storage.service';
import type { PlacingRefusal } from '../../../../records/betslip-answers.model';
import type { MyBet } from '../../../../records/my-bet.model';
import { PLACEMENTS, isPlacement } from '../../../pending-operations/stored-fields';
import { type PendingOperation, PendingOperations } from '../../../pending-operations/pending-operations';
import type { CouponFingerprint } from './coupon-search.service';

type PlacingResult =
  | { state: 'placed'; coupon: MyBet }
  | { state: 'rejected'; error: Partial<PlacingRefusal> }
  /** The sportsbook may or may not have accepted the bet. */
  | { state: 'unknown' };

/** A bet that was sent to the sportsbook. It is stored until the player has seen the result. */
export interface BetPlacement extends PendingOperation {
  readonly source: NonNullable<MyBet['source']>;
  /**
   * Selections that were on the betslip when the bet was sent. They are removed from the betslip after the player has
   * seen that the bet was placed.
   */
  readonly selections: readonly number[];
  readonly trace: CouponFingerprint;
  /**
   * Set if the bet was bought in a shop without a player's account. The customer then has only the ticket and can't
   * look up the bet in "Moje zakłady".
   */
  readonly soldBy?: 'terminal' | 'cashier';
  /** Undefined while the bet is being placed. */
  readonly result?: PlacingResult;
  /** Whether the result was visible long enough for the player to read it. */
  readonly isRead?: boolean;
}

/**
 * Stores sent bets until their players have seen the results. Each player can place only one bet at a time, even with
 * several tabs.
 */
@Service()
export class BetPlacements {
  private readonly pending = new PendingOperations<BetPlacement>({
    store: LocalStorageNamespace.PLACING,
    field: PLACEMENTS,
    isReadable: isPlacement,
    isUnderWay: ({ result }) => !result,
    // If the tab was closed while a bet was being placed, the bet isn't sent again. The player may no longer want it.
    ifInterrupted: { result: { state: 'unknown' } },
  });

  /** The current player's last bet, until he closes its result. He can't place another bet before that. */
  readonly current = computed(() => this.pending.own().at(0));
  /** Result of the player's last bet, until he closes the dialog. */
  readonly result = computed(() => this.current()?.result);
  /** The player's bet, if it isn't known whether the sportsbook has accepted it. */
  readonly unconfirmed = computed(() => (this.current()?.result?.state === 'unknown' ? this.current() : undefined), {
    equal: (one, other) => one?.key === other?.key,
  });

  add(placement: Omit<BetPlacement, keyof PendingOperation>): BetPlacement {
    return this.pending.add({ ...this.pending.begin(), ...placement });
  }

  finish(placement: BetPlacement, result: PlacingResult): void {
    this.pending.change(placement, { result });
  }

  /**
   * Prevents a result from being shown again after a restart or a login. Unknown results are still shown again, because
   * the player must check whether his bet was accepted.
   */
  markRead(placement: BetPlacement): void {
    if (placement.result && placement.result.state !== 'unknown') this.pending.change(placement, { isRead: true });
  }

  remove(placement: BetPlacement): void {
    this.pending.remove(placement);
  }
}

import { Service, computed } from '@angular/core';
import { LocalStorageNamespace } from '../../../../core/device/local-storage.service';
import type { PlacingRefusal } from '../../../../records/betslip-answers.model';
import type { MyBet } from '../../../../records/my-bet.model';
import { PLACEMENTS } from '../../../pending-operations/stored-fields';
import { type PendingOperation, PendingOperations } from '../../../pending-operations/pending-operations';
import type { CouponTrace } from './coupon-search.service';

/** How the placing of a bet has ended, as the result dialogs show it. */
type PlacingResult =
  | { state: 'placed'; coupon: MyBet }
  | { state: 'rejected'; error: Partial<PlacingRefusal> }
  /** The sportsbook may have booked the coupon or not. */
  | { state: 'unknown' };

/** A bet, from the press of a place button until the player has seen the result. */
export interface BetPlacement extends PendingOperation {
  readonly source: NonNullable<MyBet['source']>;
  /**
   * Selections that were on the betslip at the press. They leave the betslip once the coupon is placed; selections
   * picked since stay.
   */
  readonly selections: readonly number[];
  readonly trace: CouponTrace;
  /** Who sold the bet to a customer without an account: such a customer has no list of bets, only his ticket. */
  readonly soldBy?: 'terminal' | 'cashier';
  /** Missing while the sportsbook is being asked. */
  readonly result?: PlacingResult;
  /** The result was on the screen long enough to be read, though the player hasn't closed it. */
  readonly isRead?: boolean;
}

/**
 * Bets that players have sent, each kept until its player knows the result. While one tab is placing a bet, no other
 * tab can place one for the same player.
 */
@Service()
export class BetPlacements {
  private readonly pending = new PendingOperations<BetPlacement>({
    store: LocalStorageNamespace.PLACING,
    field: PLACEMENTS,
    isUnderWay: ({ result }) => !result,
    // A bet whose tab has closed isn't sent again: by now the player may not want it any more.
    cutOff: { result: { state: 'unknown' } },
  });

  /** The current player's bet. He can have only one at a time. */
  readonly current = computed(() => this.pending.own().at(0));
  /** How the last bet has ended, until the player has closed its dialog; kept while the panel is closed. */
  readonly result = computed(() => this.current()?.result);
  /** The player's bet, when nobody knows whether the sportsbook has booked it. */
  readonly unconfirmed = computed(() => (this.current()?.result?.state === 'unknown' ? this.current() : undefined), {
    equal: (one, other) => one?.key === other?.key,
  });

  add(placement: Omit<BetPlacement, keyof PendingOperation>): BetPlacement {
    return this.pending.add({ ...this.pending.begin(), ...placement });
  }

  finish(placement: BetPlacement, result: PlacingResult): void {
    this.pending.change(placement, { result });
  }

  /** An unknown result never counts as read: the player sees its dialog until he closes it. */
  markRead(placement: BetPlacement): void {
    if (placement.result && placement.result.state !== 'unknown') this.pending.change(placement, { isRead: true });
  }

  /** Called when the player knows how his bet has ended. */
  remove(placement: BetPlacement): void {
    this.pending.remove(placement);
  }
}

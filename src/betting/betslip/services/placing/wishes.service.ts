import { Service, computed } from '@angular/core';
import { LocalStorageNamespace } from '../../../../core/device/local-storage.service';
import type { PlacingRefusal } from '../../../../records/betslip-answers.model';
import type { MyBet } from '../../../../records/my-bet.model';
import { WISHES } from '../../../wishes/stored-fields';
import { type Wish, WishBook } from '../../../wishes/wish-book';
import type { CouponTrace } from './coupon-search.service';

/** How the placing of a bet has ended, as the result dialogs show it. */
type PlacingResult =
  | { state: 'placed'; coupon: MyBet }
  | { state: 'rejected'; error: Partial<PlacingRefusal> }
  /** The sportsbook may have booked the coupon or not. */
  | { state: 'unknown' };

/** One press of a place button, until the player has seen what became of it. */
export interface Placing extends Wish {
  readonly source: NonNullable<MyBet['source']>;
  /**
   * What was on the betslip at the press. It leaves the betslip with the placed coupon; what was picked since stays.
   */
  readonly selections: readonly number[];
  readonly trace: CouponTrace;
  /** Who sold the bet to a customer without an account: such a customer has no list of bets, only his ticket. */
  readonly soldBy?: 'terminal' | 'cashier';
  /** Missing while the sportsbook is being asked. */
  readonly result?: PlacingResult;
  /** The player has had the result before his eyes, though he hasn't closed it. */
  readonly isRead?: boolean;
}

/**
 * Bets that players wished to place, until they know how these have ended. No tab places a coupon that another one has
 * under way.
 */
@Service()
export class WishesService {
  private readonly book = new WishBook<Placing>({
    store: LocalStorageNamespace.PLACING,
    field: WISHES,
    isUnderWay: ({ result }) => !result,
    // A bet whose tab has closed isn't sent again: by now the player may not want it any more.
    cutOff: { result: { state: 'unknown' } },
  });

  /** The bet that the player who is here wished to place. There is one at a time. */
  readonly current = computed(() => this.book.own().at(0));
  /** How the last bet has ended, until the player has closed its dialog; kept while the panel is closed. */
  readonly result = computed(() => this.current()?.result);
  /** The player's bet, when nobody knows whether the sportsbook has booked it. */
  readonly lost = computed(() => (this.current()?.result?.state === 'unknown' ? this.current() : undefined), {
    equal: (one, other) => one?.key === other?.key,
  });

  add(placing: Omit<Placing, keyof Wish>): Placing {
    return this.book.add({ ...this.book.begin(), ...placing });
  }

  settle(wish: Placing, result: PlacingResult): void {
    this.book.change(wish, { result });
  }

  /** A lost answer never counts as read: the player is told of it until he closes the dialog. */
  markRead(wish: Placing): void {
    if (wish.result && wish.result.state !== 'unknown') this.book.change(wish, { isRead: true });
  }

  /** Called when the player knows how his bet has ended. */
  remove(wish: Placing): void {
    this.book.remove(wish);
  }
}

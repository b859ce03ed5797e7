import { Service, inject } from '@angular/core';
import { type Observable, map } from 'rxjs';
import { LocalStorageNamespace, LocalStorageService } from '../../../../core/device/local-storage.service';
import { splitList } from '../../../../core/device/stored-list';
import { amountText, sumOfStakes } from '../../../../core/money/money';
import { ServerClock } from '../../../../core/requests/server-clock.service';
import { expectList } from '../../../../core/sportsbook/answers';
import { BaseApiService } from '../../../../core/sportsbook/base-api.service';
import type { MyBet } from '../../../../records/my-bet.model';
import { isCoupon } from '../../../coupon/coupon';
import type { PlaceBetRequest } from './place-bet-request';

/** Describes a sent bet, so that its coupon can be found among the player's coupons. */
export interface CouponFingerprint {
  /** Bet type, stake and selections, joined into one string. */
  readonly content: string;
  readonly at: number;
}

const { PLACING } = LocalStorageNamespace;
/**
 * Maximum difference in milliseconds between the time when a bet was sent and the time on its coupon. Clocks may
 * differ, and placing a bet takes time.
 */
const LEEWAY = 3 * 60_000;
/** Number of coupons to remember: more than a cashier can sell within `LEEWAY`. */
const MOST_KNOWN = 60;

/** Finds the coupon of a bet if the sportsbook's response was lost. */
@Service()
export class CouponSearch extends BaseApiService {
  private readonly clock = inject(ServerClock);
  private readonly store = inject(LocalStorageService);

  constructor() {
    super();
    this.store.initialize(PLACING);
  }

  fingerprintOf({ type, bets }: PlaceBetRequest): CouponFingerprint {
    const selections = bets.flatMap(({ bet_items }) => bet_items.map(({ id }) => id));
    const stake = sumOfStakes(bets.map(({ total_stake }) => total_stake));
    return { content: contentOf(type, stake, selections), at: this.clock.now() };
  }

  /** Excludes a coupon from later searches. Otherwise, it could be mistaken for the coupon of an identical bet. */
  markKnown({ id }: MyBet): void {
    this.store.setValue(PLACING, 'known', [...this.known, id].slice(-MOST_KNOWN));
  }

  /**
   * Finds the coupon of a sent bet. If the player has placed an identical bet on another device, this may return the
   * wrong coupon.
   */
  find({ content, at }: CouponFingerprint): Observable<MyBet | undefined> {
    const params = { date_from: new Date(at - LEEWAY).toISOString(), date_to: new Date(at + LEEWAY).toISOString() };
    const headers = this.headers.set('Range', this.getRangeValue());
    const fits = ({ id, type, totalStake, bets }: MyBet) => {
      const selections = bets.flatMap(({ betItems }) => betItems.map(({ selection }) => selection.id));
      return !this.known.includes(id) && contentOf(type, totalStake.gross, selections) === content;
    };
    return this.http.get(this.url + this.betslipUrl, { headers, params, withCredentials: true }).pipe(
      expectList<MyBet>(),
      map((coupons) => coupons.filter(isCoupon).find(fits)),
    );
  }

  private get known(): readonly number[] {
    return splitList<number>(this.store.getValue(PLACING, 'known'), Number.isInteger)[0];
  }
}

const contentOf = (type: string, stake: number, selections: readonly number[]): string =>
  [type, amountText(stake), ...[...new Set(selections)].sort((one, other) => one - other)].join();

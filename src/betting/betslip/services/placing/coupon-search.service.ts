import { Service, inject } from '@angular/core';
import { type Observable, map } from 'rxjs';
import { LocalStorageNamespace, LocalStorageService } from '../../../../core/device/local-storage.service';
import { amountText, sumOfStakes } from '../../../../core/money/money';
import { ServerClock } from '../../../../core/requests/server-clock.service';
import { expectList } from '../../../../core/sportsbook/answers';
import { BaseApiService } from '../../../../core/sportsbook/base-api.service';
import type { MyBet } from '../../../../records/my-bet.model';
import { isCoupon } from '../../../coupon/coupon';
import type { PlaceBetRequest } from './place-bet-request';

/** Identifies the coupon of a sent bet among the other coupons of the same account. */
export interface CouponTrace {
  /** Bet type, stake and selections as one text. */
  readonly content: string;
  readonly at: number;
}

const { PLACING } = LocalStorageNamespace;
/**
 * Maximum milliseconds between sending a bet and the date of its coupon: clocks differ, and a sportsbook may take its
 * time.
 */
const LEEWAY = 3 * 60_000;
/** Number of known coupons to remember: more than a till sells within `LEEWAY`. */
const MOST_KNOWN = 60;

/** Finds coupons that the sportsbook has booked although its answer was lost. */
@Service()
export class CouponSearch extends BaseApiService {
  private readonly clock = inject(ServerClock);
  private readonly store = inject(LocalStorageService);

  constructor() {
    super();
    this.store.initialize(PLACING);
  }

  traceOf({ type, bets }: PlaceBetRequest): CouponTrace {
    const selections = bets.flatMap(({ bet_items }) => bet_items.map(({ id }) => id));
    const stake = sumOfStakes(bets.map(({ total_stake }) => total_stake));
    return { content: contentOf(type, stake, selections), at: this.clock.now() };
  }

  /**
   * Excludes this coupon from all further searches: the player's next bet may be exactly the same, and has a coupon of
   * its own.
   */
  markKnown({ id }: MyBet): void {
    this.store.setValue(PLACING, 'known', [...this.known, id].slice(-MOST_KNOWN));
  }

  /** Finds the coupon of a bet that was sent. It may also be one that the same login has placed on another device. */
  find({ content, at }: CouponTrace): Observable<MyBet | undefined> {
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
    return this.store.getValue<number[]>(PLACING, 'known') ?? [];
  }
}

const contentOf = (type: string, stake: number, selections: readonly number[]): string =>
  [type, amountText(stake), ...[...new Set(selections)].sort((one, other) => one - other)].join();

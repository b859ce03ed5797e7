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

/** What a cashier's sale is known by among his coupons. */
export interface Sale {
  /** Type, stake and selections. */
  readonly content: string;
  readonly at: number;
}

const { PLACING } = LocalStorageNamespace;
/** How far a coupon's date may lie from the press: clocks differ, and a sportsbook may take its time. */
const LEEWAY = 3 * 60_000;
/** More than a till sells within that time. */
const MOST_KNOWN = 60;

/** Finds the coupon of a sale whose answer is lost. Its customer has paid, and waits for his ticket. */
@Service()
export class SalesService extends BaseApiService {
  private readonly clock = inject(ServerClock);
  private readonly store = inject(LocalStorageService);

  constructor() {
    super();
    this.store.initialize(PLACING);
  }

  describe({ type, bets }: PlaceBetRequest): Sale {
    const selections = bets.flatMap(({ bet_items }) => bet_items.map(({ id }) => id));
    const stake = sumOfStakes(bets.map(({ total_stake }) => total_stake));
    return { content: contentOf(type, stake, selections), at: this.clock.now() };
  }

  /** It belongs to a sale that has ended: the next customer may well want the very same bet. */
  markKnown({ id }: MyBet): void {
    this.store.setValue(PLACING, 'sold', [...this.known, id].slice(-MOST_KNOWN));
  }

  /** A coupon that may be this sale's. It may also be one that the same login has sold at another till. */
  find({ content, at }: Sale): Observable<MyBet | undefined> {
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
    return this.store.getValue<number[]>(PLACING, 'sold') ?? [];
  }
}

const contentOf = (type: string, stake: number, selections: readonly number[]): string =>
  [type, amountText(stake), ...[...new Set(selections)].sort((one, other) => one - other)].join();

import { randomInt } from 'node:crypto';
import type { EarlyCashoutValue } from '../../src/records/offer-updates.model.ts';
import { SelectionStatus } from '../../src/records/selection-status.ts';
import type { Market } from '../../src/records/market.model.ts';
import type { Match } from '../offer/match.ts';
import type { Context } from '../context.ts';
import type { Account } from '../accounts/account.ts';
import type { Sessions } from '../accounts/sessions.ts';
import { fromGrosz, type Grosz } from '../wallet/money.ts';
import { nothingWon, settle, type Coupon, type Entry } from './coupon.ts';
import { afterPayoutTax, taxedStake, type Winnings } from './rules.ts';

/** Share of a coupon's fair value that a cash-out pays. */
const EARLY_SHARE = 0.9;

const CODE_SIGNS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789';

/** Whoever knows the code of a ticket or voucher can get its money. So codes must be impossible to guess. */
export const randomCode = (length: number): string =>
  Array.from({ length }, () => CODE_SIGNS[randomInt(CODE_SIGNS.length)]).join('');

type NewCoupon = Pick<Coupon, 'type' | 'rateType' | 'owner' | 'entries' | 'bonus' | 'soldBy'> &
  Partial<Pick<Coupon, 'uuid' | 'created'>>;

/** All coupons. Settles them when their markets have results, and updates their cash-out offers. */
export class Coupons {
  readonly #context: Context;
  readonly #sessions: Sessions;
  readonly #byUuid = new Map<string, Coupon>();
  readonly #open = new Set<Coupon>();
  /**
   * Coupons with at least one selection that has no result yet. They include lost coupons, whose other selections still
   * get their results.
   */
  readonly #followed = new Set<Coupon>();
  #lastId = 700_100;

  constructor(context: Context, sessions: Sessions) {
    this.#context = context;
    this.#sessions = sessions;
    context.offer.onSettled((match, market) => this.#settleMarket(match, market));
    context.clock.every(5_000, () => {
      for (const coupon of this.#open) this.refreshEarlyOffer(coupon);
    });
  }

  find(uuid: string): Coupon | undefined {
    return this.#byUuid.get(uuid.toUpperCase());
  }

  /** An account's coupons, the latest first. */
  of(account: Account): Coupon[] {
    return [...this.#byUuid.values()].filter((coupon) => coupon.owner === account).reverse();
  }

  add(given: NewCoupon): Coupon {
    const coupon: Coupon = {
      id: ++this.#lastId,
      uuid: randomCode(22),
      created: this.#context.clock.now(),
      legs: [...new Set(given.entries.flatMap((entry) => entry.legs))],
      status: SelectionStatus.Open,
      payout: nothingWon,
      takenEarly: false,
      awaitsPayout: false,
      printed: false,
      ...given,
    };
    this.#byUuid.set(coupon.uuid, coupon);
    this.#open.add(coupon);
    this.#followed.add(coupon);
    this.refreshEarlyOffer(coupon, false);
    return coupon;
  }

  /**
   * Settles a coupon if all its singles or combinations have a result. A player's win is paid into his account. A
   * ticket's win waits until somebody presents the ticket.
   */
  conclude(coupon: Coupon, at = this.#context.clock.now()): void {
    const result = this.#open.has(coupon) ? settle(coupon) : undefined;
    if (!result) return;
    this.#close(coupon, result.status, result.payout);
    const { owner, bonus } = coupon;
    if (coupon.soldBy) {
      coupon.awaitsPayout = result.payout.net > 0;
      return;
    }
    const reference = String(coupon.id);
    if (bonus && result.refund > 0) {
      // A refunded bonus stake becomes a bonus again, not real money.
      owner.winBonus ??= { ...bonus, money: result.refund };
      return;
    }
    const won = result.payout.net - result.refund;
    if (won > 0) owner.ledger.book({ at, kind: 'win', amount: won, reference });
    if (result.refund > 0) owner.ledger.book({ at, kind: 'refund', amount: result.refund, reference });
  }

  /** Cashes out a coupon. Returns false if this amount is no longer on offer. */
  acceptCashOut(coupon: Coupon, amount: number): boolean {
    if (!this.#open.has(coupon) || !coupon.early || coupon.early.value !== amount) return false;
    if (!coupon.early.active || !this.#isPlayable(coupon)) return false;
    this.cashOut(coupon, amount);
    return true;
  }

  /** Cashes out a coupon for `amount`, without checking that the player was offered this amount. */
  cashOut(coupon: Coupon, amount: Grosz, at = this.#context.clock.now()): void {
    this.#close(coupon, SelectionStatus.Won, afterPayoutTax(amount));
    coupon.takenEarly = true;
    const { owner, payout, id } = coupon;
    owner.ledger.book({ at, kind: 'early-payout', amount: payout.net, reference: String(id) });
  }

  refreshEarlyOffer(coupon: Coupon, announce = true): void {
    // Tickets have no cash-out. Bets with bonus money have none either, because a cash-out would turn the bonus into
    // real money.
    if (coupon.soldBy || coupon.bonus) return;
    const before = coupon.early;
    const value = this.#isPlayable(coupon) ? this.#earlyValue(coupon.entries) : 0;
    const early = value > 0 ? { value, active: true } : before && { value: before.value, active: false };
    // After a lost selection, the offer never comes back.
    if (early && !coupon.legs.some(({ status }) => status === SelectionStatus.Lost)) coupon.early = early;
    else delete coupon.early;
    if (!announce || !early || (before?.value === early.value && before.active === early.active)) return;
    this.#tellOffer(coupon, early);
  }

  #close(coupon: Coupon, status: SelectionStatus, payout: Winnings): void {
    this.#open.delete(coupon);
    if (coupon.early?.active) this.#tellOffer(coupon, { ...coupon.early, active: false });
    delete coupon.early;
    Object.assign(coupon, { status, payout });
  }

  #tellOffer({ id, owner }: Coupon, { value, active }: NonNullable<Coupon['early']>): void {
    const data = { betslipId: id, value: fromGrosz(value), active } satisfies EarlyCashoutValue;
    for (const session of this.#sessions.of(owner)) this.#context.publish(`user_${session.live}`, { data });
  }

  /** False if any selection of the coupon is lost, suspended or no longer on offer. */
  #isPlayable(coupon: Coupon): boolean {
    return coupon.legs.every((leg) => {
      if (leg.status === SelectionStatus.Lost) return false;
      if (leg.status !== SelectionStatus.Open) return true;
      const found = this.#context.offer.selection(leg.selectionId);
      return (
        found !== undefined &&
        found.match.isVisible &&
        !found.match.isSuspended &&
        !found.market.isSuspended &&
        !found.selection.isSuspended
      );
    });
  }

  #earlyValue(entries: readonly Entry[]): number {
    let value = 0;
    for (const { legs, stake } of entries) {
      let growth = 1;
      for (const leg of legs) {
        if (leg.status === SelectionStatus.Return) continue;
        const now =
          leg.status === SelectionStatus.Won
            ? 1
            : this.#context.offer.selection(leg.selectionId)!.selection.rate.decimal;
        growth *= leg.rate.decimal / now;
      }
      value += taxedStake(stake) * growth * EARLY_SHARE;
    }
    return Math.round(value);
  }

  #settleMarket(match: Match, market: Market): void {
    const results = new Map(market.selections.map(({ id, status }) => [id, status?.label]));
    for (const coupon of this.#followed) {
      let touched = false;
      for (const leg of coupon.legs) {
        const result = leg.matchId === match.id ? results.get(leg.selectionId) : undefined;
        if (!result || leg.status !== SelectionStatus.Open) continue;
        leg.status = result;
        touched = true;
      }
      if (coupon.legs.every((leg) => leg.status !== SelectionStatus.Open)) this.#followed.delete(coupon);
      if (!touched) continue;
      this.conclude(coupon);
      if (this.#open.has(coupon)) this.refreshEarlyOffer(coupon);
    }
  }
}

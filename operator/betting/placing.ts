import type { PlacingRefusal } from '../../src/records/betslip-answers.model.ts';
import type { Context, FoundSelection } from '../context.ts';
import { AccountKind, OddsPolicy, type Account } from '../accounts/account.ts';
import { isRecord } from '../accounts/requests.ts';
import { isAtTill, type Session } from '../accounts/sessions.ts';
import { HttpError } from '../errors.ts';
import { addTurnover, winBonusOf } from '../wallet/bonuses.ts';
import { LimitType, type Limit } from '../wallet/limits.ts';
import { fromGrosz, moneyText, toGrosz, type Grosz } from '../wallet/money.ts';
import { legOf, type Coupon, type CouponType, type Entry, type Leg } from './coupon.ts';
import type { Coupons } from './coupons.ts';
import { rules } from './rules.ts';
import { conflicts, isSuspended, offered, stakeLimit } from './validation.ts';

/**
 * Error codes for refused bets. The app handles the first two codes itself. For all others it shows the server's
 * message.
 */
const Code = {
  RatesChanged: 5001,
  Suspended: 5006,
  Malformed: 5000,
  Closed: 5002,
  Conflict: 5003,
  Stake: 5004,
  Cover: 5005,
  Terms: 5007,
  Limit: 5008,
  Bonus: 5009,
  Other: 5099,
} as const;

interface Item {
  id: number;
  decimal: number;
  isBanker: boolean;
}

interface Slip {
  type: CouponType;
  withBonus: boolean;
  rateType: Coupon['rateType'];
  entries: { items: Item[]; stake: Grosz }[];
}

const RATES_CHANGED = 'Kursy uległy zmianie.';
const SUSPENDED = 'Zakład jest zawieszony.';
const MOST_ENTRIES = 10_000;
const MOST_ITEMS = 60;

/** The app writes "Kupon" before the title. */
const rejection = (code: number, detail: string, selections?: PlacingRefusal['selections']) =>
  new HttpError(400, {
    code,
    title: 'odrzucony',
    detail,
    ...(selections ? { selections } : {}),
  } satisfies PlacingRefusal);

const malformed = () => rejection(Code.Malformed, 'Nie udało się odczytać kuponu.');

function readSlip(body: unknown): Slip {
  if (!isRecord(body) || !Array.isArray(body['bets'])) throw malformed();
  const type = (['single', 'combi', 'system'] as const).find((one) => one === body['type']);
  const withBonus = body['bet_mode'] === 'bonus';
  const count = body['bets'].length;
  if (!type || count === 0 || count > MOST_ENTRIES || (type === 'combi' && count > 1)) throw malformed();
  if (!withBonus && body['bet_mode'] !== 'real') throw malformed();
  if (body['currency'] !== rules.currency) {
    throw rejection(Code.Malformed, `Zakłady przyjmujemy w ${rules.currency}.`);
  }

  const entries = body['bets'].map((bet: unknown) => {
    const items = isRecord(bet) ? bet['bet_items'] : undefined;
    const stake = isRecord(bet) ? bet['total_stake'] : undefined;
    if (!Array.isArray(items) || items.length === 0 || items.length > MOST_ITEMS) throw malformed();
    if (type === 'single' && items.length > 1) throw malformed();
    if (typeof stake !== 'number' || !(stake > 0) || stake > 100_000_000) throw malformed();
    if (fromGrosz(toGrosz(stake)) !== stake) {
      throw rejection(Code.Stake, 'Stawka może mieć najwyżej dwa miejsca po przecinku.');
    }
    const read = items.map(readItem);
    if (new Set(read.map((item) => item.id)).size < read.length) throw malformed();
    return { items: read, stake: toGrosz(stake) };
  });
  return { type, withBonus, rateType: body['rate_type'] === 'fraction' ? 'fractional' : 'decimal', entries };
}

function readItem(item: unknown): Item {
  const rate = isRecord(item) ? item['rate'] : undefined;
  if (!isRecord(item) || !isRecord(rate)) throw malformed();
  const id = item['id'];
  const decimal = Number(rate['decimal']);
  if (!Number.isSafeInteger(id) || !Number.isFinite(decimal)) throw malformed();
  return { id: id as number, decimal, isBanker: item['is_banker'] === true };
}

/**
 * Accepts bets. The checks and the booking run in one synchronous step, so no other request can change the balance in
 * between.
 */
export class BetPlacer {
  readonly #context: Context;
  readonly #coupons: Coupons;
  /** Betslips that `#refuseForTests` has refused. Their next attempt is accepted. */
  readonly #refusedOnce = new Set<string>();

  constructor(context: Context, coupons: Coupons) {
    this.#context = context;
    this.#coupons = coupons;
  }

  place(session: Session & { account: Account }, body: unknown): Coupon {
    const { account } = session;
    const slip = readSlip(body);
    const total = slip.entries.reduce((sum, entry) => sum + entry.stake, 0);
    if (account.due.terms && account.kind === AccountKind.Player) {
      throw rejection(Code.Terms, 'Zaakceptuj nowy regulamin, aby obstawiać zakłady.');
    }

    if (account.kind === AccountKind.Cashier && !isAtTill(session)) {
      throw rejection(Code.Other, 'Zakłady sprzedaje tylko zatwierdzone urządzenie kasy.');
    }

    const found = this.#lookUp(slip);
    this.#refuseForTests(account, slip, total, found);
    this.#checkOdds(account, slip, found);
    this.#checkStakes(slip, found);
    const bonus = slip.withBonus ? this.#bonusFor(account, slip, total) : undefined;
    if (!bonus) this.#checkCover(account, total);
    this.#checkLimits(account, total, !!bonus);

    const legs = new Map<number, Leg>();
    const entries: Entry[] = slip.entries.map(({ items, stake }) => ({
      stake,
      legs: items.map(({ id, isBanker }) => {
        const leg = legs.get(id) ?? legOf(found.get(id)!, isBanker);
        legs.set(id, leg);
        return leg;
      }),
    }));
    const coupon = this.#coupons.add({
      type: slip.type,
      rateType: slip.rateType,
      owner: account,
      entries,
      bonus,
      soldBy: soldBy(account),
    });
    if (bonus) {
      delete account.winBonus;
    } else {
      account.ledger.book({ at: coupon.created, kind: 'stake', amount: -total, reference: String(coupon.id) });
      addTurnover(account, total, coupon.created);
      session.staked += total;
    }
    return coupon;
  }

  #lookUp(slip: Slip): Map<number, FoundSelection> {
    const found = new Map<number, FoundSelection>();
    for (const { items } of slip.entries) {
      for (const { id } of items) {
        const one = found.get(id) ?? offered(this.#context.offer, id);
        if (!one) throw rejection(Code.Closed, 'Jedno ze zdarzeń nie jest już dostępne.');
        found.set(id, one);
      }
    }
    return found;
  }

  #checkOdds(account: Account, slip: Slip, found: ReadonlyMap<number, FoundSelection>): void {
    if ([...found.values()].some(isSuspended)) {
      throw rejection(Code.Suspended, SUSPENDED, stateOf(found));
    }
    const changed = slip.entries.some(({ items }) =>
      items.some(({ id, decimal }) => {
        const now = found.get(id)!.selection.rate.decimal;
        if (account.oddsPolicy === OddsPolicy.AcceptAny) return false;
        return account.oddsPolicy === OddsPolicy.AcceptHigher ? now < decimal : now !== decimal;
      }),
    );
    if (changed) throw rejection(Code.RatesChanged, RATES_CHANGED, stateOf(found));
  }

  #checkStakes(slip: Slip, found: ReadonlyMap<number, FoundSelection>): void {
    const minimum = toGrosz(rules.minimumStake);
    for (const { items, stake } of slip.entries) {
      const selections = items.map(({ id }) => found.get(id)!);
      if (conflicts(selections).length > 0) {
        throw rejection(Code.Conflict, 'Nie można połączyć zakładów z jednego meczu.');
      }
      if (stake < minimum) throw rejection(Code.Stake, `Minimalna stawka to ${moneyText(minimum)}.`);
      const limit = stakeLimit(selections);
      if (limit > 0 && stake > toGrosz(limit)) {
        throw rejection(Code.Stake, `Maksymalna stawka to ${moneyText(toGrosz(limit))}.`);
      }
    }
  }

  #bonusFor(account: Account, slip: Slip, total: Grosz): Coupon['bonus'] {
    const bonus = winBonusOf(account, this.#context.clock.now());
    if (slip.type !== 'combi' || !bonus) {
      throw rejection(Code.Bonus, 'Tego kuponu nie można postawić za bonus.');
    }
    if (total !== bonus.money) {
      throw rejection(Code.Bonus, `Stawka musi wynosić ${moneyText(bonus.money)}.`);
    }
    return { code: bonus.code, multiplier: bonus.multiplier, expires: bonus.expires };
  }

  #checkCover(account: Account, total: Grosz): void {
    if (total > account.ledger.balance) {
      throw rejection(Code.Cover, 'Na koncie nie ma wystarczających środków.');
    }
  }

  /** Checks the player's limits. A stake of bonus money counts in none of them, but still needs game time. */
  #checkLimits(account: Account, total: Grosz, withBonus: boolean): void {
    if (account.kind !== AccountKind.Player) return;
    const types = withBonus ? [LimitType.GameTime] : [LimitType.Wager, LimitType.Lost, LimitType.GameTime];
    const limit = account.limits.brokenBy(types, total, account.ledger, this.#context.clock.now());
    if (limit) throw rejection(Code.Limit, limitTexts[limit.type]);
  }

  /**
   * Refuses bets with a total stake of 111.99, 111.01 or 111.06 PLN, so that tests and demos can see each refusal. With
   * the last two amounts, a second attempt succeeds.
   */
  #refuseForTests(account: Account, slip: Slip, total: Grosz, found: ReadonlyMap<number, FoundSelection>): void {
    if (total === 111_99) throw rejection(Code.Other, 'Bukmacher nie przyjął tego zakładu.');
    const code = total === 111_01 ? Code.RatesChanged : total === 111_06 ? Code.Suspended : undefined;
    if (!code) return;
    const betslip = [account.id, code, slip.type, ...found.keys()].join();
    if (this.#refusedOnce.delete(betslip)) return;
    this.#refusedOnce.add(betslip);
    throw rejection(code, code === Code.RatesChanged ? RATES_CHANGED : SUSPENDED, stateOf(found));
  }
}

const limitTexts: Record<Limit['type'], string> = {
  wager: 'Ten zakład przekracza Twój limit stawek.',
  lost: 'Ten zakład przekracza Twój limit strat.',
  game_session_time: 'Twój limit czasu gry został wykorzystany.',
  deposit: 'Limit wpłat został wykorzystany.',
};

function soldBy({ kind }: Account): Coupon['soldBy'] {
  if (kind === AccountKind.Terminal) return 'terminal';
  return kind === AccountKind.Cashier ? 'cashier' : undefined;
}

const stateOf = (found: ReadonlyMap<number, FoundSelection>) =>
  [...found.values()].map((one) => ({
    id: one.selection.id,
    isSuspended: isSuspended(one),
    rate: one.selection.rate,
  }));

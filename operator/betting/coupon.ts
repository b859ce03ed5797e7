import type { BetStatus, MyBet, Sums } from '../../src/records/my-bet.model.ts';
import { SelectionStatus } from '../../src/records/selection-status.ts';
import type { Rate } from '../../src/records/market.model.ts';
import type { Account } from '../accounts/account.ts';
import type { FoundSelection } from '../context.ts';
import { fromGrosz, type Grosz } from '../wallet/money.ts';
import { afterPayoutTax, entryWinnings, fractionalOdds, rules, taxedStake, totalOdds, type Winnings } from './rules.ts';

export type CouponType = 'single' | 'combi' | 'system';

/** One selection of a coupon. In a system, all combinations with this selection share the same object. */
export interface Leg {
  selectionId: number;
  name: string;
  marketName: string;
  match: { name: string; date: string; sportsGroups: { name: string; label: string }[] };
  matchId: number;
  rate: Rate;
  isLive: boolean;
  isBanker: boolean;
  status: SelectionStatus;
}

export interface Entry {
  legs: Leg[];
  stake: Grosz;
}

export interface Coupon {
  readonly id: number;
  readonly uuid: string;
  readonly created: number;
  readonly type: CouponType;
  readonly rateType: 'decimal' | 'fractional';
  /** The account that paid the stake. For a ticket, this is the terminal's or the cashier's account. */
  readonly owner: Account;
  readonly soldBy?: 'terminal' | 'cashier';
  readonly entries: Entry[];
  /** All selections of the coupon, without duplicates. */
  readonly legs: Leg[];
  /** The bonus that paid the stake. Undefined if the stake was real money. */
  readonly bonus?: { code: string; multiplier: number; expires: number };
  status: SelectionStatus;
  payout: Winnings;
  /** The current cash-out offer. The owner can accept it only while it is `active`. */
  early?: { value: Grosz; active: boolean };
  takenEarly: boolean;
  /** Whether a won ticket still has to be paid out to whoever presents it. */
  awaitsPayout: boolean;
  paidOut?: { date: string; location: string };
  voucherAt?: number;
  printed: boolean;
}

export const nothingWon: Winnings = { gross: 0, net: 0, tax: 0 };

export function legOf({ match, market, selection }: FoundSelection, isBanker: boolean): Leg {
  const { home, away } = match.participants;
  return {
    selectionId: selection.id,
    name: selection.name,
    marketName: market.name,
    match: {
      name: away ? `${home} vs ${away}` : home,
      date: match.date,
      sportsGroups: match.sportsGroups.map(({ name, label }) => ({ name, label })),
    },
    matchId: match.id,
    rate: { ...selection.rate },
    isLive: match.isLive,
    isBanker,
    status: SelectionStatus.Open,
  };
}

function entryStatus({ legs }: Entry): SelectionStatus {
  const has = (status: SelectionStatus) => legs.some((leg) => leg.status === status);
  if (has(SelectionStatus.Lost)) return SelectionStatus.Lost;
  if (has(SelectionStatus.Open)) return SelectionStatus.Open;
  return has(SelectionStatus.Won) ? SelectionStatus.Won : SelectionStatus.Return;
}

/** The odds of a single or of one combination. A selection whose stake is refunded has odds of 1. */
const entryOdds = ({ legs }: Pick<Entry, 'legs'>): number =>
  totalOdds(legs.map((leg) => (leg.status === SelectionStatus.Return ? 1 : leg.rate.decimal)));

export const couponStake = ({ entries }: Pick<Coupon, 'entries'>): Grosz =>
  entries.reduce((sum, entry) => sum + entry.stake, 0);

/** The coupon's result. Undefined while any of its singles or combinations is still open. */
export function settle(coupon: Coupon): { status: SelectionStatus; payout: Winnings; refund: Grosz } | undefined {
  const results = coupon.entries.map(entryStatus);
  if (results.includes(SelectionStatus.Open)) return undefined;
  let won = 0;
  let refund = 0;
  coupon.entries.forEach((entry, index) => {
    if (results[index] === SelectionStatus.Won) {
      won += entryWinnings(entry.stake, entryOdds(entry), coupon.bonus?.multiplier);
    }
    if (results[index] === SelectionStatus.Return) refund += entry.stake;
  });
  const winnings = afterPayoutTax(won);
  const status = [SelectionStatus.Won, SelectionStatus.Return].find((one) => results.includes(one));
  return {
    status: status ?? SelectionStatus.Lost,
    // Refunded stakes aren't winnings, so there is no payout tax on them.
    payout: { gross: winnings.gross + refund, net: winnings.net + refund, tax: winnings.tax },
    refund,
  };
}

const statusNames: Record<SelectionStatus, string> = {
  open: 'otwarty',
  won: 'wygrany',
  lost: 'przegrany',
  return: 'zwrot',
};
const label = (status: SelectionStatus): BetStatus => ({ name: statusNames[status], label: status });

function couponStatus(coupon: Coupon): BetStatus {
  if (coupon.takenEarly) return { name: 'wypłacony wcześniej', label: SelectionStatus.Won };
  const isPaid = coupon.soldBy && coupon.payout.net > 0 && !coupon.awaitsPayout;
  return isPaid ? { name: 'wypłacony', label: coupon.status } : label(coupon.status);
}

const rateOf = (odds: number): Rate => ({ decimal: odds / 100, fractional: fractionalOdds(odds) });

export function couponRecord(coupon: Coupon): MyBet {
  const stake = couponStake(coupon);
  // No stake tax is due on a refunded coupon. The app shows `net` as its stake.
  const netStake = coupon.status === SelectionStatus.Return ? stake : taxedStake(stake);
  const exact = coupon.entries.map((entry) => entryWinnings(entry.stake, entryOdds(entry), coupon.bonus?.multiplier));
  const bonusInfo = {
    ...(coupon.takenEarly ? { earlyCashout: true } : {}),
    ...(coupon.bonus ? { bonusWinMultiplier: coupon.bonus.multiplier, bonusCode: coupon.bonus.code } : {}),
  };
  const sums = ({ gross, net, tax }: Winnings): Sums => ({
    gross: fromGrosz(gross),
    net: fromGrosz(net),
    tax: fromGrosz(tax),
  });
  const results = coupon.entries.map(entryStatus);
  const toBeWon = exact.map((amount, index) =>
    results[index] === SelectionStatus.Lost || results[index] === SelectionStatus.Return ? 0 : amount,
  );
  const refunds = coupon.entries.map(({ stake: one }, index) => (results[index] === SelectionStatus.Return ? one : 0));
  const sum = (amounts: readonly number[]) => amounts.reduce((total, one) => total + one, 0);
  const possible = toBeWon.map((amount, index) => afterPayoutTax(amount).net + refunds[index]!);
  const most = afterPayoutTax(sum(toBeWon)).net + sum(refunds);
  // The app's preview also chooses the smallest amount before the payout tax. After that tax, another one may be smaller.
  const untaxed = toBeWon.map((amount, index) => amount + refunds[index]!);
  const least = possible[untaxed.indexOf(Math.min(...untaxed.filter(Boolean)))] ?? 0;
  return {
    id: coupon.id,
    uuid: coupon.uuid,
    created: new Date(coupon.created).toISOString(),
    type: coupon.type,
    status: couponStatus(coupon),
    currency: rules.currency,
    couponFormat: 'sportsbook',
    rateType: coupon.rateType,
    totalRate: rateOf(entryOdds(coupon)),
    totalStake: sums({ gross: stake, net: netStake, tax: stake - netStake }),
    payout: sums(coupon.payout),
    possibleWinnings: { min: fromGrosz(least), max: fromGrosz(most) },
    bets: coupon.entries.map((entry, index) => {
      const status = results[index]!;
      const won = status === SelectionStatus.Won ? afterPayoutTax(exact[index]!) : nothingWon;
      const winnings = fromGrosz(possible[index]!);
      return {
        betItems: entry.legs.map((leg) => ({
          selection: { id: leg.selectionId, name: leg.name, market: { name: leg.marketName } },
          rate: leg.rate,
          status: label(leg.status),
          isLive: leg.isLive,
          isBanker: leg.isBanker,
          match: leg.match,
        })),
        stake: {
          gross: fromGrosz(entry.stake),
          tax: fromGrosz(status === SelectionStatus.Return ? 0 : entry.stake - taxedStake(entry.stake)),
        },
        totalRate: rateOf(entryOdds(entry)),
        possibleWinnings: { min: winnings, max: winnings },
        payout: {
          gross: fromGrosz(status === SelectionStatus.Return ? entry.stake : won.gross),
          tax: fromGrosz(won.tax),
        },
        status: label(status),
        ...(coupon.bonus ? { bonusInfo } : {}),
      };
    }),
    isCashoutAvailable: coupon.awaitsPayout,
    ...(coupon.early ? { earlyAmount: fromGrosz(coupon.early.value), active: coupon.early.active } : {}),
    ...(Object.keys(bonusInfo).length > 0 ? { bonusInfo } : {}),
    ...(coupon.soldBy === 'cashier' || coupon.paidOut
      ? { merchantData: coupon.paidOut ? { payoutInfo: coupon.paidOut } : {} }
      : {}),
  };
}

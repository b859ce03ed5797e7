import { SelectionStatus } from '../../src/records/selection-status.ts';
import type { Account } from '../accounts/account.ts';
import type { FoundSelection, OfferView } from '../context.ts';
import type { Match } from '../offer/match.ts';
import { couponStake, legOf, type Coupon, type CouponType, type Leg } from './coupon.ts';
import type { Coupons } from './coupons.ts';
import { combinations, fractionalOdds } from './rules.ts';
import { isSuspended, offered } from './validation.ts';

const HOUR = 60 * 60 * 1000;
const DAY = 24 * HOUR;

const football = { name: 'Piłka nożna', label: 'football' };
const volleyball = { name: 'Siatkówka', label: 'volleyball' };
const tennis = { name: 'Tenis', label: 'tennis' };
const poland = { name: 'Polska', label: 'poland' };
const spain = { name: 'Hiszpania', label: 'spain' };
const world = { name: 'Świat', label: 'world' };

/** Past matches for the coupons in the betting history. */
const past = [
  { name: 'Żubry Karniew vs Fala Brzegówka', groups: [football, poland, { name: 'I liga', label: 'i-liga' }] },
  { name: 'CD Marisela vs Costa Venturo', groups: [football, spain, { name: 'II liga', label: 'ii-liga' }] },
  { name: 'Orły Dębno vs Sokół Mirów', groups: [football, poland, { name: 'II liga', label: 'ii-liga' }] },
  {
    name: 'Iskra Wolanka vs Delfin Zatoka',
    groups: [volleyball, poland, { name: 'Liga kobiet', label: 'liga-kobiet' }],
  },
  { name: 'M. Kowarski vs J. Delvaro', groups: [tennis, world, { name: 'Turniej halowy', label: 'turniej-halowy' }] },
];

const { Won, Lost, Return } = SelectionStatus;

interface PastCoupon {
  type: CouponType;
  hoursAgo: number;
  stake: number;
  /** One pair per selection: its odds and its result. */
  legs: [number, SelectionStatus][];
  /** The cash-out amount in grosz. Undefined if the player waited for the results. */
  cashedOutFor?: number;
}

const history: PastCoupon[] = [
  { type: 'single', hoursAgo: 700, stake: 20_00, legs: [[1.85, Won]] },
  {
    type: 'combi',
    hoursAgo: 620,
    stake: 10_00,
    legs: [
      [1.5, Won],
      [2.1, Lost],
      [1.3, Won],
    ],
  },
  { type: 'single', hoursAgo: 540, stake: 15_00, legs: [[2.4, Return]] },
  {
    type: 'system',
    hoursAgo: 480,
    stake: 5_00,
    legs: [
      [1.8, Won],
      [1.95, Won],
      [2.2, Lost],
    ],
  },
  {
    type: 'combi',
    hoursAgo: 400,
    stake: 25_00,
    legs: [
      [1.45, Won],
      [1.7, Won],
    ],
  },
  { type: 'single', hoursAgo: 330, stake: 50_00, legs: [[3.1, Lost]] },
  {
    type: 'single',
    hoursAgo: 260,
    stake: 12_50,
    legs: [
      [1.62, Won],
      [2.05, Lost],
    ],
  },
  {
    type: 'combi',
    hoursAgo: 190,
    stake: 8_00,
    legs: [
      [2.3, Won],
      [1.9, Return],
      [1.4, Won],
    ],
  },
  { type: 'single', hoursAgo: 120, stake: 30_00, legs: [[1.33, Won]] },
  {
    type: 'combi',
    hoursAgo: 70,
    stake: 10_00,
    legs: [
      [1.9, Return],
      [2.5, Return],
    ],
  },
  {
    type: 'combi',
    hoursAgo: 45,
    stake: 20_00,
    legs: [
      [1.75, Won],
      [2.2, Lost],
    ],
    cashedOutFor: 27_35,
  },
  { type: 'single', hoursAgo: 26, stake: 10_00, legs: [[5.5, Lost]] },
];

/** Codes of two won tickets that haven't been paid out. One was sold by a terminal, the other by a cashier. */
export const BEARER_CODES = { terminal: 'TERMINALWYGRANA2027001', cashier: 'KASAWYGRANA20270000001' } as const;

/** Adds a betting history, open coupons on the current offer, and two won tickets that haven't been paid out. */
export function addDemoCoupons(
  coupons: Coupons,
  offer: OfferView,
  now: number,
  player: Account,
  cashier: Account,
): void {
  const balance = player.ledger.balance;
  for (const one of history) addPastCoupon(coupons, one, now, player);
  addOpenCoupons(coupons, offer, now, player);
  // The demo coupons have changed the player's balance. A deposit or withdrawal, dated before the first coupon,
  // restores the balance that the README promises.
  const spent = balance - player.ledger.balance;
  player.ledger.book({ at: now - 31 * DAY, kind: spent < 0 ? 'withdrawal' : 'deposit', amount: spent });

  for (const soldBy of ['terminal', 'cashier'] as const)
    addWonTicket(coupons, now, { owner: cashier, soldBy, uuid: BEARER_CODES[soldBy] });
}

/** Adds a won ticket. Whoever presents it gets 22 PLN. */
export function addWonTicket(
  coupons: Coupons,
  now: number,
  sold: Pick<Coupon, 'owner' | 'soldBy'> & Partial<Pick<Coupon, 'uuid'>>,
): Coupon {
  const entries = entriesOf({ type: 'single', hoursAgo: 20, stake: 10_00, legs: [[2.5, Won]] }, now);
  const coupon = coupons.add({ ...entries, rateType: 'decimal', ...sold });
  coupons.conclude(coupon);
  return coupon;
}

/** Adds `count` settled coupons that are older than all demo coupons. The account's balance stays the same. */
export function addHistory(coupons: Coupons, count: number, now: number, owner: Account): void {
  const { ledger } = owner;
  const balance = ledger.balance;
  for (let index = 0; index < count; index++) {
    const one = history[index % history.length]!;
    const hoursAgo = 800 + 5 * (count - index);
    ledger.book({ at: now - hoursAgo * HOUR, kind: 'deposit', amount: 100_00 });
    addPastCoupon(coupons, { ...one, hoursAgo }, now, owner);
  }
  ledger.book({ at: now, kind: 'withdrawal', amount: balance - ledger.balance });
}

function addPastCoupon(coupons: Coupons, one: PastCoupon, now: number, owner: Account): void {
  const coupon = coupons.add({ ...entriesOf(one, now), owner, rateType: 'decimal' });
  bookStake(coupon);
  if (one.cashedOutFor) coupons.cashOut(coupon, one.cashedOutFor, coupon.created + HOUR);
  else coupons.conclude(coupon, coupon.created + 3 * HOUR);
}

function bookStake(coupon: Coupon): void {
  const reference = String(coupon.id);
  coupon.owner.ledger.book({ at: coupon.created, kind: 'stake', amount: -couponStake(coupon), reference });
}

function entriesOf({ type, hoursAgo, stake, legs }: PastCoupon, now: number) {
  const created = now - hoursAgo * HOUR;
  const read = legs.map(([decimal, status], index): Leg => {
    const match = past[(index + hoursAgo) % past.length]!;
    return {
      // Unique within the coupon, and lower than every selection id in the current offer.
      selectionId: 9_000_000_000 + 10 * hoursAgo + index,
      matchId: 0,
      name: decimal < 2 ? '1' : '2',
      marketName: 'Zwycięzca meczu',
      match: { name: match.name, date: new Date(created + HOUR).toISOString(), sportsGroups: match.groups },
      rate: { decimal, fractional: fractionalOdds(Math.round(100 * decimal)) },
      isLive: false,
      isBanker: false,
      status,
    };
  });
  return { type, created, entries: entriesFor(type, read, stake) };
}

/**
 * The singles or combinations of a coupon. A system has all combinations of each size in `sizes`. Bankers are part of
 * every combination and count towards its size.
 */
const entriesFor = (type: CouponType, legs: Leg[], stake: number, sizes = [2]) => {
  if (type === 'combi') return [{ legs, stake }];
  if (type === 'single') return legs.map((leg) => ({ legs: [leg], stake }));
  const bankers = legs.filter((leg) => leg.isBanker);
  const others = legs.filter((leg) => !leg.isBanker);
  return sizes.flatMap((size) =>
    combinations(others, size - bankers.length).map((chosen) => ({ legs: [...bankers, ...chosen], stake })),
  );
};

/**
 * Adds open coupons. Some are on matches that start in more than a day, so they stay open. Others are on live matches
 * and end within minutes.
 */
function addOpenCoupons(coupons: Coupons, offer: OfferView, now: number, owner: Account): void {
  const coming = favourites(offer, 7, (match) => !match.isLive && Date.parse(match.date) > now + DAY);
  const live = favourites(offer, 4, (match) => match.isLive);
  if (coming.length < 7 || live.length < 4) return;
  const legs = (found: FoundSelection[]) => found.map((one) => legOf(one, false));
  const [banker, ...others] = legs(coming.slice(3));
  const open: [CouponType, Leg[], number, number, number[]?][] = [
    ['system', [{ ...banker!, isBanker: true }, ...others], 4_00, 9, [2, 3]],
    ['single', legs(coming.slice(2, 3)), 25_00, 5],
    ['combi', legs(coming.slice(0, 3)), 20_00, 2],
    ['single', legs(live.slice(0, 2)), 5_00, 0.4],
    ['combi', legs(live.slice(2, 4)), 10_00, 0.3],
    ['single', legs(live.slice(3, 4)), 15_00, 0.2],
  ];
  for (const [type, chosen, stake, hoursAgo, sizes] of open) {
    const created = now - hoursAgo * HOUR;
    const entries = entriesFor(type, chosen, stake, sizes);
    bookStake(coupons.add({ type, created, entries, owner, rateType: 'decimal' }));
  }
}

/** The selection with the lowest odds from each of the first `count` matches that `isWanted` accepts. */
function favourites(offer: OfferView, count: number, isWanted: (match: Match) => boolean): FoundSelection[] {
  const found: FoundSelection[] = [];
  for (const match of offer.matches()) {
    if (found.length === count) break;
    if (!isWanted(match)) continue;
    const [favourite] = (match.primaryMarkets[0]?.selections ?? [])
      .map((selection) => offered(offer, selection.id))
      .filter((one) => one !== undefined && !isSuspended(one))
      .sort((a, b) => a!.selection.rate.decimal - b!.selection.rate.decimal);
    if (favourite) found.push(favourite);
  }
  return found;
}

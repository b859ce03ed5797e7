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

/** Matches of the last weeks, long out of the offer. */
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
  /** Odds and result, one pair per selection. */
  legs: [number, SelectionStatus][];
  /** The amount that the player took early; missing when he waited for the results. */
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

/** Codes of two won tickets that nobody has cashed yet, by who sold them. */
export const BEARER_CODES = { terminal: 'TERMINALWYGRANA2027001', cashier: 'KASAWYGRANA20270000001' } as const;

/** Adds a betting history, open coupons on the running offer, and two won tickets that nobody has cashed yet. */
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
  // The money that these coupons cost was paid in before the first of them, so the balance stays as the demo promises.
  const spent = balance - player.ledger.balance;
  player.ledger.book({ at: now - 31 * DAY, kind: spent < 0 ? 'withdrawal' : 'deposit', amount: spent });

  for (const soldBy of ['terminal', 'cashier'] as const)
    addWonTicket(coupons, now, { owner: cashier, soldBy, uuid: BEARER_CODES[soldBy] });
}

/** A won ticket that was sold without an account: 22 PLN wait for whoever brings it. */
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

/** Any number of ended coupons, older than all others; the balance stays. */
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
      // This id lies below all ids of the running offer, and differs within a coupon.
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
 * The singles or combinations of a coupon. A system has one combination for every choice of so many selections as
 * `sizes` says, and each contains all bankers.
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

/** Open coupons: some on matches that start late enough to stay open for a while, some that end while one watches. */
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

/** The likeliest selection of each of the first `count` matches that are wanted. */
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

import { SelectionStatus } from '../../src/records/selection-status.ts';
import type { Account } from '../accounts/account.ts';
import type { FoundSelection, OfferView } from '../context.ts';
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
  { type: 'single', hoursAgo: 26, stake: 10_00, legs: [[5.5, Lost]] },
];

/** Codes of two wins that wait for whoever brings the slip. */
export const BEARER_CODES = { terminal: 'TERMINALWYGRANA2027001', cashier: 'KASAWYGRANA20270000001' } as const;

/** A betting history, open coupons on the running offer, and two unpaid wins of bearers. */
export function addDemoCoupons(
  coupons: Coupons,
  offer: OfferView,
  now: number,
  player: Account,
  cashier: Account,
): void {
  const balance = player.ledger.balance;
  for (const one of history) {
    const coupon = coupons.add({ ...entriesOf(one, now), owner: player, rateType: 'decimal' });
    bookStake(coupon);
    coupons.conclude(coupon, coupon.created + 3 * HOUR);
  }
  addOpenCoupons(coupons, offer, now, player);
  // All that was played so far was paid in before; the balance stays as promised.
  const spent = balance - player.ledger.balance;
  player.ledger.book({ at: now - 31 * DAY, kind: spent < 0 ? 'withdrawal' : 'deposit', amount: spent });

  for (const soldBy of ['terminal', 'cashier'] as const) {
    const sold = entriesOf({ type: 'single', hoursAgo: 20, stake: 10_00, legs: [[2.5, Won]] }, now);
    const uuid = BEARER_CODES[soldBy];
    coupons.conclude(coupons.add({ ...sold, owner: cashier, rateType: 'decimal', soldBy, uuid }));
  }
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
      // Above all ids of the running offer, and different within a coupon.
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

const entriesFor = (type: CouponType, legs: Leg[], stake: number) => {
  if (type === 'combi') return [{ legs, stake }];
  return combinations(legs, type === 'single' ? 1 : 2).map((chosen) => ({ legs: chosen, stake }));
};

/** Favourites of matches that start late enough to stay open for a while. */
function addOpenCoupons(coupons: Coupons, offer: OfferView, now: number, owner: Account): void {
  const found: FoundSelection[] = [];
  for (const match of offer.matches()) {
    if (found.length === 6) break;
    if (match.isLive || Date.parse(match.date) < now + DAY) continue;
    const [favourite] = (match.primaryMarkets[0]?.selections ?? [])
      .map((selection) => offered(offer, selection.id))
      .filter((one) => one && !isSuspended(one))
      .sort((a, b) => a!.selection.rate.decimal - b!.selection.rate.decimal);
    if (favourite) found.push(favourite);
  }
  if (found.length < 6) return;
  const legs = found.map((one) => legOf(one, false));
  const open: [CouponType, Leg[], number, number][] = [
    ['system', legs.slice(3), 4_00, 9],
    ['single', legs.slice(2, 3), 25_00, 5],
    ['combi', legs.slice(0, 3).map((leg) => ({ ...leg })), 20_00, 2],
  ];
  for (const [type, chosen, stake, hoursAgo] of open) {
    const created = now - hoursAgo * HOUR;
    bookStake(coupons.add({ type, created, entries: entriesFor(type, chosen, stake), owner, rateType: 'decimal' }));
  }
}

import type { MyBet, MyBetItem, PlacedBet } from '../../records/my-bet.model';

const item = (id: number): MyBetItem => ({
  selection: { id, name: `${id}`, market: { name: 'Wynik meczu' } },
  rate: { decimal: 2, fractional: '1/1' },
  isLive: false,
  isBanker: false,
  match: { name: `Mecz ${id}`, date: '2027-03-15T18:00:00Z', sportsGroups: [] },
});

/** A bet on the selections with these ids, each at odds of 2. */
export const bet = (...ids: number[]): PlacedBet => ({
  betItems: ids.map(item),
  stake: { gross: 3.35, tax: 0.4 },
  totalRate: { decimal: 2 ** ids.length, fractional: '' },
  possibleWinnings: { min: ids.length, max: 10 * ids.length },
});

/** An open coupon with an early cash-out offer of 10 PLN. */
export const coupon = (id: number, changes: Partial<MyBet> = {}): MyBet => ({
  id,
  uuid: `CODE${id}`,
  created: '2027-03-15T12:00:00Z',
  type: 'single',
  status: { name: 'otwarty', label: 'open' },
  currency: 'PLN',
  couponFormat: 'sportsbook',
  rateType: 'decimal',
  totalRate: { decimal: 2, fractional: '1/1' },
  totalStake: { gross: 10, net: 8.8, tax: 1.2 },
  payout: { gross: 0, net: 0, tax: 0 },
  possibleWinnings: { min: 17.6, max: 17.6 },
  bets: [bet(id)],
  isCashoutAvailable: false,
  earlyAmount: 10,
  active: true,
  ...changes,
});

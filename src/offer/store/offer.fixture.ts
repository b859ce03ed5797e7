import type { Market, Selection } from '../../records/market.model';
import type { Match } from '../../records/match.model';

/** Minimal matches, markets and selections for tests. */
export const selection = (id: number, decimal = 2, more: Partial<Selection> = {}): Selection => ({
  id,
  name: `${id}`,
  isSuspended: false,
  rate: { decimal, fractional: '1/1' },
  ...more,
});

export const market = (id: number, selections: Selection[], more: Partial<Market> = {}): Market => ({
  id,
  name: `${id}`,
  matchId: 1,
  isLive: true,
  isSuspended: false,
  isVisible: true,
  order: 1,
  selections,
  ...more,
});

export const match = (id: number, more: Partial<Match> = {}): Match => ({
  id,
  date: '2027-03-15T14:05:00Z',
  isLive: true,
  isPre: false,
  isSuspended: false,
  isVisible: true,
  participants: { home: 'A', away: 'B' },
  sportsGroups: [
    { id: 5, name: 'Piłka nożna', label: 'football' },
    { id: 50, name: 'Polska', label: 'poland' },
    { id: 500, name: 'Liga', label: 'liga' },
  ],
  rank: 1,
  marketsCount: 10,
  primaryMarkets: [],
  ...more,
});

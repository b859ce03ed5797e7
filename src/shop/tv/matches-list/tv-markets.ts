import type { Market } from '../../../records/market.model';

/** Returns a match's first three-way market, its first two-way market, and its first over/under market. */
export const getTvMarkets = (markets: readonly Market[]): (Market | undefined)[] => [
  markets.find(({ selections }) => selections.length === 3),
  markets.find(({ selections, line }) => selections.length === 2 && !line),
  markets.find(({ selections, line }) => selections.length === 2 && (line ?? 0) > 0),
];

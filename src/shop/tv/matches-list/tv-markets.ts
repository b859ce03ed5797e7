import type { Market } from '../../../records/market.model';

/**
 * A match's first market with three outcomes, its first with two, and its first with two outcomes over and under a
 * line.
 */
export const getTvMarkets = (markets: readonly Market[]): (Market | undefined)[] => [
  markets.find(({ selections }) => selections.length === 3),
  markets.find(({ selections, line }) => selections.length === 2 && !line),
  markets.find(({ selections, line }) => selections.length === 2 && (line ?? 0) > 0),
];

import type { Market } from '../../records/market.model';

/** Sorts the markets for a match page. Markets whose `order` is 0 aren't listed. */
export const orderMarkets = (markets: readonly Market[]): Market[] =>
  markets.filter(({ order }) => order).sort((a, b) => a.order - b.order || (a.line ?? NaN) - (b.line ?? NaN) || 0);

import type { Market } from '../../records/market.model';

/** Markets as a match page lists them. Those without a place in the order aren't listed. */
export const orderMarkets = (markets: readonly Market[]): Market[] =>
  markets.filter(({ order }) => order).sort((a, b) => a.order - b.order || (a.line ?? NaN) - (b.line ?? NaN) || 0);

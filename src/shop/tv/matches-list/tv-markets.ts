import type { Market } from '../../../records/market.model';

/** The first market of each form: three ways, two ways, and two ways over a line. */
export const getTvMarkets = (markets: readonly Market[]): (Market | undefined)[] => [
  markets.find(({ selections }) => selections.length === 3),
  markets.find(({ selections, line }) => selections.length === 2 && !line),
  markets.find(({ selections, line }) => selections.length === 2 && (line ?? 0) > 0),
];

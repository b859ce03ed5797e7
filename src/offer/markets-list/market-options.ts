import type { Market } from '../../records/market.model';
import type { Match } from '../../records/match.model';

/** One market column that a list of matches can show. */
export interface MarketOption {
  /** `marketTypeId` of the last market in the list that has this column. */
  id?: number;
  primaryColumn: number;
  name: string;
}

/** The market columns that these matches have, in order of first appearance, each with the last market found for it. */
export function marketColumns(matches: readonly Match[]): Map<number, Market> {
  const columns = new Map<number, Market>();
  for (const match of matches)
    for (const market of match.markets ?? match.primaryMarkets ?? [])
      if (market.primaryColumn !== undefined) columns.set(market.primaryColumn, market);
  return columns;
}

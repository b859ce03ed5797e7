import type { Market } from '../../records/market.model';
import type { Match } from '../../records/match.model';

/** A market column that a list of matches can show. It contains the odds of one market, such as the match winner. */
export interface MarketOption {
  /** `marketTypeId` of the column's market, taken from the last match in the list that has this market. */
  id?: number;
  primaryColumn: number;
  name: string;
}

export function marketColumns(matches: readonly Match[]): Map<number, Market> {
  const columns = new Map<number, Market>();
  for (const match of matches)
    for (const market of match.markets ?? match.primaryMarkets ?? [])
      if (market.primaryColumn !== undefined) columns.set(market.primaryColumn, market);
  return columns;
}

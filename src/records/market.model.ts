import { BaseModel } from './base.model';
import type { SelectionStatus } from './selection-status';

export interface Rate {
  decimal: number;
  fractional: string;
  /** Whether the latest live update raised the odds. */
  isIncreased?: boolean;
  isDecreased?: boolean;
}

export interface Selection {
  /** Id of the selection. No other selection in the whole offer has the same id. */
  id: number;
  name: string;
  isSuspended: boolean;
  rate: Rate;
  /** The highest stake for this selection. If it is missing or 0, the stake isn't limited. */
  limit?: number | null;
  /** Missing until the market is settled. */
  status?: { label: SelectionStatus; name?: string };
}

export interface MarketGroupRef {
  id: number;
  name: string;
  expanded?: boolean;
}

export interface Market {
  id: number;
  name: string;
  matchId: number;
  isLive: boolean;
  isSuspended: boolean;
  isVisible: boolean;
  order: number;
  marketGroup?: MarketGroupRef;
  /** Id of this market's `PrimaryMarketType`, which contains the column titles. */
  primaryColumn?: number;
  marketTypeId?: number;
  line?: number;
  selections: Selection[];
}

/** A settled market in the sportsbook's list of the latest results. */
export interface ResolvedMarket {
  name: string;
  matchId: number;
  selections: Pick<Selection, 'name' | 'status'>[];
}

/** The markets of a match that appear under one tab of its page. */
export interface MarketsGroup {
  group: MarketGroupRef;
  markets: Market[];
  order: number;
}

export class PrimaryMarketType extends BaseModel {
  declare id: number;
  declare name: string;
  /** Titles of the odds columns in a match list. An empty text means that the column has no title. */
  declare columns: string[];
  declare hasLine: boolean;
}

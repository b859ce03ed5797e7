import { BaseModel } from './base.model';
import type { SelectionStatus } from './selection-status';

export interface Rate {
  decimal: number;
  fractional: string;
  /** Whether the odds went up or down with their last live change. */
  isIncreased?: boolean;
  isDecreased?: boolean;
}

export interface Selection {
  /** The selection's id, unique in the whole offer. */
  id: number;
  name: string;
  isSuspended: boolean;
  rate: Rate;
  /** Most that may be staked; counts only above 0. */
  limit?: number | null;
  /** On settled markets only. */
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
  /** Id of the `PrimaryMarketType` that names the columns for this market's selections. */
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
  /** Titles over the columns of odds in a match list; the empty text for a column without one. */
  declare columns: string[];
  declare hasLine: boolean;
}

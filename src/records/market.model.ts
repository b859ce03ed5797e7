import { BaseModel } from './base.model';

export interface Rate {
  decimal: number;
  fractional: string;
  /** Marks of the last live change. */
  isIncreased?: boolean;
  isDecreased?: boolean;
}

export interface Selection {
  /** Unique in the whole offer. */
  id: number;
  name: string;
  isSuspended: boolean;
  rate: Rate;
  /** Most that may be staked; counts only above 0. */
  limit?: number | null;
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
  /** Id of the `PrimaryMarketType` that describes its columns. */
  primaryColumn?: number;
  marketTypeId?: number;
  line?: number;
  selections: Selection[];
}

/** A match's markets of one group. */
export interface MarketsGroup {
  group: MarketGroupRef;
  markets: Market[];
  order: number;
}

export class PrimaryMarketType extends BaseModel {
  declare id: number;
  declare name: string;
  /** Column titles; the empty text for a column without one. */
  declare columns: string[];
  declare hasLine: boolean;
}

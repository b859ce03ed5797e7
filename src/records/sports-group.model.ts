import { BaseModel } from './base.model';
import type { PrimaryMarketType } from './market.model';

export interface GroupRef {
  id: number;
  name: string;
  /** URL word; for a sport also the key of the period table and of its icon. */
  label: string;
}

export interface GroupCount {
  live: number;
  prematch: number;
}

export class SportsGroup extends BaseModel implements GroupRef {
  declare id: number;
  declare parentId: number;
  declare name: string;
  declare label: string;
  declare count: GroupCount;
  declare children?: SportsGroup[];
  /** How many groups lie below this one; only in the flattened list. */
  declare childrenCount?: number;
  /** Whether `count.live` has just changed: the sports list blinks by it. */
  declare liveChange?: boolean;
  declare prematchChange?: boolean;
  /** How many matches the time filter leaves. */
  declare filteredCount?: { prematch: number };
  /** On sports only. */
  declare primaryMarketTypes?: PrimaryMarketType[];
  /** "virtual" marks a virtual sport of the results centre. */
  declare type?: string;
}

import { BaseModel } from './base.model';
import type { PrimaryMarketType } from './market.model';

export interface GroupRef {
  id: number;
  name: string;
  /** The group's name in addresses; for a sport also the key of its row in the period table and of its icon. */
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
  /** How many regions or leagues lie right below this sport or region; only in the flattened list. */
  declare childrenCount?: number;
  /** Whether `count.live` has just changed: its number then blinks in the list. */
  declare liveChange?: boolean;
  declare prematchChange?: boolean;
  /** How many matches the time filter leaves. */
  declare filteredCount?: { prematch: number };
  /** Only sports have these, not regions and leagues. */
  declare primaryMarketTypes?: PrimaryMarketType[];
  /** "virtual" marks a virtual sport of the results centre. */
  declare type?: string;
}

import { BaseModel } from './base.model';
import type { PrimaryMarketType } from './market.model';

export interface GroupRef {
  id: number;
  name: string;
  /** Name of the group in addresses. A sport's label is also its key in `statsConfig` and the name of its icon. */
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
  /**
   * Number of regions in this sport, or of leagues in this region. Set only in the flattened list of all groups, in
   * place of `children`.
   */
  declare childrenCount?: number;
  /** Whether `count.live` has just changed. If so, the number blinks in the list. */
  declare liveChange?: boolean;
  declare prematchChange?: boolean;
  /** Number of matches that pass the time filter. */
  declare filteredCount?: { prematch: number };
  /** Missing in regions and leagues. */
  declare primaryMarketTypes?: PrimaryMarketType[];
  /** "virtual" if this is a virtual sport in the results centre. */
  declare type?: string;
}

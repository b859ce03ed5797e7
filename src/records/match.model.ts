import { BaseModel } from './base.model';
import type { Market } from './market.model';
import type { GroupRef } from './sports-group.model';
import type { Stats, StatsRecord } from './stats.model';

export interface Participants {
  home: string;
  /** Missing in outright events. */
  away?: string;
}

export class Match extends BaseModel {
  declare id: number;
  declare date: string;
  declare isLive: boolean;
  declare isPre: boolean;
  declare isSuspended: boolean;
  declare isVisible: boolean;
  declare participants: Participants;
  /** The match's sport, region and league, in this order. */
  declare sportsGroups: GroupRef[];
  /** The heading above the match in a list: its sport, region or league, or "Top". */
  declare group?: GroupRef;
  declare rank: number;
  declare marketsCount: number;
  declare primaryMarkets: Market[];
  /** All markets of the match. Missing if the match comes from a list. */
  declare markets?: Market[];
  declare stats?: Stats | StatsRecord;
  declare livescoreproId?: number | string;
  declare scoreframeId?: number | string;
  /** Whether the latest live update raised `marketsCount`. */
  declare countIncreased?: boolean;
  declare countDecreased?: boolean;
}

import { BaseModel } from './base.model';
import type { Market } from './market.model';
import type { GroupRef } from './sports-group.model';
import type { Stats, StatsRecord } from './stats.model';

export interface Participants {
  home: string;
  /** Missing on outright events. */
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
  /** Sport, region, league. */
  declare sportsGroups: GroupRef[];
  /** The group that the match is listed under. */
  declare group?: GroupRef;
  declare rank: number;
  declare marketsCount: number;
  declare primaryMarkets: Market[];
  /** All markets: only in the full record. */
  declare markets?: Market[];
  declare stats?: Stats | StatsRecord;
  declare livescoreproId?: number | string;
  declare scoreframeId?: number | string;
  /** Whether `marketsCount` went up or down with its last live change. */
  declare countIncreased?: boolean;
  declare countDecreased?: boolean;
}

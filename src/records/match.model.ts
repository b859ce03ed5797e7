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
  /** The sport, region or league under which a list shows the match, or "Top". */
  declare group?: GroupRef;
  declare rank: number;
  declare marketsCount: number;
  declare primaryMarkets: Market[];
  /** All markets of the match: only in its full record, not in lists. */
  declare markets?: Market[];
  declare stats?: Stats | StatsRecord;
  declare livescoreproId?: number | string;
  declare scoreframeId?: number | string;
  /** Whether `marketsCount` went up or down with its last live change. */
  declare countIncreased?: boolean;
  declare countDecreased?: boolean;
}

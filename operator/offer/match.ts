import type { Match as MatchRecord } from '../../src/records/match.model.ts';
import type { GroupRef } from '../../src/records/sports-group.model.ts';
import type { StatsRecord } from '../../src/records/stats.model.ts';

/** A match as this server sends it. Its `group` is always set, and `sportsGroups` always has all three levels. */
export interface Match extends MatchRecord {
  /** Sport, region, league. */
  sportsGroups: [GroupRef, GroupRef, GroupRef];
  group: GroupRef;
  stats?: StatsRecord;
}

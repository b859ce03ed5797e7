import { Service } from '@angular/core';
import type { Match } from '../../shared/models/match.model';
import type { GroupRef } from '../../shared/models/sports-group.model';
import { notBuilt } from '../not-built';

export interface MatchesGroup extends GroupRef {
  matches: Match[];
}
/** By day "YYYY-MM-DD"; `date` is the first match's start. */
export type MatchesByDate = Record<string, { matches: Match[]; date: string }>;
export interface MatchesByLeagueDate {
  matchesSortedByDate: MatchesByDate;
  league: string;
  region: string;
  sport: string;
  /** The region's label. */
  label: string;
}

/** Groups and orders match lists; hidden matches are left out. */
@Service()
export class SortMatchesService {
  groupMatchesByGroup(matches: Match[]): MatchesGroup[] {
    return notBuilt(matches);
  }
  groupMatchesByLeague(matches: Match[]): MatchesGroup[] {
    return notBuilt(matches);
  }
  sortMatchesByDate(matches: Match[]): MatchesByDate {
    return notBuilt(matches);
  }
  sortMatchesByLeaugesDate(matches: Match[]): MatchesByLeagueDate[] {
    return notBuilt(matches);
  }
  groupMatchesByRank(matches: Match[]): MatchesGroup[] {
    return notBuilt(matches);
  }
}

import { formatDate } from '@angular/common';
import { Service } from '@angular/core';
import { config } from '../../environments/config';
import type { Match } from '../../records/match.model';
import type { GroupRef } from '../../records/sports-group.model';

export interface MatchesGroup extends GroupRef {
  matches: Match[];
}
/** Matches by day, with keys such as "2027-01-31". `date` is the start of the day's first match. */
type MatchesByDate = Record<string, { matches: Match[]; date: string }>;
interface MatchesByLeagueDate {
  matchesSortedByDate: MatchesByDate;
  league: string;
  region: string;
  sport: string;
  /** The region's label. */
  label: string;
}

/** Groups and sorts matches. Hidden matches are left out. */
@Service()
export class SortMatchesService {
  /**
   * Groups matches by their `group`. Sports, regions and leagues are sorted by id. Artificial groups such as "Top" come
   * last.
   */
  groupMatchesByGroup(matches: Match[]): MatchesGroup[] {
    return byAscendingId(gather(matches, ({ group }) => group));
  }

  groupMatchesByLeague(matches: Match[]): MatchesGroup[] {
    const groups = gather(matches, (match) => {
      const league = leagueOf(match);
      return league?.id && league.name && league.label ? league : undefined;
    });
    return groups.map(({ id, name, label, matches }) => ({ id, name, label, matches }));
  }

  sortMatchesByDate(matches: Match[]): MatchesByDate {
    const days: MatchesByDate = {};
    for (const match of matches) {
      if (!match.isVisible || !match.date) continue;
      const day = formatDate(match.date, 'yyyy-MM-dd', config.locale);
      (days[day] ??= { matches: [], date: match.date }).matches.push(match);
    }
    return days;
  }

  sortMatchesByLeaugesDate(matches: Match[]): MatchesByLeagueDate[] {
    const leagues = gather(matches, (match) => (leagueOf(match)?.id ? leagueOf(match) : undefined));
    return byAscendingId(leagues).map(({ matches }) => {
      const [sport, region, league] = matches[0]?.sportsGroups ?? [];
      return {
        matchesSortedByDate: this.sortMatchesByDate(matches),
        league: league?.name ?? '',
        region: region?.name ?? '',
        sport: sport?.name ?? '',
        label: region?.label ?? '',
      };
    });
  }

  groupMatchesByRank(matches: Match[]): MatchesGroup[] {
    const highest = (group: MatchesGroup) => group.matches.reduce((top, { rank }) => Math.max(top, rank || 0), 0);
    return this.groupMatchesByGroup(matches)
      .map((group) => ({ group, rank: highest(group) }))
      .sort((a, b) => b.rank - a.rank)
      .map(({ group }) => group);
  }
}

const leagueOf = (match: Match): GroupRef | undefined => match.sportsGroups?.[2];

/** Groups the visible matches by the result of `groupOf`, in order of first appearance. */
function gather(matches: Match[], groupOf: (match: Match) => GroupRef | undefined): MatchesGroup[] {
  const groups = new Map<number, MatchesGroup>();
  for (const match of matches) {
    const group = match.isVisible && groupOf(match);
    if (!group) continue;
    const known = groups.get(group.id);
    if (known) known.matches.push(match);
    else groups.set(group.id, { ...group, matches: [match] });
  }
  return [...groups.values()];
}

function byAscendingId(groups: MatchesGroup[]): MatchesGroup[] {
  const isPlain = ({ id }: MatchesGroup) => Number.isInteger(id) && id >= 0;
  return [...groups.filter(isPlain).sort((a, b) => a.id - b.id), ...groups.filter((group) => !isPlain(group))];
}

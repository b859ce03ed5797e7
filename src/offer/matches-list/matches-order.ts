import type { Match } from '../../records/match.model';

/** Id of the group of highlights. Its matches are sorted by rank, not by time. */
const TOP_GROUP_ID = -1;

/**
 * Sorts matches by start time, or by rank if `byRank` is true. Highlights are sorted by rank even if `byRank` is false.
 */
export function orderMatches(matches: readonly Match[], byRank: boolean): Match[] {
  if (byRank || matches[0]?.group?.id === TOP_GROUP_ID) return [...matches].sort((a, b) => b.rank - a.rank);
  const starts = new Map(matches.map((match) => [match, Date.parse(match.date)]));
  return [...matches].sort((a, b) => starts.get(a)! - starts.get(b)!);
}

/** Whether a list shows this match. `live` is true for lists of live matches and false for lists of upcoming ones. */
export const showsMatch = ({ isLive, isPre, participants }: Match, live: boolean): boolean =>
  (!!isLive === live || isPre === !live) && !!participants;

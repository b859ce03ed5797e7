import { type OperatorFunction, map } from 'rxjs';
import type { Match } from '../../records/match.model';

/** An answer that is no list counts as a failed read, so that the last good state stays. */
export const expectList = <Item>(): OperatorFunction<unknown, Item[]> =>
  map((body) => {
    if (!Array.isArray(body)) throw new Error('The sportsbook sent no list');
    return body as Item[];
  });

/** An empty record says that there is no such match; whatever else has no id counts as a failed read. */
export const expectMatch = (): OperatorFunction<unknown, Match> =>
  map((body) => {
    const match = (body ?? []) as Match;
    if (typeof match.id !== 'number' && JSON.stringify(match) !== '{}') throw new Error('The sportsbook sent no match');
    return match;
  });

/**
 * Leaves out matches without an id: nobody can follow them. A match without a list of markets gets an empty one, as all
 * readers walk through it.
 */
export const readMatches = (records: Match[]): Match[] =>
  records.filter((match) => typeof match?.id === 'number').map(withMarkets);

export function withMarkets(match: Match): Match {
  match.primaryMarkets ??= [];
  return match;
}

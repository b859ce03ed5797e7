import { type OperatorFunction, map } from 'rxjs';
import type { Match } from '../../records/match.model';

/** Fails if the response isn't a list. After such a failure, the page keeps showing its old data. */
export const expectList = <Item>(): OperatorFunction<unknown, Item[]> =>
  map((body) => {
    if (!Array.isArray(body)) throw new Error('The sportsbook sent no list');
    return body as Item[];
  });

/** Fails if the response isn't a match. An empty object is accepted: it means that the match doesn't exist. */
export const expectMatch = (): OperatorFunction<unknown, Match> =>
  map((body) => {
    const match = (body ?? []) as Match;
    if (typeof match.id !== 'number' && JSON.stringify(match) !== '{}') throw new Error('The sportsbook sent no match');
    return match;
  });

/**
 * Removes matches without an id, which couldn't be opened or updated. A match without a list of markets gets an empty
 * list, because other code loops over it.
 */
export const readMatches = (records: Match[]): Match[] =>
  records.filter((match) => typeof match?.id === 'number').map(withMarkets);

export function withMarkets(match: Match): Match {
  match.primaryMarkets ??= [];
  return match;
}

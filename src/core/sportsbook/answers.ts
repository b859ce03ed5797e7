import { type OperatorFunction, map } from 'rxjs';
import type { Match } from '../../records/match.model';

/** An answer that isn't a list counts as a failed read, so that the last good state stays. */
export const expectList = <Item>(): OperatorFunction<unknown, Item[]> =>
  map((body) => {
    if (!Array.isArray(body)) throw new Error('The sportsbook sent no list');
    return body as Item[];
  });

/** An empty record means that there is no such match. Any other answer without an id counts as a failed read. */
export const expectMatch = (): OperatorFunction<unknown, Match> =>
  map((body) => {
    const match = (body ?? []) as Match;
    if (typeof match.id !== 'number' && JSON.stringify(match) !== '{}') throw new Error('The sportsbook sent no match');
    return match;
  });

/**
 * Leaves out matches without an id, as nothing could refer to them. A match without a list of markets gets an empty
 * one, as all readers iterate over it.
 */
export const readMatches = (records: Match[]): Match[] =>
  records.filter((match) => typeof match?.id === 'number').map(withMarkets);

export function withMarkets(match: Match): Match {
  match.primaryMarkets ??= [];
  return match;
}

import type { Market } from '../../records/market.model';
import type { Match } from '../../records/match.model';

/**
 * When the server last updated each match and market object, as a number from `newMoment()`. Of several objects for one
 * match, the one with the highest number has the current odds. Objects from an old cached response have no number, so
 * that they never replace newer odds.
 */
const updatedAt = new WeakMap<object, number>();
let count = 0;

/**
 * Returns the next sequence number. Callers store it when they send a request: live updates with a higher number are
 * newer than the response.
 */
export const newMoment = (): number => ++count;

export const marketFreshness = (market: Market): number => updatedAt.get(market) ?? 0;

/**
 * Returns a number that shows how new the match's odds are: the higher, the newer. If the match object is a copy, it
 * has no number of its own, and the number of its first market is returned.
 */
export function matchFreshness(match: Match): number {
  const [market] = match.primaryMarkets ?? [];
  return updatedAt.get(match) ?? (market ? marketFreshness(market) : 0);
}

export function markMarketFresh(market: Market): void {
  updatedAt.set(market, newMoment());
}

/**
 * Notes that the server has updated the match. For a response, pass the moment when the request was sent, because live
 * updates since then are newer.
 */
export function markFresh(match: Match, moment = newMoment()): void {
  updatedAt.set(match, moment);
  for (const market of match.primaryMarkets) updatedAt.set(market, moment);
  for (const market of match.markets ?? []) updatedAt.set(market, moment);
}

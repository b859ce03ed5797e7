import type { Market } from '../../records/market.model';
import type { Match } from '../../records/match.model';

/**
 * For each record, the moment of its last update from the server. The app may hold several records of one match or
 * market: the one with the latest moment has the current odds. Records from the response cache have no moment.
 */
const updatedAt = new WeakMap<object, number>();
let count = 0;

/**
 * Returns a number for the present moment, higher than all before. Taken when a request is sent, it shows which live
 * updates are newer than the answer.
 */
export const newMoment = (): number => ++count;

export const marketFreshness = (market: Market): number => updatedAt.get(market) ?? 0;

/**
 * The moment of the server's last update of the match. For a screen's own copy of a match, the moment of its first
 * market counts: the copy shares the markets with the original.
 */
export function matchFreshness(match: Match): number {
  const [market] = match.primaryMarkets ?? [];
  return updatedAt.get(match) ?? (market ? marketFreshness(market) : 0);
}

export function markMarketFresh(market: Market): void {
  updatedAt.set(market, newMoment());
}

/**
 * Notes the moment of the match's last update. For an answer this is when the server was asked: live updates may have
 * come while the answer was on its way.
 */
export function markFresh(match: Match, moment = newMoment()): void {
  updatedAt.set(match, moment);
  for (const market of match.primaryMarkets) updatedAt.set(market, moment);
  for (const market of match.markets ?? []) updatedAt.set(market, moment);
}

import type { Market } from '../../records/market.model';
import type { Match } from '../../records/match.model';

/**
 * The moment of each record's last update from the server. Several records of one match or market are held at the same
 * time: the one with the latest moment has the present odds. Records out of the response cache have no moment.
 */
const heard = new WeakMap<object, number>();
let count = 0;

/**
 * Gives the present moment a number, higher than all before. Taken when the server is asked, it tells which live
 * updates are later than the answer.
 */
export const newMoment = (): number => ++count;

export const marketFreshness = (market: Market): number => heard.get(market) ?? 0;

/**
 * The moment of the server's last update of the match. For a screen's own copy of a match, the moment of its first
 * market counts: the copy shares the markets with the original.
 */
export function matchFreshness(match: Match): number {
  const [market] = match.primaryMarkets ?? [];
  return heard.get(match) ?? (market ? marketFreshness(market) : 0);
}

export function markMarketFresh(market: Market): void {
  heard.set(market, newMoment());
}

/**
 * Notes the moment of the match's last update. For an answer this is when the server was asked: live updates may have
 * come while the answer was on its way.
 */
export function markFresh(match: Match, moment = newMoment()): void {
  heard.set(match, moment);
  for (const market of match.primaryMarkets) heard.set(market, moment);
  for (const market of match.markets ?? []) heard.set(market, moment);
}

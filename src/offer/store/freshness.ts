import type { Market } from '../../records/market.model';
import type { Match } from '../../records/match.model';

/**
 * When each record last heard from the server. Several records of one match or market are held at the same time: the
 * one that heard last has the present odds. Records out of the response cache have no entry.
 */
const heard = new WeakMap<object, number>();
let count = 0;

/** Marks a moment, such as when the server is asked: records that hear from the server later count as fresher. */
export const newMoment = (): number => ++count;

export const marketFreshness = (market: Market): number => heard.get(market) ?? 0;

/** A screen's copy of a match is as fresh as its first market: copies share the markets. */
export function matchFreshness(match: Match): number {
  const [market] = match.primaryMarkets ?? [];
  return heard.get(match) ?? (market ? marketFreshness(market) : 0);
}

export function markMarketFresh(market: Market): void {
  heard.set(market, newMoment());
}

/** An answer is as fresh as its question: it may have been on its way while live news came. */
export function markFresh(match: Match, moment = newMoment()): void {
  heard.set(match, moment);
  for (const market of match.primaryMarkets) heard.set(market, moment);
  for (const market of match.markets ?? []) heard.set(market, moment);
}

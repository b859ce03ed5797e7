import type { MatchesListService } from './matches-list.service';
import type { Match } from '../../records/match.model';
import { recordChanged } from './record-changes';

/**
 * Applies an update to a match in a list, and renders the match's row again if it has changed. Returns true if the list
 * must be grouped and sorted again.
 */
export function takeOverLiveState(listed: Match, update: Match, source: MatchesListService): boolean {
  const hasOtherMarkets = !hasSameMarkets(listed, update);
  const mustRegroup =
    listed.isLive !== update.isLive ||
    !!listed.isPre !== !!update.isPre ||
    listed.isVisible !== update.isVisible ||
    hasOtherMarkets;
  // Most updates change only odds. The odds buttons show new odds by themselves, so the row isn't rendered again.
  const isSame = !mustRegroup && listed.isSuspended === update.isSuspended && hasSameClock(listed.stats, update.stats);
  listed.primaryMarkets = update.primaryMarkets;
  // Don't move this call into the `if` below. `marketsWereToggled` must run on every update, because it also stores
  // which markets are visible now.
  const isToggled = marketsWereToggled(listed);
  if (isSame && !isToggled) return false;
  source.initWsMatchStats(listed, update);
  listed.isLive = update.isLive;
  listed.isPre = update.isPre;
  listed.isSuspended = update.isSuspended;
  listed.isVisible = update.isVisible;
  recordChanged(listed);
  return mustRegroup;
}

const hasSameMarkets = ({ primaryMarkets: a }: Match, { primaryMarkets: b }: Match): boolean =>
  a === b || (a?.length === b?.length && !!a?.every(({ id }, i) => id === b[i]?.id));

const hasSameClock = (a: Match['stats'], b: Match['stats']): boolean =>
  a?.score === b?.score &&
  a?.currentMinute === b?.currentMinute &&
  a?.remainingTime === b?.remainingTime &&
  a?.period === b?.period &&
  // With the event type "period", the period number has another meaning. In football, 1 is the half-time break instead
  // of the first half.
  (a?.eventType === 'period') === (b?.eventType === 'period');

/**
 * Saves which markets of each match were visible at the last update, with one bit per market. The match itself contains
 * only the new values, because every update overwrites the old values.
 */
const visibleMarkets = new WeakMap<Match, number>();

function marketsWereToggled(listed: Match): boolean {
  const visible = listed.primaryMarkets?.reduce((bits, { isVisible }, i) => bits | (Number(!!isVisible) << i), 0) ?? 0;
  const before = visibleMarkets.get(listed);
  visibleMarkets.set(listed, visible);
  return before !== visible;
}

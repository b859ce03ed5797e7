import type { MatchesListService } from './matches-list.service';
import type { Match } from '../../records/match.model';
import { recordChanged } from './record-changes';

/**
 * Copies an update of a match into its record in a list, and has its row rendered again if it looks different now.
 * Returns true when the list must be grouped and sorted again.
 */
export function takeOverLiveState(listed: Match, update: Match, source: MatchesListService): boolean {
  const hasOtherMarkets = !hasSameMarkets(listed, update);
  const isMoved =
    listed.isLive !== update.isLive ||
    !!listed.isPre !== !!update.isPre ||
    listed.isVisible !== update.isVisible ||
    hasOtherMarkets;
  // Most updates change nothing but odds, and those reach their buttons by themselves.
  const isSame = !isMoved && listed.isSuspended === update.isSuspended && hasSameClock(listed.stats, update.stats);
  listed.primaryMarkets = update.primaryMarkets;
  // `marketsWereToggled` also notes which markets are visible now, so it is called even if nothing else differs.
  const isToggled = marketsWereToggled(listed);
  if (isSame && !isToggled) return false;
  source.initWsMatchStats(listed, update);
  listed.isLive = update.isLive;
  listed.isPre = update.isPre;
  listed.isSuspended = update.isSuspended;
  listed.isVisible = update.isVisible;
  recordChanged(listed);
  return isMoved;
}

const hasSameMarkets = ({ primaryMarkets: a }: Match, { primaryMarkets: b }: Match): boolean =>
  a === b || (a?.length === b?.length && !!a?.every(({ id }, i) => id === b[i]?.id));

const hasSameClock = (a: Match['stats'], b: Match['stats']): boolean =>
  a?.score === b?.score &&
  a?.currentMinute === b?.currentMinute &&
  a?.remainingTime === b?.remainingTime &&
  a?.period === b?.period &&
  // Events of other types change all the time, and say nothing about the period.
  (a?.eventType === 'period') === (b?.eventType === 'period');

/**
 * Which markets of a listed match were visible at the last check, as bits. The list shares its markets with the store,
 * which has changed them already: only these bits still show what was visible before.
 */
const visibleMarkets = new WeakMap<Match, number>();

function marketsWereToggled(listed: Match): boolean {
  const visible = listed.primaryMarkets?.reduce((bits, { isVisible }, i) => bits | (Number(!!isVisible) << i), 0) ?? 0;
  const before = visibleMarkets.get(listed);
  visibleMarkets.set(listed, visible);
  return before !== visible;
}

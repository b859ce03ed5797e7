import type { MatchesListService } from '../core/offer/matches-list.service';
import type { Match } from '../shared/models/match.model';
import { recordChanged } from './record-changes';

/**
 * Takes an announced state over into a listed record and has its row drawn anew. True when a field changed that
 * grouping, order or visibility reads, so that the list must be put together again.
 */
export function takeOverLiveState(listed: Match, news: Match, source: MatchesListService): boolean {
  const isMoved =
    listed.isLive !== news.isLive ||
    listed.isVisible !== news.isVisible ||
    !hasSameMarkets(listed.primaryMarkets, news.primaryMarkets);
  source.initWsMatchStats(listed, news);
  listed.isLive = news.isLive;
  listed.isSuspended = news.isSuspended;
  listed.isVisible = news.isVisible;
  listed.primaryMarkets = news.primaryMarkets;
  recordChanged(listed);
  return isMoved;
}

const hasSameMarkets = (a: Match['primaryMarkets'], b: Match['primaryMarkets']): boolean =>
  a === b || (a?.length === b?.length && !!a?.every(({ id }, i) => id === b[i]?.id));

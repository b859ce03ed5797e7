import { Service } from '@angular/core';
import { BehaviorSubject, type Observable, Subject } from 'rxjs';
import type { Market, MarketsGroup } from '../../shared/models/market.model';
import type { Match } from '../../shared/models/match.model';
import type { MarketUpdateEvent, MatchUpdateEvent } from '../../shared/models/offer-updates.model';
import type { ChannelId, ChannelName } from '../live/websocket.service';
import { notBuilt } from '../not-built';
import { BaseApiService } from '../sportsbook/base-api.service';

/** What a read says of a match that a stored betslip names. */
export type FoundMatch = { state: 'found'; match: Match } | { state: 'unknown' } | { state: 'unreachable' };

/**
 * The one store of the offer's matches. Lists are changed in place and their holders share the objects, so a view reads
 * a match through what `matchUpdater` or `getMatchSubject` announces, never by comparing references.
 */
@Service()
export class MatchesService extends BaseApiService {
  /** Lists by key: "matches_5", "matches_live", "matches_5,matches_10,matches_71". */
  readonly matches = new Map<string, BehaviorSubject<Match[]>>();
  /** Markets of the open match page. */
  readonly markets = new BehaviorSubject<Market[]>([]);
  readonly matchUpdater = new Subject<MatchUpdateEvent>();
  readonly marketUpdater = new Subject<MarketUpdateEvent>();

  getMatches(groupIds?: ChannelId[], live = false, dateFrom?: string, dateTo?: string): Promise<Match[]> {
    return notBuilt(groupIds, live, dateFrom, dateTo);
  }
  /** The cached answer, if any, then the network's; each becomes the list of the key. */
  matchesSubscription(
    groupIds: ChannelId[] | undefined,
    live: boolean,
    dateFrom: string | undefined,
    dateTo: string | undefined,
    listKey: string,
  ): Observable<Match[]> {
    return notBuilt(groupIds, live, dateFrom, dateTo, listKey);
  }
  topMatchesSubscription(limit: number, live: boolean, listKey: string): Observable<Match[]> {
    return notBuilt(limit, live, listKey);
  }
  getMatchById(id: ChannelId, full = false): Promise<Match> {
    return notBuilt(id, full);
  }
  /** The match with all its markets. */
  getMatch(id: ChannelId): Promise<Match> {
    return notBuilt(id);
  }
  /** Like `getMatch`, but tells a match that is gone from a connection that failed. */
  findMatch(id: ChannelId): Promise<FoundMatch> {
    return notBuilt(id);
  }
  /** The match with all its markets; each answer's markets become `markets`. */
  matchSubscription(id: ChannelId): Observable<Match> {
    return notBuilt(id);
  }
  subscribeChannel(channel: ChannelName, id: ChannelId, options?: { marketId?: number; isLive?: boolean }): void {
    notBuilt(channel, id, options);
  }
  unsubscribeChannel(channel: ChannelName, id: ChannelId, options?: { marketId?: number }): void {
    notBuilt(channel, id, options);
  }
  /** The match's latest state, at once and after every change. */
  getMatchSubject(id: ChannelId): Observable<Match> {
    return notBuilt(id);
  }
  sortMarketsByGroup(markets: Market[], match: Match): MarketsGroup[] {
    return notBuilt(markets, match);
  }
}

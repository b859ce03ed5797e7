import { HttpErrorResponse } from '@angular/common/http';
import { Service, inject } from '@angular/core';
import { type Observable, firstValueFrom, tap } from 'rxjs';
import type { Market, MarketsGroup } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import { type ChannelId, type ChannelName, WebsocketService } from '../../core/live/websocket.service';
import { CatchingUp } from './catching-up.service';
import { EndedMatches } from './ended-matches.service';
import { MatchStore } from './match-store.service';
import { ListReads } from './list-reads.service';
import { LiveFeed } from './live-feed.service';
import type { MatchList } from './match-list';
import { MatchesReads } from './matches-reads.service';
import { MissingMarkets } from './missing-markets.service';
import { sortMarketsByGroup } from './sort-markets';

/** Result of looking up a match. "unreachable" means that the request failed, so the match may still exist. */
export type FoundMatch = { state: 'found'; match: Match } | { state: 'unknown' } | { state: 'unreachable' };

/**
 * Loads the offer's matches and reports their changes. Code outside this folder uses `MatchesService`, never
 * `MatchStore`. Live updates mutate the match objects, which all lists and views share. So views learn of changes
 * through `matchUpdater` or `getMatchSubject`, never by comparing references.
 *
 * Changed odds pass from `WebsocketService` through `LiveFeed` into `MatchStore`, which notifies the odds buttons.
 */
@Service()
export class MatchesService {
  readonly wsService = inject(WebsocketService);
  private readonly store = inject(MatchStore);
  private readonly reads = inject(MatchesReads);
  private readonly listReads = inject(ListReads);
  private readonly catchingUp = inject(CatchingUp);
  private readonly liveFeed = inject(LiveFeed);

  readonly url = this.reads.url;
  /** The lists of matches by key, such as "matches_5", "matches_live" or "matches_5,matches_10,matches_71". */
  readonly matches = this.store.lists;
  readonly markets = this.store.markets;
  readonly matchUpdater = this.store.matchUpdater;
  readonly marketUpdater = this.store.marketUpdater;
  /** Emits the ids of ended matches that the store has removed. Screens that keep copies must remove them, too. */
  readonly dropped = inject(EndedMatches).dropped;

  constructor() {
    inject(MissingMarkets);
  }

  getMatches(groupIds?: ChannelId[], live = false, dateFrom?: string, dateTo?: string): Promise<Match[]> {
    return this.promise(this.reads.list(this.reads.ofGroups(groupIds, live, dateFrom, dateTo)));
  }

  /**
   * Emits the cached matches, if there are any, and then the server's. Each time, the new matches also replace the old
   * ones in the store's list `listKey`.
   */
  matchesSubscription(
    groupIds: ChannelId[] | undefined,
    live: boolean,
    dateFrom: string | undefined,
    dateTo: string | undefined,
    listKey: string,
  ): Observable<Match[]> {
    return this.listReads.fill(listKey, this.reads.ofGroups(groupIds, live, dateFrom, dateTo));
  }

  topMatchesSubscription(limit: number, live: boolean, listKey: string): Observable<Match[]> {
    return this.listReads.fill(listKey, this.reads.top(limit, live));
  }

  getMatchById(id: ChannelId, full = false): Promise<Match> {
    return this.promise(this.reads.match(id, full));
  }

  /** Loads a match with all its markets. */
  getMatch(id: ChannelId): Promise<Match> {
    return this.getMatchById(id, true);
  }

  /** Like `getMatch`, but distinguishes between a match that is gone and a connection that failed. */
  async findMatch(id: ChannelId): Promise<FoundMatch> {
    try {
      const match = await firstValueFrom(this.reads.match(id, true));
      return match.id ? { state: 'found', match } : { state: 'unknown' };
    } catch (error) {
      return { state: error instanceof HttpErrorResponse && error.status === 404 ? 'unknown' : 'unreachable' };
    }
  }

  /**
   * Loads the match with all its markets, and puts these markets into `markets`. Markets of other matches are removed,
   * unless the betslip contains a bet on them.
   */
  matchSubscription(id: ChannelId): Observable<Match> {
    return this.reads.match(id, true).pipe(
      tap((match) => {
        this.store.openMatch = match;
        this.store.confirm(match);
        const wanted = new Set(this.store.marketFollowers.map(({ marketId }) => marketId));
        const others = this.markets.value.filter((market) => market.matchId !== match.id && wanted.has(market.id));
        this.markets.next([...(match.markets ?? []), ...others]);
      }),
    );
  }

  subscribeChannel(channel: ChannelName, id: ChannelId, options?: { marketId?: number; isLive?: boolean }): void {
    this.listOf(`${channel}_${id}`);
    this.liveFeed.wire();
    this.wsService.subscribe(channel, id);
    if (channel !== 'markets') return;
    const { marketFollowers } = this.store;
    const follower = { matchId: Number(id), marketId: options?.marketId };
    const isFirst = !marketFollowers.some(({ matchId, marketId }) => matchId === follower.matchId && !marketId);
    marketFollowers.push(follower);
    // The match may have changed between its first loading and this subscription, so it is loaded again.
    if (isFirst && !follower.marketId) this.catchingUp.readMatchAgain(follower.matchId).subscribe();
  }

  unsubscribeChannel(channel: ChannelName, id: ChannelId, options?: { marketId?: number }): void {
    this.wsService.unsubscribe(channel, id);
    if (channel !== 'markets') return;
    // Only the match page calls this without a `marketId`, when it closes.
    if (!options?.marketId && this.store.openMatch?.id === Number(id)) this.store.openMatch = undefined;
    const { marketFollowers } = this.store;
    const follower = marketFollowers.findIndex(
      ({ matchId, marketId }) => matchId === Number(id) && marketId === options?.marketId,
    );
    if (follower >= 0) marketFollowers.splice(follower, 1);
  }

  /** Emits each new state of the match. Late subscribers get the latest one first. */
  getMatchSubject(id: ChannelId): Observable<Match> {
    return this.store.streamOf(Number(id));
  }

  sortMarketsByGroup(markets: Market[], match: Match): MarketsGroup[] {
    return sortMarketsByGroup(markets, match);
  }

  /** Returns the list of matches with this key. If there is none yet, creates an empty one. */
  listOf(key: string): MatchList {
    return this.store.listOf(key);
  }

  private promise<T>(answer: Observable<T>): Promise<T> {
    return firstValueFrom(answer).catch((error: unknown) => this.reads.handleError(error));
  }
}

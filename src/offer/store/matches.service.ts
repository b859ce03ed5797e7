import { HttpErrorResponse, HttpParams } from '@angular/common/http';
import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  EMPTY,
  Observable,
  ReplaySubject,
  Subject,
  catchError,
  defer,
  exhaustMap,
  firstValueFrom,
  forkJoin,
  from,
  interval,
  map,
  merge,
  mergeMap,
  of,
  retry,
  switchMap,
  tap,
} from 'rxjs';
import type { Market, MarketsGroup } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import type { MarketUpdateEvent, MatchUpdateEvent } from '../../records/offer-updates.model';
import { CacheStorageService } from '../../core/live/cache-storage.service';
import { inSlices } from '../../core/live/in-slices';
import type { LiveMarket } from '../../core/live/live-messages';
import { type ChannelId, type ChannelName, WebsocketService } from '../../core/live/websocket.service';
import { expectList, readMatches, withMarkets } from '../../core/sportsbook/answers';
import { BaseApiService } from '../../core/sportsbook/base-api.service';
import { patience } from '../../core/sportsbook/patience';
import { markFresh, markMarketFresh, marketFreshness, matchFreshness, newMoment } from './freshness';
import { Kept } from './kept';
import { marketDiffers, matchDiffers, updateMarket, updateMatch } from './live-changes';
import { MarketsService } from './markets.service';
import { MatchList } from './match-list';
import { RecordList } from './record-list';
import { sortMarketsByGroup } from './sort-markets';

/** What a read says of a match that a stored betslip names. */
export type FoundMatch = { state: 'found'; match: Match } | { state: 'unknown' } | { state: 'unreachable' };

const PRIMARY_MARKET_INTERVAL_TIME = 3000;
const ADD_MARKET_INTERVAL_TIME = 3000;
/** A list nobody follows is still good for the way back to it. */
const KEEP_LIST_TIME = 5000;
/** Matches read one by one after a lost connection must not crowd out what the player asks for. */
const READS_AT_ONCE = 4;

/**
 * The one store of the offer's matches. Lists are changed in place and their holders share the objects, so a view reads
 * a match through what `matchUpdater` or `getMatchSubject` announces, never by comparing references.
 */
@Service()
export class MatchesService extends BaseApiService {
  readonly wsService = inject(WebsocketService);
  private readonly cacheStorage = inject(CacheStorageService);
  private readonly marketsService = inject(MarketsService);

  /** Lists by key: "matches_5", "matches_live", "matches_5,matches_10,matches_71". */
  readonly matches = new Map<string, MatchList>();
  /** Markets of the open match page, and single ones that are followed. */
  readonly markets = new RecordList<Market>();
  /** Match of the page that was opened last. */
  private openMatch?: Match;
  readonly matchUpdater = new Subject<MatchUpdateEvent>();
  readonly marketUpdater = new Subject<MarketUpdateEvent>();

  private readonly matchStreams = new Kept<number, ReplaySubject<Match>>();
  /** One entry per subscription of a "markets" channel; without a market id every market of the match is wanted. */
  private readonly marketFollowers: { matchId: number; marketId?: number }[] = [];
  /** Announced matches whose own read hasn't brought the whole record. */
  private readonly unread = new WeakSet<Match>();
  private readonly arrivingMatches = new Map<number, Promise<Match>>();
  /** Latest news, by match id, of matches that lacked a primary market which live news named. */
  private readonly incomplete = new Map<number, Match>();
  private readonly pendingMarkets = new Set<number>();
  private isLiveWired = false;

  constructor() {
    super();
    this.url += `${this.offerUrl}matches/`;
    merge(
      interval(PRIMARY_MARKET_INTERVAL_TIME).pipe(exhaustMap(() => this.readPendingPrimaryMarkets())),
      interval(ADD_MARKET_INTERVAL_TIME).pipe(exhaustMap(() => this.readPendingMarkets())),
      interval(KEEP_LIST_TIME).pipe(tap(() => this.dropUnfollowedLists())),
      this.wsService.reopened$.pipe(switchMap(() => this.readFollowedAgain())),
    )
      .pipe(takeUntilDestroyed())
      .subscribe();
  }

  getMatches(groupIds?: ChannelId[], live = false, dateFrom?: string, dateTo?: string): Promise<Match[]> {
    return this.promise(this.readList(this.url, listQuery(groupIds, live, dateFrom, dateTo)));
  }

  /** The cached answer, if any, then the network's; each becomes the list of the key. */
  matchesSubscription(
    groupIds: ChannelId[] | undefined,
    live: boolean,
    dateFrom: string | undefined,
    dateTo: string | undefined,
    listKey: string,
  ): Observable<Match[]> {
    return this.listSubscription(this.url, listQuery(groupIds, live, dateFrom, dateTo), listKey, live);
  }

  topMatchesSubscription(limit: number, live: boolean, listKey: string): Observable<Match[]> {
    const params = new HttpParams({ fromObject: { limit: `${limit || 0}` } });
    return this.listSubscription(`${this.url}top/${live ? 'live' : 'pre'}/`, params, listKey, live);
  }

  getMatchById(id: ChannelId, full = false): Promise<Match> {
    return this.promise(this.readMatch(full ? `full/${id}` : `${id}`));
  }

  /** The match with all its markets. */
  getMatch(id: ChannelId): Promise<Match> {
    return this.getMatchById(id, true);
  }

  /** Like `getMatch`, but tells a match that is gone from a connection that failed. */
  async findMatch(id: ChannelId): Promise<FoundMatch> {
    try {
      const match = await firstValueFrom(this.readMatch(`full/${id}`));
      return match.id ? { state: 'found', match } : { state: 'unknown' };
    } catch (error) {
      return { state: error instanceof HttpErrorResponse && error.status === 404 ? 'unknown' : 'unreachable' };
    }
  }

  /** The match with all its markets; each answer's markets become `markets`, beside those that a betslip waits for. */
  matchSubscription(id: ChannelId): Observable<Match> {
    return this.readMatch(`full/${id}`).pipe(
      tap((match) => {
        this.openMatch = match;
        const wanted = new Set(this.marketFollowers.map(({ marketId }) => marketId));
        const others = this.markets.value.filter((market) => market.matchId !== match.id && wanted.has(market.id));
        this.markets.next([...(match.markets ?? []), ...others]);
      }),
    );
  }

  subscribeChannel(channel: ChannelName, id: ChannelId, options?: { marketId?: number; isLive?: boolean }): void {
    this.listOf(`${channel}_${id}`);
    this.wireLiveNews();
    this.wsService.subscribe(channel, id);
    if (channel !== 'markets') return;
    const follower = { matchId: Number(id), marketId: options?.marketId };
    const isFirst = !this.marketFollowers.some(({ matchId, marketId }) => matchId === follower.matchId && !marketId);
    this.marketFollowers.push(follower);
    // A match page has read the match a moment ago; what changed since then reached nobody.
    if (isFirst && !follower.marketId) this.readMatchAgain(follower.matchId).subscribe();
  }

  unsubscribeChannel(channel: ChannelName, id: ChannelId, options?: { marketId?: number }): void {
    this.wsService.unsubscribe(channel, id);
    if (channel !== 'markets') return;
    const follower = this.marketFollowers.findIndex(
      ({ matchId, marketId }) => matchId === Number(id) && marketId === options?.marketId,
    );
    if (follower >= 0) this.marketFollowers.splice(follower, 1);
  }

  /** The match's latest state, once there was one, and every further one. */
  getMatchSubject(id: ChannelId): Observable<Match> {
    const matchId = Number(id);
    return new Observable((reader) => {
      const news = this.matchStreams.take(matchId, () => new ReplaySubject(1)).subscribe(reader);
      return () => {
        news.unsubscribe();
        this.matchStreams.release(matchId);
      };
    });
  }

  sortMarketsByGroup(markets: Market[], match: Match): MarketsGroup[] {
    return sortMarketsByGroup(markets, match);
  }

  /** The list of a key, empty until something fills it. */
  listOf(key: string): MatchList {
    let list = this.matches.get(key);
    if (!list) this.matches.set(key, (list = new MatchList(key)));
    return list;
  }

  private readList(url: string, params: HttpParams): Observable<Match[]> {
    return defer(() => {
      const asked = newMoment();
      return this.http.get(url, { headers: this.headers, params }).pipe(
        expectList<Match>(),
        map((answer) => readMatches(answer)),
        tap((matches) => matches.forEach((match) => markFresh(match, asked))),
      );
    });
  }

  private readMatch(path: string): Observable<Match> {
    return defer(() => {
      const asked = newMoment();
      return this.http.get<Match | null>(this.url + path, { headers: this.headers }).pipe(
        map((match) => match ?? ({} as Match)),
        tap((match) => match.id && markFresh(withMarkets(match), asked)),
      );
    });
  }

  private promise<T>(answer: Observable<T>): Promise<T> {
    return firstValueFrom(answer).catch((error: unknown) => this.handleError(error));
  }

  private listSubscription(url: string, params: HttpParams, listKey: string, live: boolean): Observable<Match[]> {
    const cacheKey = `${url}?${params.toString()}`;
    return new Observable((reader) => {
      let isAnswered = false;
      const publish = (matches: Match[], answerOf?: string) => {
        const list = this.listOf(listKey);
        list.answerOf = answerOf;
        list.takesLive ||= live;
        list.next(matches);
        reader.next(matches);
      };
      const list = this.listOf(listKey);
      const read = () => this.readList(url, params);
      list.read ??= read;
      const wasFollowed = this.isFollowed(list);
      // What live news have kept current is better than any cached copy.
      const held = list.answerOf === cacheKey ? cacheKey : undefined;
      const early = held ? Promise.resolve(list.value) : this.readCache(list, cacheKey);
      const shown = early
        .then((matches) => isAnswered || reader.closed || publish(matches, held))
        .catch(() => undefined);
      const asked = newMoment();
      const request = read().subscribe({
        next: (matches) => {
          isAnswered = true;
          const target = this.listOf(listKey);
          for (const match of matches) this.keepNews(match, target.find(match.id), asked);
          target.read = read;
          publish(live ? target.withArrivals(matches, asked) : matches, cacheKey);
          reader.complete();
          const stored = this.cacheStorage.cache(cacheKey, { headers: this.headers });
          if (wasFollowed) stored.catch(() => undefined);
          else void this.closeGap(target, cacheKey, stored);
        },
        error: (error: unknown) => void shown.then(() => reader.error(error)),
      });
      return () => request.unsubscribe();
    });
  }

  /** Another screen may follow the list, and its records are the better ones. */
  private async readCache(list: MatchList, cacheKey: string): Promise<Match[]> {
    const matches = readMatches(await this.cacheStorage.search<Match>(cacheKey));
    return matches.map((match) => list.find(match.id) ?? match);
  }

  /**
   * What changes between an answer and the subscription that follows on it reaches nobody. The second read, made for the
   * cache anyway, tells.
   */
  private async closeGap(list: MatchList, cacheKey: string, stored: Promise<boolean>): Promise<void> {
    const asked = newMoment();
    try {
      if (!(await stored)) return;
      const matches = readMatches(await this.cacheStorage.search<Match>(cacheKey));
      matches.forEach((match) => markFresh(match, asked));
      this.takeOverList(list, matches, asked, list.answerOf === cacheKey);
    } catch {
      if (this.isFollowed(list)) this.readAgain(list).subscribe();
    }
  }

  private wireLiveNews(): void {
    if (this.isLiveWired) return;
    this.isLiveWired = true;
    const live = this.wsService;
    live.getMatch = (list, id) => this.matches.get(list)?.find(id);
    live.getChannels = (channel) => this.listsOfChannel(channel);
    live.hasMarket = (id) => !!this.markets.find(id);
    live.updateMatch.subscribe(({ list, incoming }) => this.update(list, incoming));
    live.copyMatch.subscribe(({ list, match, incoming }) => this.copy(list, match, incoming));
    live.addMatch.subscribe(({ list, incoming }) => this.add(list, incoming));
    live.updateMarket.subscribe(({ incoming }) => this.updateMarket(incoming));
    live.addMarket.subscribe(({ incoming }) => this.addMarket(incoming));
  }

  private *listsOfChannel(channel: string): Iterable<string> {
    for (const [key, list] of this.matches) if (list.channels.includes(channel)) yield key;
  }

  private update(listKey: string, incoming: Match): void {
    const match = this.matches.get(listKey)?.find(incoming.id);
    if (match) this.takeNews(match, incoming);
  }

  private takeNews(match: Match, incoming: Match): void {
    this.apply(match, incoming);
    markFresh(match);
    this.announceUpdate(match);
  }

  private apply(match: Match, news: Match): void {
    if (updateMatch(match, news).length || this.incomplete.has(match.id)) this.incomplete.set(match.id, news);
  }

  /** An answer that was under way while live news came must not take them back. */
  private keepNews(answer: Match, held: Match | undefined, asked: number): void {
    if (!held || matchFreshness(held) <= asked) return;
    this.apply(answer, this.incomplete.get(answer.id) ?? held);
    markFresh(answer, matchFreshness(held));
  }

  private announceUpdate(match: Match, primaryMarketsChanged = false): void {
    const event: MatchUpdateEvent = { action: 'update', match: Object.assign({}, match) };
    if (primaryMarketsChanged) event.primaryMarketsChanged = true;
    this.matchUpdater.next(event);
    this.matchStreams.peek(match.id)?.next(match);
  }

  private announceNew(match: Match): void {
    this.matchUpdater.next({ action: 'add', match });
    this.matchStreams.peek(match.id)?.next(match);
  }

  private copy(listKey: string, match: Match, incoming: Match): void {
    const list = this.matches.get(listKey);
    if (!list || list.find(match.id)) return;
    if (!list.takesLive) {
      this.takeUnlistedNews(incoming);
      return;
    }
    // Nobody may follow the list that it comes from any more.
    this.apply(match, incoming);
    markFresh(match);
    list.add(match);
    this.announceNew(match);
  }

  private add(listKey: string, incoming: Match): void {
    const list = this.matches.get(listKey);
    if (!list || list.find(incoming.id)) return;
    if (!list.takesLive || !incoming.isLive || !incoming.isVisible) {
      this.takeUnlistedNews(incoming);
      return;
    }
    markFresh(incoming);
    this.unread.add(incoming);
    list.add(incoming);
    const asked = newMoment();
    this.readNewMatch(incoming.id).then(
      (match) => {
        const bare = list.find(match.id);
        if (!bare) return;
        this.keepNews(match, bare, asked);
        if (match.sportsGroups?.length === 3) match.group ??= match.sportsGroups[0];
        list.replace(match);
        this.announceNew(match);
      },
      () => undefined,
    );
  }

  /** This list doesn't take the match in, but its page may be open or a bet on it waiting. */
  private takeUnlistedNews(incoming: Match): void {
    if (!this.marketFollowers.some(({ matchId }) => matchId === incoming.id)) return;
    const holders = this.holdersOf(incoming.id);
    for (const match of holders) this.takeNews(match, incoming);
    if (holders.size) return;
    markFresh(incoming);
    this.announceUpdate(incoming);
  }

  /** The records that live news of a match go to: those in followed lists, else the one of its page. */
  private holdersOf(id: number): Set<Match> {
    const holders = new Set<Match>();
    for (const list of this.matches.values()) {
      const match = list.find(id);
      if (match && this.isFollowed(list)) holders.add(match);
    }
    if (!holders.size && this.openMatch?.id === id) holders.add(this.openMatch);
    return holders;
  }

  /** One read serves all lists that a new match comes into. */
  private readNewMatch(id: number): Promise<Match> {
    let answer = this.arrivingMatches.get(id);
    if (!answer) {
      answer = this.getMatchById(id).finally(() => this.arrivingMatches.delete(id));
      this.arrivingMatches.set(id, answer);
    }
    return answer;
  }

  private updateMarket(incoming: LiveMarket): void {
    const market = this.markets.find(incoming.id);
    if (!market) return;
    const visibilityChanged = market.isVisible !== incoming.isVisible;
    market.matchId = incoming.matchId;
    updateMarket(market, incoming);
    markMarketFresh(market);
    this.marketUpdater.next({ action: 'update', visibilityChanged, market });
  }

  private addMarket(incoming: LiveMarket): void {
    const isWanted = this.marketFollowers.some(({ matchId, marketId }) =>
      marketId === undefined ? matchId === incoming.matchId : marketId === incoming.id && incoming.isVisible,
    );
    if (!isWanted || this.markets.find(incoming.id)) return;
    this.markets.add(incoming as Market);
    this.pendingMarkets.add(incoming.id);
  }

  /** Lists may have been read again since the news, so the markets go to the records that are held by then. */
  private readPendingPrimaryMarkets(): Observable<unknown> {
    const ids = new Set<number>();
    for (const [matchId, { primaryMarkets }] of this.incomplete) {
      const holders = [...this.holdersOf(matchId)];
      const lacking = primaryMarkets.filter(({ id }) => holders.some((match) => !hasPrimaryMarket(match, id)));
      if (!lacking.length) this.incomplete.delete(matchId);
      for (const { id } of lacking) ids.add(id);
    }
    const asked = new Map(this.incomplete);
    return this.readMarkets([...ids], (markets) => {
      for (const [matchId, askedNews] of asked) {
        const news = this.incomplete.get(matchId) ?? askedNews;
        // Later news may have named further markets.
        if (news === askedNews) this.incomplete.delete(matchId);
        for (const match of this.holdersOf(matchId)) {
          for (const market of markets) addPrimaryMarket(match, market, news);
          markFresh(match, matchFreshness(match));
          this.announceUpdate(match, true);
        }
      }
    });
  }

  private readPendingMarkets(): Observable<unknown> {
    const ids = [...this.pendingMarkets];
    const asked = newMoment();
    return this.readMarkets(ids, (markets) => {
      for (const id of ids) this.pendingMarkets.delete(id);
      for (const market of markets) {
        const bare = this.markets.find(market.id);
        if (bare && marketFreshness(bare) > asked) updateMarket(market, bare);
        markMarketFresh(market);
        if (this.markets.replace(market)) this.marketUpdater.next({ action: 'add', visibilityChanged: true, market });
      }
    });
  }

  /** After a failed read the markets stay pending, and the next tick asks again. */
  private readMarkets(ids: number[], take: (markets: Market[]) => void): Observable<unknown> {
    if (!ids.length) return EMPTY;
    return this.marketsService.getMarketsByIds(ids).pipe(
      tap(take),
      catchError(() => EMPTY),
    );
  }

  private isFollowed(list: MatchList): boolean {
    return list.observed || list.channels.some((channel) => this.wsService.isSubscribed(channel));
  }

  private dropUnfollowedLists(): void {
    for (const [key, list] of this.matches) {
      if (this.isFollowed(list)) list.idleSince = undefined;
      else if (Date.now() - (list.idleSince ??= Date.now()) >= KEEP_LIST_TIME) this.matches.delete(key);
    }
  }

  /** Brings everything that is followed to the present state after a lost connection, and announces what differs. */
  private readFollowedAgain(): Observable<unknown> {
    const lists = [...this.matches.values()].filter((list) => list.read && this.isFollowed(list));
    const listsRead = lists.map((list) => this.readAgain(list));
    const single = defer(() => {
      const listed = (id: number) => lists.some((list) => list.find(id));
      const ids = new Set(this.marketFollowers.map(({ matchId }) => matchId));
      for (const id of this.matchStreams.keys()) if (!listed(id)) ids.add(id);
      return from(ids).pipe(mergeMap((id) => this.readMatchAgain(id), READS_AT_ONCE));
    });
    return listsRead.length ? forkJoin(listsRead).pipe(switchMap(() => single)) : single;
  }

  private readAgain(list: MatchList): Observable<unknown> {
    return defer(() => {
      const asked = newMoment();
      return (list.read?.() ?? EMPTY).pipe(tap((answer) => this.takeOverList(list, answer, asked)));
    }).pipe(persist());
  }

  /** Another screen's answer may have become the list since; then it keeps its members. */
  private takeOverList(list: MatchList, answer: Match[], asked: number, isItsAnswer = true): void {
    const known = (id: number): Match | undefined => {
      const match = list.find(id);
      return match && !this.unread.has(match) ? match : undefined;
    };
    const matches = list.withArrivals(
      answer.map((news) => known(news.id) ?? news),
      asked,
    );
    const added = isItsAnswer ? answer.filter((news) => !known(news.id)) : [];
    if (added.length || (isItsAnswer && matches.length !== list.value.length)) list.next(matches);
    added.forEach((match) => this.announceNew(match));
    inSlices(answer, (news) => {
      const match = list.find(news.id);
      if (!match || match === news || matchFreshness(match) > asked || !matchDiffers(match, news)) return;
      match.primaryMarkets.push(...updateMatch(match, news));
      markFresh(match, asked);
      this.announceUpdate(match);
    });
  }

  private readMatchAgain(id: number): Observable<unknown> {
    return defer(() => {
      const asked = newMoment();
      return this.readMatch(`full/${id}`).pipe(tap((match) => this.takeOverMatch(match, asked)));
    }).pipe(persist());
  }

  private takeOverMatch(match: Match, asked: number): void {
    if (!match.id) return;
    const hasLaterNews = [...this.holdersOf(match.id)].some((held) => matchFreshness(held) > asked);
    if (!hasLaterNews) this.announceUpdate(match);
    for (const news of match.markets ?? []) {
      const market = this.markets.find(news.id);
      if (!market) this.addMarket(news);
      else if (marketFreshness(market) <= asked && marketDiffers(market, news)) this.updateMarket(news);
    }
  }
}

function listQuery(groupIds: ChannelId[] = [], live: boolean, dateFrom?: string, dateTo?: string): HttpParams {
  let params = new HttpParams().set('is_live', live);
  if (groupIds.length) params = params.set('sports_groups_ids', groupIds.join(','));
  if (dateFrom) params = params.set('date_from', dateFrom);
  if (dateTo) params = params.set('date_to', dateTo);
  return params;
}

const hasPrimaryMarket = ({ primaryMarkets }: Match, id: number): boolean =>
  primaryMarkets.some((market) => market.id === id);

function addPrimaryMarket(match: Match, market: Market, { primaryMarkets }: Match): void {
  const news = primaryMarkets.find(({ id }) => id === market.id);
  if (!news || hasPrimaryMarket(match, market.id)) return;
  updateMarket(market, news);
  match.primaryMarkets.push(market);
}

/** A connection that has just come back may fail a few times more. */
const persist =
  <T>() =>
  (source: Observable<T>) =>
    source.pipe(
      retry({ count: 4, delay: (_, attempt) => patience(attempt) }),
      catchError(() => of(undefined)),
    );

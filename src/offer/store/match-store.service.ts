import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Observable, ReplaySubject, Subject, interval } from 'rxjs';
import type { Market } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import type { MarketUpdateEvent, MatchUpdateEvent } from '../../records/offer-updates.model';
import type { LiveMarket } from '../../core/live/live-messages';
import { WebsocketService } from '../../core/live/websocket.service';
import { markFresh, markMarketFresh, matchFreshness } from './freshness';
import { RefCountedCache } from './ref-counted-cache';
import { updateMarket, updateMatch } from './live-changes';
import { MatchList } from './match-list';
import { RecordList } from './record-list';
import { UnconfirmedMatches } from './unconfirmed-matches.service';

/**
 * Milliseconds that a list stays in memory after the last screen has left it: whoever goes back soon sees it at once.
 */
const KEEP_LIST_TIME = 5000;

/**
 * The matches and markets that the app has in memory, and the notifications of their changes. Live updates and answers
 * are stored here; whatever shows odds subscribes to the notifications.
 */
@Service()
export class MatchStore {
  private readonly wsService = inject(WebsocketService);
  private readonly unconfirmed = inject(UnconfirmedMatches);

  readonly lists = new Map<string, MatchList>();
  /** Markets of the open match page, and single ones that a bet on the betslip follows. */
  readonly markets = new RecordList<Market>();
  /** The match whose page is open. */
  openMatch?: Match;
  readonly matchUpdater = new Subject<MatchUpdateEvent>();
  readonly marketUpdater = new Subject<MarketUpdateEvent>();

  private readonly matchStreams = new RefCountedCache<number, ReplaySubject<Match>>();
  /** One entry per subscription to a "markets" channel; without a `marketId` it is for all markets of the match. */
  readonly marketFollowers: { matchId: number; marketId?: number }[] = [];
  /** Matches that live updates have announced, but that haven't been loaded completely yet. */
  readonly unread = new WeakSet<Match>();
  /**
   * For each match that lacks a primary market, its latest update, by match id: live updates have named the market, but
   * it hasn't been loaded yet.
   */
  readonly incomplete = new Map<number, Match>();
  /** Ids of the markets that are known from live updates alone, and still have to be read. */
  readonly pendingMarkets = new Set<number>();
  /** Ids of the matches that are read one by one after a lost connection, each until its answer comes. */
  readAlone = new Set<number>();
  /**
   * Emits when a market with a bet on the betslip is known from live updates alone. The market is then read at once, as
   * the player may be about to place the bet on what he sees.
   */
  readonly betMarketPending = new Subject<void>();

  constructor() {
    interval(KEEP_LIST_TIME)
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.dropUnfollowedLists());
  }

  /** The list of matches with this key, empty until something fills it. */
  listOf(key: string): MatchList {
    let list = this.lists.get(key);
    if (!list) this.lists.set(key, (list = new MatchList(key)));
    return list;
  }

  /**
   * Whether live updates reach the whole list. For that, all of its channels must be subscribed to: after the list was
   * left, a bet on the betslip may keep a single one subscribed.
   */
  isFollowed({ observed, channels }: MatchList): boolean {
    return observed || (channels.length > 0 && channels.every((channel) => this.wsService.isSubscribed(channel)));
  }

  streamOf(matchId: number): Observable<Match> {
    return new Observable((reader) => {
      const updates = this.matchStreams.take(matchId, () => new ReplaySubject(1)).subscribe(reader);
      return () => {
        updates.unsubscribe();
        this.matchStreams.release(matchId);
      };
    });
  }

  /** Ids of the matches that an open match page, a bet or an odds button follows. */
  followedMatches(): Set<number> {
    return new Set([...this.marketFollowers.map(({ matchId }) => matchId), ...this.matchStreams.keys()]);
  }

  /** The records that live updates of a match go to: those in followed lists, else that of the open match page. */
  recordsOf(id: number): Set<Match> {
    const records = new Set<Match>();
    for (const list of this.lists.values()) {
      const match = list.find(id);
      if (match && this.isFollowed(list)) records.add(match);
    }
    if (!records.size && this.openMatch?.id === id) records.add(this.openMatch);
    return records;
  }

  takeUpdate(match: Match, incoming: Match): void {
    this.apply(match, incoming);
    markFresh(match);
    this.announceUpdate(match);
  }

  apply(match: Match, update: Match): void {
    if (updateMatch(match, update).length || this.incomplete.has(match.id)) this.incomplete.set(match.id, update);
  }

  /** Applies live updates to an answer that was still on its way when they came. */
  keepLaterUpdate(answer: Match, stored: Match | undefined, asked: number): void {
    if (!stored || matchFreshness(stored) <= asked) return;
    this.apply(answer, this.incomplete.get(answer.id) ?? stored);
    markFresh(answer, matchFreshness(stored));
  }

  updateMarket(incoming: LiveMarket): void {
    const market = this.markets.find(incoming.id);
    if (!market) return;
    const visibilityChanged = market.isVisible !== incoming.isVisible;
    market.matchId = incoming.matchId;
    updateMarket(market, incoming);
    markMarketFresh(market);
    this.marketUpdater.next({ action: 'update', visibilityChanged, market });
  }

  addMarket(incoming: LiveMarket): void {
    const isWanted = this.marketFollowers.some(({ matchId, marketId }) =>
      marketId === undefined ? matchId === incoming.matchId : marketId === incoming.id && incoming.isVisible,
    );
    if (!isWanted || this.markets.find(incoming.id)) return;
    this.markets.add(incoming as Market);
    this.pendingMarkets.add(incoming.id);
    if (this.marketFollowers.some(({ marketId }) => marketId === incoming.id)) this.betMarketPending.next();
  }

  /**
   * Confirms the matches that the server has answered for, and forgets unconfirmed ones that nobody follows any more.
   */
  confirm(...answers: readonly Match[]): void {
    if (!this.unconfirmed.ids.value.size) return;
    const confirmed = new Set(answers.map(({ id }) => id));
    const followed = new Set(this.marketFollowers.map(({ matchId }) => matchId));
    const isAwaited = (id: number) => (followed.has(id) && this.readAlone.has(id)) || this.recordsOf(id).size > 0;
    this.unconfirmed.keep((id) => !confirmed.has(id) && isAwaited(id));
  }

  announceUpdate(match: Match, primaryMarketsChanged = false): void {
    const event: MatchUpdateEvent = { action: 'update', match: Object.assign({}, match) };
    if (primaryMarketsChanged) event.primaryMarketsChanged = true;
    this.matchUpdater.next(event);
    this.matchStreams.peek(match.id)?.next(match);
  }

  announceNew(match: Match): void {
    this.matchUpdater.next({ action: 'add', match });
    this.matchStreams.peek(match.id)?.next(match);
  }

  dropUnfollowedLists(keepTime = KEEP_LIST_TIME): void {
    for (const [key, list] of this.lists) {
      if (this.isFollowed(list)) list.idleSince = undefined;
      else if (Date.now() - (list.idleSince ??= Date.now()) >= keepTime) this.lists.delete(key);
    }
  }
}

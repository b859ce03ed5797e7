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
import { StaleMatches } from './stale-matches.service';

/**
 * Milliseconds for which an unused list stays in memory. A player who soon goes back to the list sees it immediately.
 */
const KEEP_LIST_TIME = 5000;

/**
 * Holds all matches and markets that the app has loaded. Responses and live updates change them here, and views
 * subscribe to the notifications of these changes.
 */
@Service()
export class MatchStore {
  private readonly wsService = inject(WebsocketService);
  private readonly stale = inject(StaleMatches);

  readonly lists = new Map<string, MatchList>();
  /** The markets of the open match page, and the markets of the bets on the betslip. */
  readonly markets = new RecordList<Market>();
  /** The match whose page is open. */
  openMatch?: Match;
  readonly matchUpdater = new Subject<MatchUpdateEvent>();
  readonly marketUpdater = new Subject<MarketUpdateEvent>();

  private readonly matchStreams = new RefCountedCache<number, ReplaySubject<Match>>();
  /**
   * One entry for each subscription to a "markets" channel. An entry without `marketId` stands for all markets of the
   * match.
   */
  readonly marketFollowers: { matchId: number; marketId?: number }[] = [];
  /** Matches that a live update has added to a list, but that haven't been fully loaded yet. */
  readonly unread = new WeakSet<Match>();
  /**
   * Matches with primary markets that still have to be loaded, by match id. The value is the match's latest live
   * update, which lists these markets.
   */
  readonly incomplete = new Map<number, Match>();
  /** Ids of the markets that live updates have mentioned, but that still have to be loaded. */
  readonly pendingMarkets = new Set<number>();
  /** Ids of the matches that are being reloaded one by one after a lost connection. */
  readAlone = new Set<number>();
  /**
   * Emits when a market on the betslip is added to `pendingMarkets`. This market is loaded immediately, because the
   * player may be about to place the bet.
   */
  readonly betMarketPending = new Subject<void>();

  constructor() {
    interval(KEEP_LIST_TIME)
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.dropUnfollowedLists());
  }

  /** Returns the list of matches with this key. If there is none yet, creates an empty one. */
  listOf(key: string): MatchList {
    let list = this.lists.get(key);
    if (!list) this.lists.set(key, (list = new MatchList(key)));
    return list;
  }

  /**
   * Whether the list is in use: it has subscribers, or all its channels are open. If only some of them are open,
   * matches from the other channels get no updates.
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

  /**
   * Returns all copies of this match that a live update must change. Each list in use may hold its own copy. If no list
   * in use contains the match, returns the copy of the open match page.
   */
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

  /**
   * Applies newer live updates to a response. A response doesn't contain updates that arrived after the request was
   * sent.
   */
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
   * Lets the player tap the odds of these matches, now that the server has sent the current odds. Also stops waiting
   * for the odds of matches that no screen needs any more.
   */
  confirm(...answers: readonly Match[]): void {
    if (!this.stale.ids.value.size) return;
    const confirmed = new Set(answers.map(({ id }) => id));
    const followed = new Set(this.marketFollowers.map(({ matchId }) => matchId));
    const isAwaited = (id: number) => (followed.has(id) && this.readAlone.has(id)) || this.recordsOf(id).size > 0;
    this.stale.keep((id) => !confirmed.has(id) && isAwaited(id));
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

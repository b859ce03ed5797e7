import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { EMPTY, type Observable, catchError, defer, forkJoin, from, mergeMap, of, retry, switchMap, tap } from 'rxjs';
import type { Match } from '../../records/match.model';
import { inSlices } from '../../core/live/in-slices';
import { WebsocketService } from '../../core/live/websocket.service';
import { patience } from '../../core/sportsbook/patience';
import { markFresh, marketFreshness, matchFreshness, newMoment } from './freshness';
import { HeldMatches } from './held-matches.service';
import { marketDiffers, matchDiffers, updateMatch } from './live-changes';
import type { MatchList } from './match-list';
import { MatchesReads } from './matches-reads.service';

/** Matches read one by one after a lost connection must not crowd out what the player asks for. */
const READS_AT_ONCE = 4;

/** Live news tell changes only. What changed while nobody listened is found by reading again. */
@Service()
export class CatchingUp {
  private readonly held = inject(HeldMatches);
  private readonly reads = inject(MatchesReads);

  constructor() {
    inject(WebsocketService)
      .reopened$.pipe(
        switchMap(() => this.readFollowedAgain()),
        takeUntilDestroyed(),
      )
      .subscribe();
  }

  readAgain(list: MatchList): Observable<unknown> {
    return defer(() => {
      const asked = newMoment();
      return (list.read?.() ?? EMPTY).pipe(tap((answer) => this.takeOverList(list, answer, asked)));
    }).pipe(persist());
  }

  readMatchAgain(id: number): Observable<unknown> {
    return defer(() => {
      const asked = newMoment();
      return this.reads.match(id, true).pipe(tap((match) => this.takeOverMatch(match, asked)));
    }).pipe(persist());
  }

  /** Another screen's answer may have become the list since; then it keeps its members. */
  takeOverList(list: MatchList, answer: Match[], asked: number, isItsAnswer = true): void {
    const known = (id: number): Match | undefined => {
      const match = list.find(id);
      return match && !this.held.unread.has(match) ? match : undefined;
    };
    const matches = list.withArrivals(
      answer.map((news) => known(news.id) ?? news),
      asked,
    );
    const added = isItsAnswer ? answer.filter((news) => !known(news.id)) : [];
    if (added.length || (isItsAnswer && matches.length !== list.value.length)) list.next(matches);
    added.forEach((match) => this.held.announceNew(match));
    inSlices(answer, (news) => {
      const match = list.find(news.id);
      if (!match || match === news || matchFreshness(match) > asked || !matchDiffers(match, news)) return;
      match.primaryMarkets.push(...updateMatch(match, news));
      markFresh(match, asked);
      this.held.announceUpdate(match);
    });
  }

  /** Brings everything that is followed to the present state, and announces what differs. */
  private readFollowedAgain(): Observable<unknown> {
    const lists = [...this.held.lists.values()].filter((list) => list.read && this.held.isFollowed(list));
    const listsRead = lists.map((list) => this.readAgain(list));
    const single = defer(() => {
      const isPage = (id: number) => this.held.marketFollowers.some(({ matchId }) => matchId === id);
      const ids = [...this.held.followedMatches()].filter((id) => isPage(id) || !lists.some((list) => list.find(id)));
      return from(ids).pipe(mergeMap((id) => this.readMatchAgain(id), READS_AT_ONCE));
    });
    return listsRead.length ? forkJoin(listsRead).pipe(switchMap(() => single)) : single;
  }

  private takeOverMatch(match: Match, asked: number): void {
    if (!match.id) return;
    const hasLaterNews = [...this.held.holdersOf(match.id)].some((held) => matchFreshness(held) > asked);
    if (!hasLaterNews) this.held.announceUpdate(match);
    for (const news of match.markets ?? []) {
      const market = this.held.markets.find(news.id);
      if (!market) this.held.addMarket(news);
      else if (marketFreshness(market) <= asked && marketDiffers(market, news)) this.held.updateMarket(news);
    }
  }
}

/** A connection that has just come back may fail a few times more. */
const persist =
  <T>() =>
  (source: Observable<T>) =>
    source.pipe(
      retry({ count: 4, delay: (_, attempt) => patience(attempt) }),
      catchError(() => of(undefined)),
    );

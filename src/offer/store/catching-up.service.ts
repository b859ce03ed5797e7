import { HttpErrorResponse } from '@angular/common/http';
import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  EMPTY,
  type MonoTypeOperatorFunction,
  type Observable,
  catchError,
  defer,
  distinctUntilChanged,
  filter,
  from,
  interval,
  map,
  merge,
  mergeMap,
  of,
  retry,
  skip,
  switchMap,
  tap,
  throwError,
} from 'rxjs';
import type { Match } from '../../records/match.model';
import { inSlices } from '../../core/live/in-slices';
import { VisibilityService } from '../../core/live/visibility.service';
import { WebsocketService } from '../../core/live/websocket.service';
import { backoff } from '../../core/requests/backoff';
import { markFresh, marketFreshness, matchFreshness, newMoment } from './freshness';
import { MatchStore } from './match-store.service';
import { marketDiffers, matchDiffers, updateMatch } from './live-changes';
import type { MatchList } from './match-list';
import { MatchesReads } from './matches-reads.service';
import { StaleMatches } from './stale-matches.service';

/** How many matches are reloaded in parallel after a lost connection. More would delay the player's own requests. */
const READS_AT_ONCE = 4;

/**
 * After a lost connection, reloads the lists and matches that are in use. Live updates contain only changes, and missed
 * updates aren't repeated.
 */
@Service()
export class CatchingUp {
  private readonly store = inject(MatchStore);
  private readonly reads = inject(MatchesReads);
  private readonly stale = inject(StaleMatches);

  constructor() {
    const { isLost$, reopened$ } = inject(WebsocketService);
    isLost$.pipe(takeUntilDestroyed()).subscribe(this.stale.isConnectionLost);
    inject(VisibilityService)
      .activityChange()
      .pipe(skip(1), filter(Boolean), takeUntilDestroyed())
      .subscribe(() => this.markAllStale());
    const isWaiting = this.stale.ids.pipe(
      map(({ size }) => size > 0),
      distinctUntilChanged(),
    );
    merge(
      // Reloads the matches in use when the live connection is back, and also when it is lost, because HTTP requests
      // may still return the current odds.
      merge(reopened$, isLost$.pipe(filter(Boolean))).pipe(switchMap(() => this.readFollowedAgain())),
      // Stops waiting for odds that no screen needs any more, so that the connection warning can disappear.
      isWaiting.pipe(
        switchMap((isSo) => (isSo ? interval(1000) : EMPTY)),
        tap(() => this.store.confirm()),
      ),
    )
      .pipe(takeUntilDestroyed())
      .subscribe();
  }

  readAgain(list: MatchList): Observable<unknown> {
    return defer(() => {
      const asked = newMoment();
      return (list.read?.() ?? EMPTY).pipe(tap((answer) => this.takeOverList(list, answer, asked)));
    }).pipe(persist(() => this.store.isFollowed(list)));
  }

  readMatchAgain(id: number): Observable<unknown> {
    return defer(() => {
      const asked = newMoment();
      return this.reads.match(id, true).pipe(
        catchError((error: unknown) => (isUnknown(error) ? of({} as Match) : throwError(() => error))),
        tap((match) => (match.id ? this.takeOverMatch(match, asked) : this.hideMatch(id, asked))),
      );
    }).pipe(
      persist(() => this.store.followedMatches().has(id)),
      tap({
        complete: () => {
          this.store.readAlone.delete(id);
          this.stale.keep((other) => other !== id);
        },
      }),
    );
  }

  /**
   * Updates a list from the server's response. If another screen has filled the list with other matches in the
   * meantime, `isItsAnswer` is false, and no matches are added or removed.
   */
  takeOverList(list: MatchList, answer: Match[], asked: number, isItsAnswer = true): void {
    const known = (id: number): Match | undefined => {
      const match = list.find(id);
      return match && !this.store.unread.has(match) ? match : undefined;
    };
    const matches = list.withArrivals(
      answer.map((incoming) => known(incoming.id) ?? incoming),
      asked,
    );
    const added = isItsAnswer ? answer.filter((incoming) => !known(incoming.id)) : [];
    if (isItsAnswer && (list.isStored || added.length || matches.length !== list.value.length)) {
      list.isStored = false;
      list.next(matches);
    }
    added.forEach((match) => this.store.announceNew(match));
    const takeOver = (incoming: Match): void => {
      const match = list.find(incoming.id);
      if (!match || match === incoming || matchFreshness(match) > asked || !matchDiffers(match, incoming)) return;
      match.primaryMarkets.push(...updateMatch(match, incoming));
      markFresh(match, asked);
      this.store.announceUpdate(match);
    };
    inSlices(answer, takeOver, () => this.store.confirm(...answer));
  }

  /**
   * Marks all odds as unconfirmed when the app returns to the foreground, because they may be hours old. They are
   * reloaded when the live connection opens again.
   */
  private markAllStale(): void {
    this.store.dropUnfollowedLists(0);
    this.doubt(this.followedLists(), this.store.followedMatches());
  }

  private doubt(lists: readonly MatchList[], ids: Iterable<number>): void {
    this.store.readAlone = new Set(ids);
    this.stale.add([...ids, ...lists.flatMap((list) => list.value.map(({ id }) => id))]);
  }

  private followedLists(): MatchList[] {
    return [...this.store.lists.values()].filter((list) => list.read && this.store.isFollowed(list));
  }

  private readFollowedAgain(): Observable<unknown> {
    const lists = this.followedLists();
    const isPage = (id: number) => this.store.marketFollowers.some(({ matchId }) => matchId === id);
    const ids = [...this.store.followedMatches()].filter((id) => isPage(id) || !lists.some((list) => list.find(id)));
    this.doubt(lists, ids);
    return merge(
      ...lists.map((list) => this.readAgain(list)),
      from(ids).pipe(mergeMap((id) => this.readMatchAgain(id), READS_AT_ONCE)),
    );
  }

  /** Hides a match that the sportsbook no longer knows. */
  private hideMatch(id: number, asked: number): void {
    const records = [...this.store.recordsOf(id)];
    if (records.some((record) => matchFreshness(record) > asked)) return;
    for (const match of records) this.store.takeUpdate(match, { ...match, isVisible: false });
  }

  private takeOverMatch(match: Match, asked: number): void {
    const hasLaterUpdate = [...this.store.recordsOf(match.id)].some((record) => matchFreshness(record) > asked);
    if (!hasLaterUpdate) this.store.announceUpdate(match);
    for (const incoming of match.markets ?? []) {
      const market = this.store.markets.find(incoming.id);
      if (!market) this.store.addMarket(incoming);
      else if (marketFreshness(market) <= asked && marketDiffers(market, incoming)) this.store.updateMarket(incoming);
    }
    const listed = new Set(match.markets?.map(({ id }) => id));
    for (const market of this.store.markets.value) {
      const isGone = market.matchId === match.id && market.isVisible && !listed.has(market.id);
      // A market in `pendingMarkets` may be so new that the server's response doesn't contain it yet. Such a market
      // must stay visible.
      if (isGone && marketFreshness(market) <= asked && !this.store.pendingMarkets.has(market.id))
        this.store.updateMarket({ ...market, isVisible: false });
    }
  }
}

const isUnknown = (error: unknown): boolean => error instanceof HttpErrorResponse && error.status === 404;

/**
 * Retries a failed request until it succeeds or its data is no longer needed. A single attempt isn't enough, because
 * the sportsbook may still be down when the device is online again.
 */
const persist = <T>(isWanted: () => boolean): MonoTypeOperatorFunction<T> => {
  const isHopeless = (error: unknown) => !isWanted() || isUnknown(error);
  return (source) =>
    source.pipe(
      retry({ delay: (error, attempt) => (isHopeless(error) ? throwError(() => error) : backoff(attempt)) }),
      catchError(() => EMPTY),
    );
};

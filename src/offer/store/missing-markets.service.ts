import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { EMPTY, type Observable, catchError, exhaustMap, interval, merge, tap } from 'rxjs';
import type { Market } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import { markFresh, markMarketFresh, marketFreshness, matchFreshness, newMoment } from './freshness';
import { MatchStore } from './match-store.service';
import { updateMarket } from './live-changes';
import { MarketsService } from './markets.service';

const PRIMARY_MARKET_INTERVAL_TIME = 3000;
const ADD_MARKET_INTERVAL_TIME = 3000;

/**
 * Loads markets that live updates have mentioned, but that the app doesn't have yet. Live updates contain little more
 * than odds.
 */
@Service()
export class MissingMarkets {
  private readonly store = inject(MatchStore);
  private readonly marketsService = inject(MarketsService);

  constructor() {
    merge(
      interval(PRIMARY_MARKET_INTERVAL_TIME).pipe(exhaustMap(() => this.readPrimaryMarkets())),
      merge(interval(ADD_MARKET_INTERVAL_TIME), this.store.betMarketPending).pipe(
        exhaustMap(() => this.readPendingMarkets()),
      ),
    )
      .pipe(takeUntilDestroyed())
      .subscribe();
  }

  /**
   * Loads the primary markets that are still missing in the store. When the response arrives, the match objects are
   * read from the store again, because the store may have replaced them during the request.
   */
  private readPrimaryMarkets(): Observable<unknown> {
    const { incomplete } = this.store;
    const ids = new Set<number>();
    for (const [matchId, { primaryMarkets }] of incomplete) {
      const records = [...this.store.recordsOf(matchId)];
      const lacking = primaryMarkets.filter(({ id }) => records.some((match) => !hasPrimaryMarket(match, id)));
      if (!lacking.length) incomplete.delete(matchId);
      for (const { id } of lacking) ids.add(id);
    }
    const asked = new Map(incomplete);
    return this.read([...ids], (markets) => {
      for (const [matchId, requestedUpdate] of asked) {
        const update = incomplete.get(matchId) ?? requestedUpdate;
        // The match is complete now, unless a later update has named further markets.
        if (update === requestedUpdate) incomplete.delete(matchId);
        for (const match of this.store.recordsOf(matchId)) {
          for (const market of markets) addPrimaryMarket(match, market, update);
          markFresh(match, matchFreshness(match));
          this.store.announceUpdate(match, true);
        }
      }
    });
  }

  private readPendingMarkets(): Observable<unknown> {
    const { pendingMarkets, markets: storedMarkets, marketUpdater } = this.store;
    const ids = [...pendingMarkets];
    const asked = newMoment();
    return this.read(ids, (markets) => {
      for (const id of ids) pendingMarkets.delete(id);
      for (const market of markets) {
        const bare = storedMarkets.find(market.id);
        if (bare && marketFreshness(bare) > asked) updateMarket(market, bare);
        markMarketFresh(market);
        if (storedMarkets.replace(market)) marketUpdater.next({ action: 'add', visibilityChanged: true, market });
      }
    });
  }

  /**
   * Loads markets and passes them to `take`. A failed request is ignored, because the markets are requested again at
   * the next interval.
   */
  private read(ids: number[], take: (markets: Market[]) => void): Observable<unknown> {
    if (!ids.length) return EMPTY;
    return this.marketsService.getMarketsByIds(ids).pipe(
      tap(take),
      catchError(() => EMPTY),
    );
  }
}

const hasPrimaryMarket = ({ primaryMarkets }: Match, id: number): boolean =>
  primaryMarkets.some((market) => market.id === id);

function addPrimaryMarket(match: Match, market: Market, { primaryMarkets }: Match): void {
  const update = primaryMarkets.find(({ id }) => id === market.id);
  if (!update || hasPrimaryMarket(match, market.id)) return;
  updateMarket(market, update);
  match.primaryMarkets.push(market);
}

import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { EMPTY, type Observable, catchError, exhaustMap, interval, merge, tap } from 'rxjs';
import type { Market } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import { markFresh, markMarketFresh, marketFreshness, matchFreshness, newMoment } from './freshness';
import { HeldMatches } from './held-matches.service';
import { updateMarket } from './live-changes';
import { MarketsService } from './markets.service';

const PRIMARY_MARKET_INTERVAL_TIME = 3000;
const ADD_MARKET_INTERVAL_TIME = 3000;

/**
 * Live news of a market bring little but its odds. This service reads the rest where the app doesn't hold the market
 * yet.
 */
@Service()
export class MissingMarkets {
  private readonly held = inject(HeldMatches);
  private readonly marketsService = inject(MarketsService);

  constructor() {
    merge(
      interval(PRIMARY_MARKET_INTERVAL_TIME).pipe(exhaustMap(() => this.readPrimaryMarkets())),
      merge(interval(ADD_MARKET_INTERVAL_TIME), this.held.betMarketPending).pipe(
        exhaustMap(() => this.readPendingMarkets()),
      ),
    )
      .pipe(takeUntilDestroyed())
      .subscribe();
  }

  /**
   * Reads the primary markets that live news have named and the held matches lack. Lists may be read again meanwhile,
   * so the markets go to the matches that are held by then.
   */
  private readPrimaryMarkets(): Observable<unknown> {
    const { incomplete } = this.held;
    const ids = new Set<number>();
    for (const [matchId, { primaryMarkets }] of incomplete) {
      const holders = [...this.held.holdersOf(matchId)];
      const lacking = primaryMarkets.filter(({ id }) => holders.some((match) => !hasPrimaryMarket(match, id)));
      if (!lacking.length) incomplete.delete(matchId);
      for (const { id } of lacking) ids.add(id);
    }
    const asked = new Map(incomplete);
    return this.read([...ids], (markets) => {
      for (const [matchId, askedNews] of asked) {
        const news = incomplete.get(matchId) ?? askedNews;
        // The match lacks no market any more, unless later news have named further ones.
        if (news === askedNews) incomplete.delete(matchId);
        for (const match of this.held.holdersOf(matchId)) {
          for (const market of markets) addPrimaryMarket(match, market, news);
          markFresh(match, matchFreshness(match));
          this.held.announceUpdate(match, true);
        }
      }
    });
  }

  private readPendingMarkets(): Observable<unknown> {
    const { pendingMarkets, markets: heldMarkets, marketUpdater } = this.held;
    const ids = [...pendingMarkets];
    const asked = newMoment();
    return this.read(ids, (markets) => {
      for (const id of ids) pendingMarkets.delete(id);
      for (const market of markets) {
        const bare = heldMarkets.find(market.id);
        if (bare && marketFreshness(bare) > asked) updateMarket(market, bare);
        markMarketFresh(market);
        if (heldMarkets.replace(market)) marketUpdater.next({ action: 'add', visibilityChanged: true, market });
      }
    });
  }

  /** After a failed read the markets stay missing, and the next tick asks again. */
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
  const news = primaryMarkets.find(({ id }) => id === market.id);
  if (!news || hasPrimaryMarket(match, market.id)) return;
  updateMarket(market, news);
  match.primaryMarkets.push(market);
}

import { Service, inject } from '@angular/core';
import { Subject, filter, forkJoin, map, mergeMap } from 'rxjs';
import { poll } from '../../../core/requests/poll';
import { BaseApiService } from '../../../core/sportsbook/base-api.service';
import { MatchesService } from '../../../offer/store/matches.service';
import type { ResolvedMarket } from '../../../records/market.model';
import type { Match } from '../../../records/match.model';
import { SelectionStatus } from '../../../records/selection-status';
import type { TickerItem } from '../../tv/shared/tv-ticker.component';

/** A market that was just settled, its match and what has won. */
export interface MarketResult extends TickerItem {
  readonly market: ResolvedMarket;
  readonly match: Match;
  readonly selection?: ResolvedMarket['selections'][number];
}

/** Asks for the markets that the sportsbook settled last, for as long as the page lives. */
@Service({ autoProvided: false })
export class MarketResultsBarService extends BaseApiService {
  private readonly matchesService = inject(MatchesService);
  private readonly limit = 10;
  private readonly interval = 10_000;

  /** A failed or empty answer changes nothing. */
  readonly itemsSubject$ = new Subject<MarketResult[]>();

  constructor() {
    super();
    this.url += `${this.offerUrl}markets/recently-resolved?limit=${this.limit}`;
    poll(this.interval, () => this.read()).subscribe((items) => this.itemsSubject$.next(items));
  }

  private read() {
    return this.getMarkets().pipe(
      filter((markets) => Array.isArray(markets) && markets.length > 0),
      mergeMap((markets) => {
        const ids = [...new Set(markets.map(({ matchId }) => matchId))];
        // The sportsbook may have forgotten one of them.
        return forkJoin(ids.map((id) => this.matchesService.getMatch(id).catch(() => undefined))).pipe(
          map((matches) => matches.filter((match) => !!match)),
          map((matches) => markets.flatMap((market, index) => resultOf(market, index, matches))),
        );
      }),
    );
  }

  getMarkets() {
    return this.http.get<ResolvedMarket[]>(this.url);
  }
}

function resultOf(market: ResolvedMarket, key: number, matches: Match[]): MarketResult[] {
  const match = matches.find(({ id }) => id === market.matchId);
  const selection = market.selections.find(({ status }) => status?.label === SelectionStatus.Won);
  return match ? [{ key, market, match, selection }] : [];
}

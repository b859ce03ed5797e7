import { Service, inject } from '@angular/core';
import { Subject, filter, forkJoin, map, mergeMap, tap } from 'rxjs';
import { poll } from '../../../core/requests/poll';
import { BaseApiService } from '../../../core/sportsbook/base-api.service';
import { MatchesService } from '../../../offer/store/matches.service';
import type { ResolvedMarket } from '../../../records/market.model';
import type { Match } from '../../../records/match.model';
import { Stats } from '../../../records/stats.model';
import { SelectionStatus } from '../../../records/selection-status';
import type { TickerItem } from '../../tv/shared/tv-ticker.component';

/** A recently settled market, with its match and the winning selection. */
export interface MarketResult extends TickerItem {
  readonly market: ResolvedMarket;
  readonly match: Match;
  readonly selection?: ResolvedMarket['selections'][number];
}

/** Polls for recently settled markets while the page is open. */
@Service({ autoProvided: false })
export class MarketResultsBarService extends BaseApiService {
  private readonly matchesService = inject(MatchesService);
  private readonly limit = 10;
  private readonly interval = 10_000;
  /** Finished matches from the last response. They no longer change, so they aren't loaded again. */
  private finished: readonly Match[] = [];

  /** Emits the most recently settled markets. Failed and empty responses are ignored. */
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
        // `matchOf` returns undefined if the sportsbook no longer has the match.
        return forkJoin(ids.map((id) => this.matchOf(id))).pipe(
          map((matches) => matches.filter((match) => !!match)),
          tap((matches) => (this.finished = matches.filter(hasFinished))),
          map((matches) => markets.flatMap((market, index) => resultOf(market, index, matches))),
        );
      }),
    );
  }

  private async matchOf(id: number): Promise<Match | undefined> {
    const kept = this.finished.find((match) => match.id === id);
    return kept ?? this.matchesService.getMatch(id).catch(() => undefined);
  }

  getMarkets() {
    return this.http.get<ResolvedMarket[]>(this.url);
  }
}

function hasFinished({ stats: record, sportsGroups }: Match): boolean {
  const stats = new Stats(record);
  stats.getPeriodDependedData(sportsGroups?.[0]?.label ?? '');
  return stats.hasFinished();
}

function resultOf(market: ResolvedMarket, key: number, matches: Match[]): MarketResult[] {
  const match = matches.find(({ id }) => id === market.matchId);
  const selection = market.selections.find(({ status }) => status?.label === SelectionStatus.Won);
  return match ? [{ key, market, match, selection }] : [];
}

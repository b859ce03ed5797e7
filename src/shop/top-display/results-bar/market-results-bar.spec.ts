import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import type { Stats } from '../../../records/stats.model';
import { MatchesService } from '../../../offer/store/matches.service';
import { match } from '../../../offer/store/offer.fixture';
import { type MarketResult, MarketResultsBarService } from './market-results-bar.service';

it("the ticker shows the results of all matches that the sportsbook still has, and doesn't read finished ones again", async () => {
  vi.useFakeTimers();
  const stats = { eventType: 'finished' } as Stats;
  const getMatch = vi.fn(async (id: number) => {
    if (id === 1) throw new Error('404');
    return match(id, id === 2 ? { stats } : {});
  });
  TestBed.overrideProvider(MatchesService, { useFactory: () => ({ getMatch }) });
  TestBed.configureTestingModule({
    providers: [MarketResultsBarService, provideHttpClient(), provideHttpClientTesting()],
  });
  const shown = vi.fn();
  TestBed.inject(MarketResultsBarService).itemsSubject$.subscribe(shown);
  const settled = [1, 2, 3].map((matchId) => ({ name: 'Wynik', matchId, selections: [] }));
  for (const wait of [0, 10_000]) {
    await vi.advanceTimersByTimeAsync(wait);
    TestBed.inject(HttpTestingController)
      .expectOne(({ url }) => url.includes('recently-resolved'))
      .flush(settled);
    await vi.advanceTimersByTimeAsync(0);
  }
  expect(shown.mock.calls.map(([results]) => results.map(({ match: { id } }: MarketResult) => id))).toEqual([
    [2, 3],
    [2, 3],
  ]);
  expect(getMatch.mock.calls.flat()).toEqual([1, 2, 3, 1, 3]);
  vi.useRealTimers();
});

import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { MatchesService } from '../../../offer/store/matches.service';
import { match } from '../../../offer/store/offer.fixture';
import { MarketResultsBarService } from './market-results-bar.service';

it('shows the other results when the sportsbook has forgotten a match', async () => {
  const getMatch = async (id: number) => (id === 1 ? Promise.reject(new Error('404')) : match(id));
  TestBed.overrideProvider(MatchesService, { useFactory: () => ({ getMatch }) });
  TestBed.configureTestingModule({
    providers: [MarketResultsBarService, provideHttpClient(), provideHttpClientTesting()],
  });
  const shown = vi.fn();
  TestBed.inject(MarketResultsBarService).itemsSubject$.subscribe(shown);
  const settled = [1, 2].map((matchId) => ({ name: 'Wynik', matchId, selections: [] }));
  const read = await vi.waitFor(() =>
    TestBed.inject(HttpTestingController).expectOne(({ url }) => url.includes('recently-resolved')),
  );
  read.flush(settled);
  await vi.waitFor(() => expect(shown).toHaveBeenCalledOnce());
  expect(shown).toHaveBeenCalledWith([expect.objectContaining({ market: settled[1] })]);
});

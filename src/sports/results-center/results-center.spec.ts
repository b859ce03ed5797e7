/*
 * Runs the list of settled matches with a real router and the real results service, and answers
 * its requests by hand. Each test opens an address, answers the newest request, then compares the
 * rows, the links or the request parameters. The order matters: rows are read after an answer to
 * see new data, and before it to see what is shown meanwhile.
 */
import { registerLocaleData } from '@angular/common';
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import pl from '@angular/common/locales/pl';
import { LOCALE_ID } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { of } from 'rxjs';
import { ResultsService } from '../../offer/store/results.service';
import { SportsGroupsService } from '../../offer/store/sports-groups.service';
import { MyBetsFiltersService } from '../../ui/lists/my-bets-filters.service';
import { ResultsMatchesComponent } from './results-matches.component';

// Dates can't be formatted for "pl" until its locale data is registered.
registerLocaleData(pl);
/**
 * Close to midnight, so a conversion to local time would show. One hour east of GMT, this would be
 * 00:05 on 15 March.
 */
const date = '2027-03-14T23:05:00Z';
/**
 * The three forms of a match: two participants, one participant, and only a name.
 */
const rows = [
  { id: 1, participants: { home: 'Żubry (K)', away: 'Fala' }, region: 'Polska', date },
  { id: 2, participants: { home: 'Wyścig' }, region: 'Polska', date },
  { id: 3, name: 'Losowanie', date },
];

async function setUp(address: string, type?: string) {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: ':id/:sportsGroupName', component: ResultsMatchesComponent, data: { type } }]),
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: SportsGroupsService, useValue: { getFlattenedData: () => of([]) } },
      { provide: LOCALE_ID, useValue: 'pl' },
    ],
  });
  // In the app the frame of the section sets this. Here the route opens the list without the
  // frame.
  TestBed.inject(ResultsService).itemsPerPage = 20;
  const harness = await RouterTestingHarness.create(address);
  const http = TestBed.inject(HttpTestingController);
  // Answers the newest open request for matches and returns its sport and date limits as they were
  // sent.
  const answer = async (matches: object[]) => {
    // Also takes the found requests off the open list, so the next call sees only later ones.
    const requests = http.match(({ url }) => url.includes('matches/'));
    const { request } = requests.at(-1)!;
    requests.at(-1)!.flush(matches, { headers: { 'Content-Range': `0-59/${matches.length}` } });
    // Lets the promises that wait for the response finish before the view is rendered again.
    await new Promise((resolve) => setTimeout(resolve));
    harness.detectChanges();
    return ['sport_id', 'date_from', 'date_to'].map((name) => request.params.get(name));
  };
  const texts = () =>
    [...harness.routeNativeElement!.querySelectorAll('tbody tr')].map((row) =>
      [...row.querySelectorAll('td')].map((cell) => cell.textContent.replace(/\s+/g, ' ').trim()).join('|'),
    );
  // Decoded because the browser form of "zubry k" contains an escaped space.
  const links = () =>
    [...harness.routeNativeElement!.querySelectorAll('tbody a')].map((link) => decodeURI(link.getAttribute('href')!));
  return { harness, answer, texts, links };
}

describe('ResultsMatchesComponent', () => {
  it('shows times in GMT+0 and leads to each match by its participants', async () => {
    const { answer, texts, links } = await setUp('/5/tenis');
    await answer(rows);
    expect(texts()).toEqual([
      'Żubry (K) vs Fala|Polska|23:05 14.03.2027',
      'Wyścig|Polska|23:05 14.03.2027',
      '||23:05 14.03.2027',
    ]);
    // The third row shows no name in the table, yet its link is still built from the name.
    const words = ['1/tenis/zubry k-vs-fala', '2/tenis/wyscig', '3/tenis/losowanie'];
    expect(links()).toEqual(words.map((path) => `/pl/wyniki/5/${path}`));
  });

  it('shows virtual matches by their names', async () => {
    const { answer, texts, links } = await setUp('/7/wirtualny', 'virtual');
    await answer(rows.slice(2));
    expect([texts(), links()]).toEqual([
      ['Losowanie|23:05 14.03.2027'],
      ['/pl/wyniki/wirtualne/7/3/wirtualny/losowanie'],
    ]);
  });

  it('shows matches that were settled while the app was in the background', async () => {
    const { answer, texts } = await setUp('/7/wirtualny', 'virtual');
    await answer(rows.slice(2));
    // The first event finds the page hidden and the second finds it visible, as when a user leaves
    // the app and returns.
    vi.spyOn(document, 'hidden', 'get').mockReturnValueOnce(true).mockReturnValue(false);
    document.dispatchEvent(new Event('visibilitychange'));
    document.dispatchEvent(new Event('visibilitychange'));
    // The old row stays on screen until the new request is answered.
    expect(texts()).toHaveLength(1);
    await answer([{ id: 4, name: 'Finał', date }, ...rows.slice(2)]);
    expect(texts()).toEqual(['Finał|23:05 14.03.2027', 'Losowanie|23:05 14.03.2027']);
  });

  it('shows the matches of the chosen days, and starts without dates or matches for another sport', async () => {
    const { harness, answer, texts } = await setUp('/5/tenis');
    expect(await answer(rows)).toEqual(['5', '', '']);
    const filters = TestBed.inject(MyBetsFiltersService);
    filters.hide();
    // The second date is not valid and must be sent as no limit.
    filters.apiAdditionalFilter({ dateFromValue: '2027-03-01T00:00:00Z', dateToValue: 'wczoraj' });
    expect(await answer(rows)).toEqual(['5', '2027-03-01T00:00:00.000Z', '']);

    // Only the parameters change, so the router keeps the component. The rows of sport 5 must be
    // gone even before the answer, and its dates must not be sent for sport 6.
    await harness.navigateByUrl('/6/dart');
    expect(texts()).toEqual([]);
    expect(await answer([])).toEqual(['6', '', '']);
  });
});

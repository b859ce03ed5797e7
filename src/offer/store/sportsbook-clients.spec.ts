import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { environment } from '../../environments/environment';
import { CalendarService } from './calendar.service';
import { ClientService } from '../../session/client.service';
import { PlayerSession } from '../../session/player-session';
import { ResultsService } from './results.service';
import { outcome } from '../../core/requests/command';
import { SettingsService } from '../../core/sportsbook/settings.service';

const GATEWAY = environment.gatewaysUrl.sportsBookApi;
const failure = new ProgressEvent('error');

describe('sportsbook clients', () => {
  let backend: HttpTestingController;

  beforeEach(() => {
    vi.useFakeTimers();
    TestBed.configureTestingModule({
      providers: [provideHttpClient(), provideHttpClientTesting()],
    });
    backend = TestBed.inject(HttpTestingController);
  });
  afterEach(() => {
    backend.verify();
    vi.useRealTimers();
  });

  it('reads the settings once, and again after a failure', async () => {
    const settings = TestBed.inject(SettingsService);
    const read = () => backend.expectOne(`${GATEWAY}_api/v1/system/settings/`);
    const failed = settings.getSettings();
    read().error(failure);
    await expect(failed).rejects.toEqual(expect.any(String));

    const first = settings.getSettings();
    read().flush({ oddsFormat: 'decimal' });
    const held = await first;
    expect(await settings.getSettings()).toBe(held);
    void settings.getSettings(true);
    const forced = read();
    expect(forced.request.headers.get('X-Terminal-Name')).toBe('');
    expect(forced.request.headers.get('Accept-Language')).toBe('pl,pl;q=0.5');
    expect(forced.request.withCredentials).toBe(true);
  });

  it("never gives one player another's record", async () => {
    const client = TestBed.inject(ClientService);
    const session = TestBed.inject(PlayerSession);
    const answer = (method: string, code?: string) =>
      backend.expectOne({ method, url: `${GATEWAY}_v1/clients/me` }).flush({ balance: { bonus_code: code } });
    const codeRead = async (read: ReturnType<ClientService['getClient']>) => (await read).balance.bonus_code;

    const late = client.getClient();
    session.change('a');
    await expect(late).rejects.toEqual(expect.any(String));
    expect(backend.expectOne(`${GATEWAY}_v1/clients/me`).cancelled).toBe(true);
    const own = client.getClient();
    answer('GET', 'a');
    expect(await codeRead(own)).toBe('a');
    expect(await codeRead(client.getClient())).toBe('a');

    session.change('b');
    const other = client.getClient();
    answer('GET', 'b');
    expect(await codeRead(other)).toBe('b');

    outcome(client.setOddsChange('accept_any')).subscribe();
    answer('PUT');
    void client.getClient();
    answer('GET');
  });

  describe('block paging', () => {
    let results: ResultsService;
    const rows = (first: number, count: number) => Array.from({ length: count }, (_, at) => ({ id: first + at }));
    const answer = (range: string, first: number, count: number) => {
      const read = backend.expectOne(({ url }) => url.endsWith('results-center/matches/'));
      expect(read.request.headers.get('Range')).toBe(range);
      read.flush(rows(first, count), { headers: { 'Content-Range': `${range.slice(1)}/105` } });
    };
    const shown = () => results.pagedMatches().map(({ id }) => id);

    beforeEach(() => {
      results = TestBed.inject(ResultsService);
      backend.expectOne(`${GATEWAY}_api/v1/results-center/sports/`).flush([]);
      results.itemsPerPage = 20;
    });

    it('reads blocks of 60 and cuts pages out of them', async () => {
      const first = results.getMatchesPage(0);
      expect(results.isLoading()).toBe(true);
      answer('=0-59', 0, 60);
      await first;
      expect([shown()[0], shown().length, results.totalItemsCount, results.isLoading()]).toEqual([0, 20, 105, false]);
      await results.getMatchesPage(2);
      expect(shown()[0]).toBe(40);
      const fifth = results.getMatchesPage(5);
      answer('=60-119', 60, 45);
      await fifth;
      expect(shown()).toEqual([100, 101, 102, 103, 104]);
    });

    it('keeps the page when a read fails, and asks again', async () => {
      const first = results.getMatchesPage(0);
      answer('=0-59', 0, 60);
      await first;
      const failed = results.getMatchesPage(3);
      backend.expectOne(({ url }) => url.endsWith('matches/')).error(failure);
      await expect(failed).rejects.toEqual(expect.any(String));
      expect([shown()[0], results.isLoading()]).toEqual([0, false]);
      await results.getMatchesPage(1);
      expect(shown()[0]).toBe(20);
      const again = results.getMatchesPage(3);
      answer('=60-119', 60, 45);
      await again;
      expect(shown()[0]).toBe(60);
    });

    it('shows the page asked for last, whichever answer comes last', async () => {
      const far = results.getMatchesPage(3);
      const slow = backend.expectOne(({ url }) => url.endsWith('matches/'));
      const near = results.getMatchesPage(0);
      answer('=0-59', 0, 60);
      await near;
      slow.flush(rows(60, 45));
      await far;
      expect(shown()[0]).toBe(0);
    });

    it('reads a list again when the other one was shown in between', async () => {
      const matches = results.getAllMatches();
      answer('=0-59', 0, 60);
      await matches;
      results.matchId = 7;
      const selections = results.getAllSelections();
      backend.expectOne(`${GATEWAY}_api/v1/results-center/selections/?match_id=7`).flush([{ name: 'a' }]);
      await selections;
      results.groupType = 'virtual';
      expect(results.pagedSelections()).toEqual([]);
      results.groupType = undefined;
      const back = results.getMatchesPage(1);
      answer('=0-59', 0, 60);
      await back;
      expect(shown()[0]).toBe(20);
    });

    it('needs to know the page size', async () => {
      results.itemsPerPage = undefined;
      await expect(results.getMatchesPage(0)).rejects.toThrow('define itemsPerPage in service');
    });
  });

  it('requests a calendar day from the present time of day on, and collects the options of its filters', async () => {
    const calendar = TestBed.inject(CalendarService);
    calendar.itemsPerPage = 20;
    calendar.filters = { 'calendar.filter.region': 'poland', 'calendar.filter.competition': [5, 10] };
    const place = (region: string) => [
      { id: 5, name: 'Piłka', label: 'football' },
      { id: 1, name: 'Liga', label: region },
    ];
    vi.setSystemTime('2027-03-15T10:02:31Z');
    const day = calendar.setDay(1);
    const asked = backend.expectOne(({ url }) => url.endsWith('calendar/'));
    expect(Object.fromEntries(asked.request.params.keys().map((key) => [key, asked.request.params.get(key)]))).toEqual({
      date_from: '2027-03-16T10:05:00.000Z',
      date_to: '2027-03-17T10:05:00.000Z',
      region: 'poland',
      sports_groups_ids: '5,10',
    });
    asked.flush([
      { id: 1, date: '2027-03-16T20:00:00Z', sportsGroups: place('b') },
      { id: 2, date: '2027-03-16T12:00:00Z', sportsGroups: place('a') },
    ]);
    await day;
    expect(calendar.pagedMatches().map(({ id }) => id)).toEqual([2, 1]);
    expect(calendar.allRegions()).toEqual([{ code: 'a', name: 'Liga' }, { code: 'b', name: 'Liga' }]); // prettier-ignore
    expect(calendar.allCompetitions()).toEqual([{ code: 5, name: 'Piłka' }]);
  });
});

import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, type ParamMap, convertToParamMap } from '@angular/router';
import { BehaviorSubject, NEVER, Subject, defer } from 'rxjs';
import { type FoundMatch, MatchesService } from '../../offer/store/matches.service';
import { market, match, selection } from '../../offer/store/offer.fixture';
import { RecordList } from '../../offer/store/record-list';
import { sortMarketsByGroup } from '../../offer/store/sort-markets';
import { DisplayLink } from '../../session/ports';
import type { Market } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import type { MarketUpdateEvent, MatchUpdateEvent } from '../../records/offer-updates.model';
import type { StatsRecord } from '../../records/stats.model';
import { NavigationService } from '../../session/navigation/navigation.service';
import { SoftnetService } from '../visualizations/softnet.service';
import { SingleMatchTerminalViewComponent } from './single-match-terminal-view.component';
import { SingleMatchViewComponent } from './single-match-view.component';

const inGroup = (id: number, group: number, more: Partial<Market> = {}) =>
  market(id, [selection(id * 10)], { order: group, marketGroup: { id: group, name: `group ${group}` }, ...more });
const chess = [{ id: 9, name: 'Szachy', label: 'chess' }];
const threeGroups = () => [inGroup(1, 1), inGroup(2, 2), inGroup(3, 3)];

afterEach(() => localStorage.clear());

/** Opens the page of match 1. The server hasn't responded yet. */
function setUp({ address = '1', stored = '', component = SingleMatchViewComponent } = {}) {
  if (stored) localStorage.setItem('single-match', JSON.stringify({ firstSliderLabel: stored }));
  const channels: string[] = [];
  const answers = new Map<number, Subject<Match>>();
  const markets = new RecordList<Market>();
  const found: FoundMatch = { state: 'unreachable' };
  const offer = {
    markets,
    matchUpdater: new Subject<MatchUpdateEvent>(),
    marketUpdater: new Subject<MarketUpdateEvent>(),
    wsService: { opened$: new Subject<void>() },
    sortMarketsByGroup,
    getMatchSubject: () => NEVER,
    subscribeChannel: (name: string, id: number) => channels.push(`${name}_${id}`),
    unsubscribeChannel: (name: string, id: number) => channels.splice(channels.indexOf(`${name}_${id}`), 1),
    findMatch: vi.fn(async (): Promise<FoundMatch> => found),
    matchSubscription: (id: number) =>
      defer(() => {
        const answer = new Subject<Match>();
        answers.set(id, answer);
        return answer;
      }),
  };
  const params = new BehaviorSubject<ParamMap>(convertToParamMap({ id: address }));
  const navigateTo404 = vi.fn();
  TestBed.overrideProvider(MatchesService, { useFactory: () => offer });
  TestBed.overrideProvider(SoftnetService, { useFactory: () => ({ initialize: async () => undefined }) });
  TestBed.configureTestingModule({
    providers: [
      { provide: ActivatedRoute, useValue: { paramMap: params } },
      { provide: NavigationService, useValue: { navigateTo404 } },
    ],
  });
  const fixture = TestBed.createComponent(component);
  const element = fixture.nativeElement as HTMLElement;
  const text = (part: string) => element.querySelector(part)?.textContent?.replace(/\s+/g, ' ').trim();
  return {
    ...{ answers, channels, fixture, markets, navigateTo404, offer, text },
    go: (id: string) => params.next(convertToParamMap({ id })),
    answer: async (record: Match) => {
      markets.next(record.markets ?? []);
      answers.get(record.id)!.next(record);
      await fixture.whenStable();
    },
    announce: async (changes: Partial<Match>) => {
      offer.matchUpdater.next({ action: 'update', match: match(1, changes) });
      await fixture.whenStable();
    },
    /** Changes the visibility of markets as the store does. */
    setVisible: async (isVisible: boolean, ...ids: number[]) => {
      for (const id of ids) {
        const changed = markets.find(id)!;
        changed.isVisible = isVisible;
        offer.marketUpdater.next({ action: 'update', visibilityChanged: true, market: changed });
      }
      await fixture.whenStable();
    },
    tap: async (name: string) => {
      const buttons = [...element.querySelectorAll('button')];
      buttons.find((one) => one.textContent?.includes(name) || one.ariaLabel === name)!.click();
      await fixture.whenStable();
    },
    status: () => {
      const parts = [...element.querySelector('.status')!.children].map((part) => part.textContent!.trim());
      return parts.filter(Boolean).join(' ');
    },
    views: () =>
      [...element.querySelectorAll('.qv-board-top button')]
        .map((button) => button.getAttribute('aria-label')! + (button.classList.contains('is-active') ? '*' : ''))
        .join(),
    tabs: () => [...element.querySelectorAll('[role=tab]')].map((tab) => tab.textContent!.trim().at(-1)).join(''),
    /** The number of the active tab and the name of the market below it. */
    shown: () => [text('[role=tab].is-active')?.at(-1), text('market-item h2')].join(),
  };
}

describe('SingleMatchViewComponent', () => {
  it('keeps the group of markets on screen when other groups close and open', async () => {
    const page = setUp();
    await page.answer(match(1, { markets: threeGroups() }));
    expect(page.shown()).toBe('1,1');
    await page.tap('group 2');
    const item = page.fixture.nativeElement.querySelector('market-item');
    await page.setVisible(false, 1);
    expect([page.tabs(), page.shown()]).toEqual(['23', '2,2']);
    await page.setVisible(true, 1);
    expect([page.tabs(), page.shown()]).toEqual(['123', '2,2']);
    // The market's element hasn't been replaced, so the page hasn't moved.
    expect(page.fixture.nativeElement.querySelector('market-item')).toBe(item);

    await page.setVisible(false, 2);
    expect(page.shown()).toBe('3,3');
    await page.setVisible(false, 1, 3);
    expect([page.tabs(), page.text('[role=status]')]).toEqual(['', 'Teraz nie ma otwartych zakładów na ten mecz.']);
    await page.setVisible(true, 1, 2, 3);
    expect(page.shown()).toBe('3,3');
  });

  it('shows the chosen group of markets again after a step back', async () => {
    const page = setUp();
    await page.answer(match(1, { markets: threeGroups() }));
    await page.tap('group 2');
    page.fixture.destroy();
    const again = TestBed.createComponent(SingleMatchViewComponent);
    await page.answer(match(1, { markets: threeGroups() }));
    await again.whenStable();
    expect(again.nativeElement.querySelector('[role=tab].is-active').textContent).toContain('group 2');
  });

  it('offers markets that the store adds later, and none of a hidden match', async () => {
    const page = setUp();
    await page.answer(match(1, { markets: [inGroup(1, 1)] }));
    page.markets.add(inGroup(4, 4));
    await page.setVisible(true, 4);
    expect(page.tabs()).toBe('14');
    await page.announce({ isVisible: false });
    expect([page.tabs(), page.status()]).toEqual(['', '']);
    await page.announce({ isVisible: false, stats: { eventType: 'finished' } });
    expect(page.status()).toBe('zakończony');
  });

  it.each<{ stored?: string; record: Partial<Match>; views: string }>([
    { record: { isLive: true }, views: 'Wynik,Statystyki*,Wizualizacja' },
    { record: { isLive: true }, stored: 'medium', views: 'Wynik,Statystyki,Wizualizacja*' },
    { record: { isLive: true, sportsGroups: chess }, stored: 'medium', views: 'Wynik,Statystyki*' },
    { record: { isLive: true, scoreframeId: 1 }, views: 'Wynik,Statystyki*,Wizualizacja' },
    { record: { isLive: true, livescoreproId: 1 }, stored: 'medium', views: 'Wynik,Statystyki,Wizualizacja*' },
    { record: { isLive: true, scoreframeId: 1 }, stored: 'short', views: 'Wynik*,Statystyki,Wizualizacja' },
    { record: { isLive: false, isPre: true, scoreframeId: 1 }, views: 'Wynik*,Wizualizacja' },
    { record: { isLive: false, isPre: true }, stored: 'full', views: 'Wynik' },
  ])('opens $record with the stored view "$stored": $views', async ({ stored, record, views }) => {
    const page = setUp({ stored });
    await page.answer(match(1, record));
    expect(page.views()).toBe(views);
    expect(page.text('scoreboard')).toBeTruthy();
  });

  it('remembers the chosen view for all matches', async () => {
    const page = setUp();
    await page.answer(match(1));
    await page.tap('Wynik');
    expect(page.text('.details')).toContain('VS');
    page.go('2');
    await page.answer(match(2));
    expect(page.views()).toBe('Wynik*,Statystyki,Wizualizacja');
  });

  it.each([
    { stored: '', views: 'Wynik,Statystyki*' },
    { stored: 'short', views: 'Wynik*,Statystyki' },
  ])('chooses the view again when the match begins, with "$stored" stored', async ({ stored, views }) => {
    const page = setUp({ stored });
    const record = match(1, { isLive: false, isPre: true, sportsGroups: chess });
    await page.answer(record);
    expect(page.views()).toBe('Wynik*');
    // As in the app, the match object itself is changed before the update is sent.
    record.isLive = true;
    await page.announce({ stats: { score: '0:0' } });
    expect(page.views()).toBe(views);
  });

  it.each<[string, StatsRecord | undefined, string]>([
    ['football', { period: 2, currentMinute: 67 }, '2 połowa 67` na żywo'],
    ['tennis', { period: 0 }, 'na żywo'],
    ['football', { period: 5 }, 'zakończony'],
    ['football', { period: 7, eventType: 'period', score: '1:1' }, 'karne na żywo'],
    ['football', { period: 1, eventType: 'period' }, '1 połowa połowa na żywo'],
    ['basketball', { period: 3, eventType: 'period' }, '2 kwarta połowa na żywo'],
    ['basketball', { period: 1, eventType: 'period' }, '1 kwarta Przerwa na żywo'],
    ['ice-hockey', { period: 4, extraTimeScore: '1:0' }, 'dogrywka 1:0 na żywo'],
    ['baseball', { period: 11 }, 'dodatkowy inning na żywo'],
    ['handball', { period: 3 }, 'na żywo'],
    ['chess', { period: 3 }, '3 na żywo'],
    ['chess', undefined, 'na żywo'],
  ])('shows the state of a %s match with %o as "%s"', async (label, stats, expected) => {
    const page = setUp();
    await page.answer(match(1, { stats, sportsGroups: [{ id: 5, name: label, label }] }));
    expect(page.status()).toBe(expected);
  });

  it('takes bets on a match that goes on beyond the usual end of its sport', async () => {
    const page = setUp();
    const snooker = [{ id: 8, name: 'Snooker', label: 'snooker' }];
    await page.answer(match(1, { stats: { period: 8 }, sportsGroups: snooker, markets: [inGroup(1, 1)] }));
    expect([page.status(), page.tabs()]).toEqual(['na żywo', '1']);
    await page.setVisible(false, 1);
    expect(page.status()).toBe('zakończony');
    // A finished match may still have visible markets that wait to be settled. The page must not show them.
    await page.setVisible(true, 1);
    await page.announce({ stats: { eventType: 'finished' } });
    expect([page.status(), page.tabs()]).toEqual(['zakończony', '']);
  });

  it('subscribes to the channels of its own match only, and unsubscribes from all of them', async () => {
    const page = setUp();
    await page.answer(match(1));
    expect(page.channels).toEqual(['markets_1', 'matches_500']);
    page.go('2');
    expect(page.channels).toEqual([]);
    expect(page.text('.details')).toBeTruthy();
    page.go('3');
    expect(page.answers.get(2)!.observed).toBe(false);
    await page.answer(match(3, { sportsGroups: [] }));
    expect(page.channels).toEqual(['markets_3']);
    page.fixture.destroy();
    expect(page.channels).toEqual([]);
  });

  it('reads the match again when the connection is back', async () => {
    const page = setUp();
    page.answers.get(1)!.error(new HttpErrorResponse({ status: 0 }));
    page.offer.wsService.opened$.next();
    await page.answer(match(1));
    expect(page.text('.details')).toBeTruthy();
    expect(page.navigateTo404).not.toHaveBeenCalled();
  });

  it.each<[string, (page: ReturnType<typeof setUp>) => void]>([
    ['is unknown', (page) => page.answers.get(1)!.error(new HttpErrorResponse({ status: 404 }))],
    ['is empty', (page) => page.answers.get(1)!.next({} as Match)],
    [
      'is unknown by its whole address',
      (page) => {
        page.offer.findMatch.mockResolvedValueOnce({ state: 'unknown' });
        page.answers.get(1)!.next(match(1));
      },
    ],
  ])('leads to "/404" when the match %s', async (_, answer) => {
    const page = setUp({ address: '1x' });
    answer(page);
    await vi.waitFor(() => expect(page.navigateTo404).toHaveBeenCalledOnce());
  });
});

it("shows a match's tracker on a terminal's top display until the match has none or the page closes", async () => {
  const sent: unknown[] = [];
  const send = (text: string) => sent.push(JSON.parse(text));
  TestBed.overrideProvider(DisplayLink, { useFactory: () => ({ send }) });
  const page = setUp({ component: SingleMatchTerminalViewComponent });
  await page.answer(match(1, { isLive: true, scoreframeId: 7 }));
  expect(sent).toEqual([]);
  page.go('2');
  await page.answer(match(2, { isLive: true, livescoreproId: 7 }));
  await page.announce({ id: 2, stats: { score: '1:0' } });
  expect(sent.splice(0)).toMatchObject([{ action: 'match', data: { match: { id: 2, livescoreproId: 7 } } }]);
  page.go('3');
  await page.answer(match(3, { isLive: false, isPre: true, scoreframeId: 8 }));
  await page.announce({ id: 3 });
  expect(sent.splice(0)).toMatchObject([{ action: 'match' }, { action: 'video' }]);
  page.fixture.destroy();
  expect(sent).toEqual([{ action: 'video' }]);
});

it("forgets a customer's choice of view before the next customer uses the terminal", async () => {
  TestBed.overrideProvider(DisplayLink, { useFactory: () => ({ send: () => undefined }) });
  const open = async () => {
    const page = setUp({ component: SingleMatchTerminalViewComponent, stored: 'short' });
    await page.answer(match(1, { sportsGroups: chess }));
    return page;
  };
  const page = await open();
  await page.tap('Wynik');
  expect(page.views()).toBe('Wynik*,Statystyki');
  TestBed.resetTestingModule();
  expect((await open()).views()).toBe('Wynik,Statystyki*');
});

it("gives a terminal's top display the live tracker at the start of the match, and only then", async () => {
  const sent: { data?: { match: Partial<Match> } }[] = [];
  const send = (text: string) => sent.push(JSON.parse(text) as (typeof sent)[number]);
  TestBed.overrideProvider(DisplayLink, { useFactory: () => ({ send }) });
  const page = setUp({ component: SingleMatchTerminalViewComponent });
  const record = match(1, { isLive: false, isPre: true, scoreframeId: 7 });
  await page.answer(record);
  await page.announce({ isLive: false, isPre: true, scoreframeId: 7 });
  // As in the app, the match object itself is changed before the update is sent.
  const live = Object.assign(record, { isLive: true, isPre: false, livescoreproId: 8 });
  await page.announce(live);
  await page.announce({ ...live, stats: { score: '1:0' } });
  await page.announce({ ...live, livescoreproId: undefined });
  expect(sent.map(({ data }) => data?.match.isLive)).toEqual([false, true]);
  expect(page.views()).toContain('Wizualizacja');
});

it("shows the app's own picture of a match that has no tracker any more when it starts", async () => {
  const page = setUp({ stored: 'medium' });
  await page.answer(match(1, { isLive: false, isPre: true, scoreframeId: 7 }));
  const box = () => page.fixture.nativeElement.querySelector('visualizations');
  const before = box();
  await page.announce({ scoreframeId: 7 });
  expect(page.views()).toBe('Wynik,Statystyki,Wizualizacja*');
  expect(box()).not.toBe(before);
});

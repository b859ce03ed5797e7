/*
 * Tests the list of matches from its data source to the rendered rows, with the server and the
 * store replaced by subjects. `start` renders the list and returns helpers that deliver stored
 * matches, server answers and live updates, and that read the visible rows back. The list must
 * have been started before a helper is used, because the callbacks in `options` are captured when
 * it asks for its source. Each helper that delivers data waits for a few frames, since regrouping
 * may be postponed.
 */
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, provideRouter } from '@angular/router';
import { Subject, of } from 'rxjs';
import { MatchesListService } from '../store/matches-list.service';
import { MatchesService } from '../store/matches.service';
import { PickedSelections } from '../odds/picked-selections';
import { PrimaryMarketTypesService } from '../store/primary-market-types.service';
import { SortMatchesService } from '../store/sort-matches.service';
import { TimeFiltersService } from '../store/time-filters.service';
import { MarketSelectService } from '../markets-list/market-select.service';
import type { BetslipSelection } from '../odds/betslip-selection.model';
import type { Match } from '../../records/match.model';
import type { MatchesListOptions } from '../store/matches-list-options.model';
import type { MatchUpdateEvent } from '../../records/offer-updates.model';
import { SingleMatchViewService } from '../addresses/single-match-view.service';
import { MatchesListComponent } from './matches-list.component';

const FOOTBALL = { id: 5, name: 'Piłka nożna', label: 'football' };
/**
 * URL fragment with which a list that has a single match opens that match's page by itself.
 */
const JUMP = 'navFromSingleSportsGroup';
const TENNIS = { id: 10, name: 'Tenis', label: 'tennis' };

/** A live match whose home side is named after its id, such as "H4". */
function match(id: number, more: Partial<Match> = {}): Match {
  // Odd ids share league 501 and even ids share league 500, so the matches 1 and 3 are in one
  // league and 2 and 4 in the other.
  const league = { id: 500 + (id % 2), name: `Liga ${id % 2}`, label: `liga-${id % 2}` };
  // The odds reveal the column: market 1 shows 1.5 and market 2 shows 2.5. For match 1, the first
  // market has the id 11 and its selection the id 101.
  const market = (column: number) => ({
    id: id * 10 + column,
    primaryColumn: column,
    isVisible: true,
    selections: [{ id: id * 100 + column, name: '1', rate: { decimal: column + 0.5, fractional: '' } }],
  });
  // The id becomes the last digit of the hour, so match 4 starts at 14:00 UTC. Ids must therefore
  // be single digits, and a higher id means a later start and a higher rank.
  return {
    id,
    isLive: true,
    isVisible: true,
    date: `2026-03-14T1${id}:00:00Z`,
    rank: id,
    participants: { home: `H${id}`, away: `A${id}` },
    group: FOOTBALL,
    sportsGroups: [FOOTBALL, { id: 50, name: 'Polska', label: 'poland' }, league],
    primaryMarkets: [market(1), market(2)],
    stats: { score: '0:0', currentMinute: 10 },
    ...more,
  } as Match;
}

describe('MatchesListComponent', () => {
  const matchUpdater = new Subject<MatchUpdateEvent>();
  const dropped = new Subject<ReadonlySet<number>>();
  const openMatch = vi.fn();
  // A new `source` is made for each test, whereas `options` is filled only when the list calls
  // `getSource`.
  let source: Subject<Match[]>;
  let options: MatchesListOptions;
  let rereads: Subject<Match[]>;
  let params: { id?: string };
  let fragment: string | null;

  beforeEach(() => {
    localStorage.clear();
    openMatch.mockReset();
    source = new Subject();
    rereads = new Subject();
    // The route's factory reads `params` and `fragment` when the route is first injected, so a
    // test can still change both before it calls `start`.
    params = {};
    fragment = null;
    // Keeps the options so that the tests can call `beforeList` and `readFailed` themselves, as
    // the real source would.
    vi.spyOn(MatchesListService.prototype, 'getSource').mockImplementation((wanted) => {
      options = wanted;
      return source;
    });
    // Looks `rereads` up at each call, so a test can put a new subject there for every read.
    vi.spyOn(MatchesListService.prototype, 'getDefaultDataMatches').mockImplementation(() => rereads);
    const types = () => new Map([1, 2].map((id) => [id, { id, name: `Typ ${id}`, columns: ['1'], hasLine: false }]));
    TestBed.configureTestingModule({
      providers: [
        provideRouter([]),
        { provide: ActivatedRoute, useFactory: () => ({ params: of(params), snapshot: { fragment } }) },
        {
          provide: MatchesService,
          useValue: { matchUpdater, dropped, marketUpdater: new Subject(), getMatchSubject: () => new Subject() },
        },
        { provide: PrimaryMarketTypesService, useValue: { types } },
        { provide: SingleMatchViewService, useValue: { openMatch, addressOf: () => '' } },
      ],
    });
  });
  afterEach(() => vi.restoreAllMocks());

  async function start(inputs: Record<string, unknown> = {}) {
    const fixture = TestBed.createComponent(MatchesListComponent);
    // A test's own inputs come last and override the two defaults.
    for (const [name, value] of Object.entries({ live: true, sortBy: 'group', ...inputs }))
      fixture.componentRef.setInput(name, value);
    const page = fixture.nativeElement as HTMLElement;
    const settle = async () => {
      // The list may postpone its regrouping to the next frame.
      for (let i = 0; i < 3; i++) await new Promise(requestAnimationFrame);
      await fixture.whenStable();
    };
    await settle();
    // A match that isn't visible may keep its element with the `hidden` attribute, so such rows
    // are left out.
    const rows = () => [...page.querySelectorAll<HTMLElement>('match-item')].filter((row) => !row.hidden);
    return {
      page,
      // Counts the matches that the component holds, including those that no row shows.
      held: () => fixture.componentInstance.matches.length,
      settle,
      rows,
      names: () =>
        rows()
          .map((row) => row.querySelector('.qv-side span')!.textContent)
          .join(' '),
      text: () => page.textContent!.replace(/\s+/g, ' ').trim(),
      // Delivers matches as stored ones: `beforeList` gets true before the list arrives. In
      // `answer` it gets false, which marks the list as the server's.
      async stored(...matches: Match[]) {
        options.beforeList!(true);
        source.next(matches);
        await settle();
      },
      async answer(...matches: Match[]) {
        options.beforeList!(false);
        source.next(matches);
        await settle();
      },
      async update(change: Match, action: MatchUpdateEvent['action'] = 'update') {
        matchUpdater.next({ action, match: change });
        await settle();
      },
    };
  }

  it("says that there are no matches only after the server's answer, then shows announced and loaded ones", async () => {
    const list = await start();
    await list.stored();
    // An empty stored list doesn't prove that there are no matches, so the list must go on
    // waiting.
    expect(list.page.querySelector('.qv-preloader')).not.toBeNull();
    await list.answer();
    expect(list.text()).toContain('Przepraszamy, obecnie nie ma meczy "na żywo" w naszej ofercie.');
    await list.update(match(4), 'add');
    expect(list.names()).toBe('H4');
    // A new list replaces the old one, so H4 disappears, and the rows are sorted although the
    // matches arrive as 3, 1, 2.
    await list.stored(match(3), match(1), match(2));
    expect(list.names()).toBe('H1 H2 H3');
    await list.answer();
    expect(list.rows()).toEqual([]);
  });

  it.each([
    { name: 'removes', inputs: {}, held: 1, back: 'add' },
    { name: 'in a top list, which adds no new matches, keeps', inputs: { limit: 15 }, held: 2, back: 'update' },
  ] as const)(
    '$name a match that the store has dropped, and shows it again if it comes back',
    async ({ inputs, held, back }) => {
      const list = await start(inputs);
      await list.answer(match(1), match(2));
      await list.update(match(1, { isVisible: false }));
      dropped.next(new Set([1]));
      // The match is hidden in both cases, so only the number held tells them apart. The top list
      // must keep the match, because it ignores "add" and can get it back only through an
      // "update".
      expect(list.held()).toBe(held);
      await list.update(match(1), back);
      expect(list.names()).toBe('H1 H2');
    },
  );

  it('reports a failed read, and reads again when the page becomes visible again', async () => {
    const list = await start();
    options.readFailed!();
    await list.settle();
    expect(list.page.querySelector('[role=alert]')?.textContent).toBe('Problemy z połączeniem');
    const resume = async (...answer: Match[]) => {
      // A completed subject emits nothing more, so each resume needs a new one, and it must be in
      // place before the events trigger the read.
      rereads = new Subject();
      for (const hidden of [true, false]) {
        // An own property hides the getter that `document` inherits, and it must be configurable
        // to be defined again. The loop ends with false, so the page counts as visible afterwards.
        Object.defineProperty(document, 'hidden', { value: hidden, configurable: true });
        document.dispatchEvent(new Event('visibilitychange'));
      }
      rereads.next(answer);
      rereads.complete();
      await list.settle();
    };
    await resume(match(1));
    expect(list.names()).toBe('H1');
    // Once matches are shown, a failed read must not remove them.
    options.readFailed!();
    await list.settle();
    expect(list.names()).toBe('H1');

    // The server now returns no matches, so the old odds must disappear.
    await resume();
    expect(list.rows()).toEqual([]);
    expect(list.text()).toContain('obecnie nie ma meczy');
  });

  it('drops the old matches when the page changes to another sports group', async () => {
    // Unlike the default route, which emits its parameters once, this subject can change the id
    // while the component stays alive.
    const route = new Subject<{ id: string }>();
    TestBed.overrideProvider(ActivatedRoute, { useValue: { params: route, snapshot: { fragment } } });
    const list = await start();
    route.next({ id: '5' });
    await list.answer(match(1));
    expect(list.names()).toBe('H1');
    route.next({ id: '10' });
    await list.answer();
    expect(list.rows()).toEqual([]);
    expect(list.text()).toContain('obecnie nie ma meczy');
  });

  it('updates a row in place, and groups the list again only when a match comes or goes', async () => {
    // The spy only counts; the real grouping still runs.
    const grouping = vi.spyOn(SortMatchesService.prototype, 'groupMatchesByGroup');
    const list = await start();
    await list.answer(match(1), match(2));
    const [row] = list.rows();
    const groupings = grouping.mock.calls.length;

    await list.update(match(1, { stats: { score: '2:1', currentMinute: 67 } }));
    // `row` was taken before the update, so this also proves that the element was kept. Without
    // spaces, the text is the minute 67, the live label, and each side followed by its goals: H1
    // with 2, A1 with 1.
    expect(row!.querySelector('.to-match')!.textContent!.replace(/\s+/g, '')).toBe('67`nażywoH12A11');
    expect(grouping).toHaveBeenCalledTimes(groupings);

    await list.update(match(2, { isVisible: false }));
    expect(list.rows()).toEqual([row]);
    // Even steps hide the match and odd ones show it, so the last step, 19, leaves it visible.
    for (let i = 0; i < 20; i++) matchUpdater.next({ action: 'update', match: match(2, { isVisible: i % 2 > 0 }) });
    await list.settle();
    expect(list.names()).toBe('H1 H2');
    // All 20 updates arrive within one frame, so the list must not regroup its matches for each of them.
    expect(grouping.mock.calls.length - groupings).toBeLessThanOrEqual(3);
  });

  it('shows the odds of the market in the heading for every league', async () => {
    const list = await start({ sortBy: 'league' });
    const other = match(2);
    // Puts market 2 first, so that a row which took its market by position instead of by
    // `primaryColumn` would show 2.5.
    other.primaryMarkets.reverse();
    await list.answer(match(1), other, match(4, { primaryMarkets: other.primaryMarkets.slice(0, 1) }));
    // The matches are in two leagues, yet the market can be chosen in only one place.
    expect(list.page.querySelectorAll('market-select-modal')).toHaveLength(1);
    const odds = () => list.rows().map((row) => row.querySelector('.to-match + *')!.textContent!.trim());
    // Match 4 has only market 2, so while market 1 is chosen, its row offers a button in place of
    // odds.
    expect(odds()).toEqual(['1.5', '1.5', 'Zagraj teraz']);
    TestBed.inject(MarketSelectService).choose('mmarket-select/0_1_2', 2);
    await list.settle();
    expect(odds()).toEqual(['2.5', '2.5', '2.5']);
  });

  it('shows a new market that replaces another one', async () => {
    const list = await start();
    const record = match(1);
    await list.answer(record);
    const odds = () => list.rows()[0]!.querySelector('.to-match + *')!.textContent!.trim();
    await list.update({ ...record });
    record.primaryMarkets = [];
    // The copy shares the new empty array with `record`, so markets pushed into it later also
    // reach the match sent here.
    await list.update({ ...record });
    expect(odds()).toBe('Zagraj teraz');
    // When the store has loaded the missing market, it adds the market to the existing array instead of creating a new
    // array.
    record.primaryMarkets.push(...match(3).primaryMarkets);
    // Bypasses `update`, which can't pass `primaryMarketsChanged`. The array is the same object as
    // in the last update, so comparing references wouldn't reveal the new markets.
    matchUpdater.next({ action: 'update', match: { ...record }, primaryMarketsChanged: true });
    await list.settle();
    expect(odds()).toBe('1.5');
  });

  it('removes a match from the upcoming ones when it starts', async () => {
    const list = await start({ live: false, sortBy: 'league' });
    await list.answer(match(1, { isLive: false, isPre: true }), match(2, { isLive: false, isPre: true }));
    // Matches from `match` are live by default, so this update means that match 1 has started.
    await list.update(match(1));
    expect(list.names()).toBe('H2');
    await list.update(match(2));
    expect(list.text()).toBe('Lista jest pusta');
  });

  it('leaves a league in its place when its first match ends', async () => {
    const list = await start({ sortBy: 'league' });
    await list.answer(match(1), match(2), match(3));
    // Liga 1 now begins with H3 at 13:00, later than H2 at 12:00 in Liga 0. It must stay on top
    // all the same, so that the leagues don't swap places while someone reads them.
    await list.update(match(1, { isVisible: false }));
    expect(list.names()).toBe('H3 H2');
  });

  // A match is refused if it is hidden, if its sport isn't among those asked for, or if the list
  // has a limit or no groups. A sport that is new to the list is no obstacle.
  it.each([
    { name: 'a match of a listed sport', added: match(4), isTaken: true },
    {
      name: 'a match of a sport that comes into play',
      added: match(4, { sportsGroups: [TENNIS], group: TENNIS }),
      isTaken: true,
    },
    {
      name: 'a match of a sport that was not asked for',
      added: match(4, { sportsGroups: [TENNIS], group: TENNIS }),
      inputs: { sportsGroupsId: [5] },
      isTaken: false,
    },
    { name: 'a hidden match', added: match(4, { isVisible: false }), isTaken: false },
    { name: 'a match to a list of fixed length', added: match(4), inputs: { limit: 10 }, isTaken: false },
    { name: 'a match to a list without groups', added: match(4), inputs: { sortBy: 'date' }, isTaken: false },
    {
      name: "a match of the route's sport",
      added: match(4, { sportsGroups: [TENNIS], group: TENNIS }),
      route: { id: '10' },
      isTaken: true,
    },
  ])('adds $name when it is announced: $isTaken', async ({ added, inputs, route, isTaken }) => {
    // Has to happen before `start`, which creates the route from `params`.
    params = route ?? {};
    const list = await start(inputs);
    await list.answer(match(1));
    await list.update(added, 'add');
    expect(list.names()).toBe(isTaken ? 'H1 H4' : 'H1');
  });

  it('keeps updating a match that was announced later', async () => {
    const list = await start();
    await list.answer(match(1));
    // `record` stands for the store's own match object, which the store changes before it emits the update.
    const record = match(4);
    await list.update(record, 'add');
    // Changes the record first and then sends a copy of it, so the list has to recognise the match
    // by its id and can't rely on finding a difference from the object it was given.
    const change = async (changes: Partial<Match>) => list.update({ ...Object.assign(record, changes) });
    await change({ isSuspended: true, stats: { score: '3:0', currentMinute: 80 } });
    const row = list.rows()[1]!;
    expect([row.classList.contains('is-suspended'), row.querySelector('.qv-side b')!.textContent]).toEqual([true, '3']);
    await change({ isVisible: false });
    expect(list.names()).toBe('H1');
  });

  it.each([
    { list: 'a list', inputs: {}, shown: 'H1' },
    { list: 'a top list, which has no hours to choose from', inputs: { top: true }, shown: 'H1 H2' },
  ])('with a time filter, shows $shown of $list', async ({ inputs, shown }) => {
    // An hour has 3.6e6 milliseconds. The starts are relative to the current time, because the
    // filter counts from now.
    const inHours = (id: number, hours: number) =>
      match(id, { date: new Date(Date.now() + hours * 3.6e6).toISOString() });
    const list = await start(inputs);
    await list.answer(inHours(1, 1), inHours(2, 5));
    // The filter value 3 lies between the two starts, 1 and 5 hours ahead, so H2 drops out unless
    // the list is a top list.
    TestBed.inject(TimeFiltersService).changeFilter(3);
    await list.settle();
    expect(list.names()).toBe(shown);
  });

  it("shows only the group with the given label, and emits the first group's label while none is chosen", async () => {
    const named: string[] = [];
    const fixture = TestBed.createComponent(MatchesListComponent);
    // Subscribes before the first rendering so that no label is missed, and passes the label back
    // as `showGroups`, as a parent with tabs would.
    fixture.componentInstance.activeLabelChanged.subscribe((label) => {
      named.push(label);
      fixture.componentRef.setInput('showGroups', [label]);
    });
    for (const [name, value] of Object.entries({ live: true, sortBy: 'rank', showGroups: [''] }))
      fixture.componentRef.setInput(name, value);
    await fixture.whenStable();
    source.next([match(1, { rank: 80, group: TENNIS }), match(2, { rank: 95 })]);
    await fixture.whenStable();
    // Tennis now leads with rank 99 against 95. Football has already been chosen, though, so no
    // second label may be emitted and the shown group must stay.
    source.next([match(1, { rank: 99, group: TENNIS }), match(2, { rank: 95 })]);
    await fixture.whenStable();
    expect(named).toEqual(['football']);
    expect((fixture.nativeElement as HTMLElement).querySelectorAll('match-item')).toHaveLength(1);
  });

  it('sends a tap on odds to the betslip and a tap on the match to its page', async () => {
    const tapped: BetslipSelection[] = [];
    TestBed.inject(PickedSelections).addSelection.subscribe((selection) => tapped.push(selection));
    const list = await start();
    await list.answer(match(1), match(2, { primaryMarkets: [] }));
    list.rows()[0]!.querySelector<HTMLElement>('rate-button button')!.click();
    expect(tapped.map(({ match, market, selection }) => [match.id, market.id, selection.id])).toEqual([[1, 11, 101]]);
    // The odds lie inside the row, but a tap on them must not open the match as well.
    expect(openMatch).not.toHaveBeenCalled();

    list.rows()[0]!.querySelector<HTMLElement>('.to-match')!.click();
    const play = list.rows()[1]!.querySelector<HTMLElement>('.qv-btn')!;
    expect(play.textContent).toBe('Zagraj teraz');
    play.click();
    // One entry per tap: match 1 through its teams and match 2 through the button that replaces
    // missing odds.
    expect(openMatch.mock.calls.map(([{ id }]) => id)).toEqual([1, 2]);
  });

  it.each([
    { answer: [match(2)], opened: [[expect.objectContaining({ id: 2 }), { fragment: JUMP, replaceUrl: true }]] },
    { answer: [match(2), match(3)], opened: [] },
  ])(
    "if the app opened the list, opens its only match, but not before the server's answer ($answer.length matches)",
    async ({ answer, opened }) => {
      fragment = JUMP;
      const list = await start();
      // The stored list has a single match, too, but it may be outdated, so no page may open yet.
      await list.stored(match(1));
      expect(list.page.querySelector('.qv-preloader')).not.toBeNull();
      await list.answer(...answer);
      // Only the first server answer decides. A later list with a single match must not take the
      // user away from the page, whether or not a match was opened before.
      await list.answer(match(1));
      // `replaceUrl` puts the match's page in the list's place in the history, so going back
      // doesn't return to a list that would jump forward again.
      expect(openMatch.mock.calls).toEqual(opened);
    },
  );
});

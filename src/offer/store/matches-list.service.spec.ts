/*
 * Checks how a screen's list of matches is opened, kept up to date and closed, and how matches are
 * grouped and sorted for display. The first suite runs the list source against a fake store:
 * `answers` plays the server's response, `list` the shared list, and `followed` records the
 * channels that are open at the moment. The second suite needs no injection and calls the sorting
 * methods directly with small fixtures.
 */
import { TestBed } from '@angular/core/testing';
import { Observable, Subject } from 'rxjs';
import type { Match } from '../../records/match.model';
import type { MatchesListOptions } from './matches-list-options.model';
import type { Stats } from '../../records/stats.model';
import { MatchList } from './match-list';
import { MatchesListService, listKey } from './matches-list.service';
import { MatchesService } from './matches.service';
import { match } from './offer.fixture';
import { SortMatchesService } from './sort-matches.service';

const options = (more: Partial<MatchesListOptions>): MatchesListOptions => ({
  wsChannel: 'matches',
  parentId: 1,
  isLive: false,
  ...more,
});

describe('MatchesListService', () => {
  const opened$ = new Subject<void>();
  let answers: Subject<Match[]>;
  let list: MatchList;
  let followed: string[];
  let source: MatchesListService;
  // Created once for the suite, while `beforeEach` replaces `list`, `answers` and `followed`. The
  // members are therefore functions that look these variables up when they are called.
  const store = {
    wsService: {
      opened$,
      // Removes one entry per call, so a channel that was subscribed to twice stays in `followed`
      // until its second unsubscribe.
      unsubscribe: (channel: string, id: unknown) => followed.splice(followed.indexOf(`${channel} ${id}`), 1),
    },
    listOf: () => list,
    subscribeChannel: (channel: string, id: unknown) => followed.push(`${channel} ${id}`),
    matchesSubscription: vi.fn(() => answers),
    topMatchesSubscription: vi.fn(() => answers),
  };

  beforeEach(() => {
    vi.clearAllMocks();
    answers = new Subject();
    list = new MatchList('any');
    followed = [];
    TestBed.configureTestingModule({ providers: [{ provide: MatchesService, useValue: store }] });
    source = TestBed.inject(MatchesListService);
  });

  it.each([
    [
      'top pre-match list of a display',
      { top: true, ownList: 'tv' },
      'matches_5,matches_10,matches_71#tv',
      ['5', '10', '71'],
    ],
    ['top live list', { top: true, isLive: true, limit: 15 }, 'matches_live', ['live']],
    ['all live matches', { isLive: true }, 'matches_1', ['1']],
    ['a league by its route', { parentId: 123, sportsGroupsId: [123] }, 'matches_123', ['123']],
    ['chosen leagues', { sportsGroupsId: [7, 8] }, 'matches_7,matches_8', ['7', '8']],
    ['list that a screen has for itself', { isLive: true, ownList: 'bar' }, 'matches_1#bar', ['1']],
  ])('subscribes to the channels of the %s until the screen closes', (_, more, key, ids) => {
    expect(listKey(options(more))).toBe(key);
    expect(new MatchList(key).channels).toEqual(ids.map((id) => `matches_${id}`));
    const shown: Match[][] = [];
    const screen = source.getSource(options(more)).subscribe((matches) => shown.push(matches));
    // The list is filled before the response arrives, so both paths to the screen are exercised.
    // The first response opens the screen, which then skips the list's current value. The second
    // set reaches it through the list, and the response itself is ignored. Each set must therefore
    // show up once.
    const answer = (matches: Match[]) => {
      list.next(matches);
      answers.next(matches);
    };
    // No channel may be opened before the first response.
    expect(followed).toEqual([]);
    answer([match(1)]);
    answer([match(2)]);
    expect(followed).toEqual(ids.map((id) => `matches ${id}`));
    expect(shown.map(([first]) => first?.id)).toEqual([1, 2]);
    screen.unsubscribe();
    expect(followed).toEqual([]);
    expect(list.observed || answers.observed).toBe(false);
  });

  it('subscribes to the leagues of the matches in the latest top pre-match list', () => {
    // The last sports group of a match is its league, so the match's id doubles as the league's id
    // here.
    const inLeagues = (...ids: number[]) =>
      ids.map((id) => match(id, { sportsGroups: [1, 2, id].map((one) => ({ id: one, name: '', label: '' })) }));
    const screen = source.getSource(options({ top: true })).subscribe();
    answers.next(inLeagues());
    // League 500 occurs twice but gets one subscription. With the next list, 600 is subscribed to
    // again before the old 500 and 600 are released, which leaves 600 and 700.
    list.next(inLeagues(500, 600, 500));
    list.next(inLeagues(600, 700));
    expect([...followed].sort()).toEqual(['matches 600', 'matches 700']);
    expect(list.channels).toEqual(['matches_600', 'matches_700']);
    screen.unsubscribe();
    expect(followed).toEqual([]);
  });

  it.each([
    ['with the next connection', () => opened$.next()],
    ['when another read has filled the list', () => list.next([match(1)])],
    ['after a while', () => vi.advanceTimersByTime(2000)],
  ])('after a failed first read, reads again %s', (_, happen) => {
    // Must come before the screen subscribes, because the wait for the next attempt starts as soon
    // as the read fails.
    vi.useFakeTimers();
    let reads = 0;
    // Fails for the first subscriber and answers later ones. A retry subscribes to this same
    // observable again, so the mock has to return it only once.
    const read = new Observable<Match[]>((reader) => {
      if (reads++) reader.next([match(1)]);
      else reader.error('lost');
    });
    store.matchesSubscription.mockReturnValueOnce(read as Subject<Match[]>);
    const shown = vi.fn();
    const screen = source.getSource(options({ isLive: true })).subscribe(shown);
    expect(shown).not.toHaveBeenCalled();
    happen();
    expect(shown).toHaveBeenCalledOnce();
    // One entry shows that the failed attempt opened no channel.
    expect(followed).toEqual(['matches 1']);
    screen.unsubscribe();
    vi.useRealTimers();
  });

  it('updates the score of any match, but clock and period only of a live one', () => {
    const stats = { score: '0:0', period: 1, eventType: 'x', currentMinute: 5 };
    const target = match(1, { stats });
    source.initMatchesStats([target]);
    // The period number stays 1 and only the event type differs. The update that isn't live must
    // leave minute 5 and the running period alone; the live one turns the same 1 into the end of
    // the period.
    const later = { score: '1:0', period: 1, eventType: 'period', currentMinute: 45 };
    source.initWsMatchStats(target, match(1, { isLive: false, stats: later }));
    expect(target.stats).toMatchObject({ score: '1:0', period: 1, currentMinute: 5, periodOrderNumeral: 1 });
    source.initWsMatchStats(target, match(1, { stats: later }));
    expect(target.stats as Stats).toMatchObject({ extraInfo: 'endOfPeriod', currentMinute: 45 });
  });
});

describe('SortMatchesService', () => {
  const sort = new SortMatchesService();
  const inGroup = (id: number, group: number, rank = 1, more: Partial<Match> = {}) =>
    match(id, { group: { id: group, name: `${group}`, label: `${group}` }, rank, ...more });
  const ids = (groups: { id?: number; matches: Match[] }[]) =>
    groups.map((group) => [group.id, ...group.matches.map((one) => one.id)]);

  it('orders groups by id, the made-up ones last', () => {
    // Group -1 goes last although it is the smallest number. Match 5 is given no group and match 6
    // isn't visible, so neither appears.
    const matches = [inGroup(1, 12), inGroup(2, -1), inGroup(3, 3), inGroup(4, 12), match(5), inGroup(6, 3, 1, { isVisible: false })]; // prettier-ignore
    expect(ids(sort.groupMatchesByGroup(matches))).toEqual([[3, 3], [12, 1, 4], [-1, 2]]); // prettier-ignore
  });

  it('orders groups by their highest rank, equals by id', () => {
    // Group 2 counts with its highest rank, 10, and so ties with group 4; the lower id wins.
    // Inside the group, match 2 stays ahead of match 3 despite its lower rank.
    const matches = [inGroup(1, 4, 10), inGroup(2, 2, 3), inGroup(3, 2, 10), inGroup(4, 9, 11)];
    expect(ids(sort.groupMatchesByRank(matches))).toEqual([[9, 4], [2, 2, 3], [4, 1]]); // prettier-ignore
  });

  it('groups by league and by local day', () => {
    const league = (id: number) => [
      { id: 5, name: 'Sport', label: 'sport' },
      { id: 50, name: 'Region', label: 'region' },
      { id, name: `Liga ${id}`, label: `liga-${id}` },
    ];
    // The dates have no time zone and are read as local time, so 23:59 belongs to March 16
    // wherever the test runs. Match 4 has no date: it is kept in its league but appears under no
    // day.
    const matches = [
      match(1, { sportsGroups: league(9), date: '2027-03-15T12:00:00' }),
      match(2, { sportsGroups: league(7), date: '2027-03-16T12:00:00' }),
      match(3, { sportsGroups: league(9), date: '2027-03-16T23:59:00' }),
      match(4, { sportsGroups: league(7), date: '' }),
    ];
    expect(ids(sort.groupMatchesByLeague(matches))).toEqual([[9, 1, 3], [7, 2, 4]]); // prettier-ignore
    const days = sort.sortMatchesByDate(matches);
    expect(Object.keys(days)).toEqual(['2027-03-15', '2027-03-16']);
    // A day carries the date of its first match, not midnight.
    expect(days['2027-03-16']).toMatchObject({ date: '2027-03-16T12:00:00', matches: [{ id: 2 }, { id: 3 }] });
    // Here Liga 7 comes first, whereas the plain grouping above starts with league 9, the first
    // one in the input.
    expect(sort.sortMatchesByLeaugesDate(matches)).toMatchObject([
      {
        league: 'Liga 7',
        region: 'Region',
        sport: 'Sport',
        label: 'region',
        matchesSortedByDate: { '2027-03-16': {} },
      },
      { league: 'Liga 9', matchesSortedByDate: { '2027-03-15': {}, '2027-03-16': {} } },
    ]);
  });
});

import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, provideRouter } from '@angular/router';
import { BehaviorSubject, Subject, tap } from 'rxjs';
import { match } from '../store/offer.fixture';
import { MatchesService } from '../store/matches.service';
import { SportsGroupsService } from '../store/sports-groups.service';
import { TimeFiltersService } from '../store/time-filters.service';
import type { Match } from '../../records/match.model';
import type { SportsGroup } from '../../records/sports-group.model';
import { SingleEntryService } from '../../session/navigation/single-entry.service';
import type { GroupsListType } from './group-counts.service';
import { SportsGroupsListComponent } from './sports-groups-list.component';

const group = (id: number, name: string, live: number, prematch = live, parentId = 1) =>
  ({ id, parentId, name, label: name, count: { live, prematch } }) as SportsGroup;
const groups = (...counts: number[]) => counts.map((count, at) => group(at + 10, 'gfedcba'[at]!, count));

/**
 * Renders the list of sports groups on its route. Each request for groups adds a subject to `answers`, through which
 * the test responds.
 */
function setUp(type: GroupsListType = 'prematch') {
  const answers: Subject<SportsGroup[]>[] = [];
  const sportsGroups = new BehaviorSubject<SportsGroup[] | null>(null);
  const offer = {
    sportsGroups,
    wsService: { unsubscribe: vi.fn(), opened$: new Subject<void>() },
    tree: () => [group(5, 'sport', 1), group(50, 'region', 1, 1, 5)],
    addressOf: () => null,
    subscribeChannel: vi.fn(),
    openSportsGroupFromAnywhere: vi.fn(),
    sportsGroupsSubscription: vi.fn(() => {
      const answer = new Subject<SportsGroup[]>();
      answers.push(answer);
      return answer.pipe(tap((list) => sportsGroups.next(list)));
    }),
  };
  const params = new BehaviorSubject<{ id?: string }>({});
  const pass = vi.fn();
  const getMatches = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: ActivatedRoute, useValue: { params, snapshot: { data: { type } } } },
      { provide: SportsGroupsService, useValue: offer },
      { provide: SingleEntryService, useValue: { pass } },
      { provide: MatchesService, useValue: { getMatches } },
    ],
  });
  const fixture = TestBed.createComponent(SportsGroupsListComponent);
  const element = fixture.nativeElement as HTMLElement;
  return {
    answers,
    offer,
    params,
    pass,
    getMatches,
    element,
    fixture,
    settle: () => fixture.whenStable(),
    answer: async (list: SportsGroup[]) => {
      await fixture.whenStable();
      answers.at(-1)!.next(list);
      await fixture.whenStable();
    },
    /**
     * The visible rows of each list: the group's name followed by its count, such as "a7" for group "a" with 7 matches.
     */
    lists: () =>
      [...element.querySelectorAll('.qv-list')].map((list) =>
        [...list.querySelectorAll('sports-group:not([hidden])')].map((row) => row.textContent!.trim()).join(),
      ),
  };
}

describe('SportsGroupsListComponent', () => {
  it.each([
    { counts: [1, 2, 0, 3, 4, 5, 6], lists: ['g1,f2,d3,c4,b5,a6'] },
    { counts: [1, 2, 3, 4, 5, 6, 7], lists: ['g1,f2,e3,d4,c5,b6', 'a7,b6,c5,d4,e3,f2,g1'] },
  ])('shows the popular groups, and all groups by name if there are more ($counts)', async ({ counts, lists }) => {
    const list = setUp();
    await list.answer(groups(...counts));
    expect(list.lists()).toEqual(lists);
  });

  it.each([
    { type: 'live' as const, answer: groups(0, 0), text: 'Sprawdź' },
    { type: 'prematch' as const, answer: groups(0), text: 'Lista jest pusta' },
    { type: 'prematch' as const, answer: [], text: 'Lista jest pusta' },
  ])('says that there is nothing ($type, $answer.length groups)', async ({ type, answer, text }) => {
    const list = setUp(type);
    await list.answer(answer);
    expect(list.element.querySelector('.empty-info')?.textContent).toContain(text);
    expect(list.lists()).toEqual([]);
  });

  it.each([
    { level: 'sports', parentId: 1, icons: 1 },
    { level: 'regions', parentId: 5, icons: 1 },
    { level: 'leagues, which have none', parentId: 50, icons: 0 },
  ])('shows $icons icons for $level', async ({ parentId, icons }) => {
    const list = setUp();
    list.params.next({ id: `${parentId}` });
    await list.answer([group(500, 'a', 1, 1, parentId)]);
    expect(list.element.querySelectorAll('img[src*="sports/"]')).toHaveLength(icons);
  });

  it('updates live counts without moving a row, and lets a changed count blink once', async () => {
    const list = setUp('live');
    await list.answer(groups(0, 2, 3));
    const [first, second] = list.offer.sportsGroups.value!;
    Object.assign(first!, { count: { live: 1, prematch: 0 }, liveChange: true });
    Object.assign(second!, { count: { live: 4, prematch: 0 }, liveChange: true });
    list.offer.sportsGroups.next([...list.offer.sportsGroups.value!]);
    await list.settle();
    expect(list.lists()).toEqual(['f4,e3,g1']);

    const blinking = () => list.element.querySelectorAll('.is-blinking');
    expect(blinking()).toHaveLength(2);
    blinking()[0]!.dispatchEvent(new Event('animationend'));
    await list.settle();
    expect(blinking()).toHaveLength(1);
    expect(second).not.toHaveProperty('liveChange');
  });

  it.each([
    { there: groups(2, 3), rows: ['g2,f3,x1'] },
    { there: [], rows: ['x1'] },
  ])('adds a sport that goes live to $there.length others, and does not open it by itself', async ({ there, rows }) => {
    const list = setUp('live');
    await list.answer(there);
    expect(list.offer.subscribeChannel).toHaveBeenCalledExactlyOnceWith('sportsGroups', 1);
    list.offer.sportsGroups.next([...there, group(20, 'x', 1)]);
    await list.settle();
    expect(list.lists()).toEqual(rows);
    expect(list.pass).not.toHaveBeenCalled();
  });

  it('with a time filter, counts only matches in its hours, and ignores late answers for older choices', async () => {
    const list = setUp();
    await list.answer(groups(5, 6));
    expect(list.offer.subscribeChannel).toHaveBeenCalledExactlyOnceWith('sportsGroups', 1);

    const found: ((matches: Match[]) => void)[] = [];
    list.getMatches.mockImplementation(() => new Promise((resolve) => found.push(resolve)));
    const inGroup = (id: number) => match(id, { group: { id, name: '', label: '' } });
    const filter = TestBed.inject(TimeFiltersService);
    filter.changeFilter(24);
    filter.changeFilter(1);
    found[1]!([inGroup(11)]);
    await list.settle();
    found[0]!([inGroup(10), inGroup(11), inGroup(11)]);
    await list.settle();
    expect(list.lists()).toEqual(['f1']);
    expect(list.offer.wsService.unsubscribe).toHaveBeenCalledExactlyOnceWith('sportsGroups', 1);

    // The list gets no live updates while the time filter is on, so switching it off reloads the list.
    filter.changeFilter(0);
    await list.settle();
    expect(list.lists()).toEqual(['g5,f6']);
    expect(list.answers).toHaveLength(2);
    await list.answer([...groups(5, 6), group(20, 'x', 1)]);
    expect(list.lists()).toEqual(['g5,f6,x1']);
    expect(list.offer.subscribeChannel).toHaveBeenCalledTimes(2);
    list.fixture.destroy();
    expect(list.offer.wsService.unsubscribe).toHaveBeenCalledTimes(2);
  });

  it('ignores the answer for a group that was left, and reports when the next read fails', async () => {
    const list = setUp();
    await list.settle();
    list.params.next({ id: '7' });
    await list.settle();
    list.answers[0]!.next(groups(5));
    await list.settle();
    expect(list.lists()).toEqual([]);
    expect(list.offer.sportsGroupsSubscription).toHaveBeenLastCalledWith([7]);

    list.answers[1]!.error('lost');
    await list.settle();
    expect(list.element.querySelector('[role=alert]')).not.toBeNull();
    list.offer.wsService.opened$.next();
    await list.answer([group(20, 'x', 3, 3, 7)]);
    expect(list.lists()).toEqual(['x3']);
  });

  it('hides no sport in play, whatever the hours chosen for matches to come', async () => {
    const list = setUp('live');
    TestBed.inject(TimeFiltersService).hours = 1;
    await list.answer(groups(5, 6));
    expect(list.lists()).toEqual(['g5,f6']);
    expect(list.getMatches).not.toHaveBeenCalled();
  });

  it('opens a single entry by itself, but not when only the hours change', async () => {
    const list = setUp();
    await list.answer(groups(0, 1));
    expect(list.pass).toHaveBeenCalledOnce();
    list.pass.mock.lastCall![0]();
    expect(list.offer.openSportsGroupFromAnywhere).toHaveBeenCalledWith(11, undefined, {
      fragment: 'navFromSingleSportsGroup',
      replaceUrl: true,
    });
    TestBed.inject(TimeFiltersService).changeFilter(0);
    await list.settle();
    expect(list.pass).toHaveBeenCalledOnce();
  });
});

/*
 * Checks how the quick menu's services turn addresses and lists of sports into selections,
 * promoted leagues and live sports. A small tree of sports and fake data services stand in for the
 * server, while the router is real, so the menu service reads addresses that were actually
 * navigated to. Subjects let a test deliver a new list at a chosen moment and see whether anybody
 * still listens.
 */
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { BehaviorSubject, NEVER, Subject, firstValueFrom, of } from 'rxjs';
import { RouterStore } from '../../../core/router-state/router-store.service';
import { CmsService } from '../../../core/content/cms.service';
import { WebsocketService } from '../../../core/live/websocket.service';
import { MatchesService } from '../../../offer/store/matches.service';
import { SportsGroupsService } from '../../../offer/store/sports-groups.service';
import { MobileMenuLiveService } from './mobile-menu-live.service';
import { MenuLocation, MobileQuickMenuService } from './mobile-quick-menu.service';
import { PromotedEventsService } from './promoted-events.service';

const group = (id: number, prematch: number, children: object[] = []) => ({
  id,
  name: `${id}`,
  label: `g${id}`,
  count: { live: 1, prematch },
  children,
});
/**
 * Sport 3 has no upcoming matches, so the prematch list holds only sport 5, at position 0. Its
 * region 12 comes after region 11, at position 1.
 */
const tree = [group(3, 0, [group(30, 0, [group(300, 0)])]), group(5, 9, [group(11, 2), group(12, 7, [group(34, 7)])])];
/**
 * The wildcard child accepts whatever follows the section's path, such as ids and names, so those
 * parts need no routes of their own.
 */
const page = (path: string, subPage?: string) => ({
  path,
  data: { subPage },
  children: [{ path: '**', children: [] }],
});

function setUp() {
  const trees = new BehaviorSubject(tree);
  const sports = new Subject<object[]>();
  // Match 1 is live, match 2 is over and match 3 lies in the future. The promise works because
  // `forkJoin` accepts promises as well as observables.
  const getMatch = vi.fn(async (id: number) => ({
    id,
    isLive: id === 1,
    date: id === 2 ? '2001-01-01' : '2999-01-01',
  }));
  // League 300 belongs to sport 3, which has no upcoming matches, and league 77 isn't in the tree
  // at all. The second item names both a league and a match.
  const documents = [{ leagueId: 34 }, { leagueId: 300, eventId: 1 }, { leagueId: 77 }, { eventId: 2 }, { eventId: 3 }];
  TestBed.configureTestingModule({
    providers: [
      provideRouter([
        { path: 'pl', children: [page('zaklady-na-zywo', 'live'), page('zaklady-bukmacherskie', 'pre-matches')] },
        { path: '**', children: [] },
      ]),
      { provide: SportsGroupsService, useValue: { getTreeData: () => trees } },
      { provide: MobileMenuLiveService, useValue: { sports } },
      { provide: MatchesService, useValue: { getMatch, wsService: { opened$: NEVER } } },
      { provide: CmsService, useValue: { getPromotedLeagues: () => of(documents) } },
    ],
  });
  TestBed.inject(RouterStore);
  return { sports, trees };
}

describe('MobileQuickMenuService', () => {
  it('finds section, sport, region and league in the address', async () => {
    const { sports, trees } = setUp();
    const menu = TestBed.inject(MobileQuickMenuService);
    const places = async (address: string) => {
      await TestBed.inject(Router).navigateByUrl(address);
      // `toObservable()` emits from an effect, which runs here. Without this, the service wouldn't
      // yet have subscribed to the live sports, and a later `sports.next()` would be lost.
      TestBed.tick();
      const { selectedPrematchSportId, selectedPrematchRegionId, selectedPrematchLeagueId, selectedLiveSportId } = menu;
      const selected = [
        selectedPrematchSportId,
        selectedPrematchRegionId,
        selectedPrematchLeagueId,
        selectedLiveSportId,
      ];
      return [menu.location(), ...selected.map((one) => one())];
    };
    const { PreMatches, Live } = MenuLocation;

    expect(await places('/pl/zaklady-bukmacherskie')).toEqual([PreMatches, null, null, null, null]);
    const league = '/pl/zaklady-bukmacherskie/5/12/34/pilka nozna/polska/1 liga';
    // Sport 5 and region 12 appear as positions 0 and 1, but the league as its real id, 34.
    expect(await places(league)).toEqual([PreMatches, 0, 1, 34, null]);
    // If the address names no sport, the last selected sport stays marked.
    expect(await places('/pl/zaklady-bukmacherskie/wybrane-sporty?leagues=3')).toEqual([PreMatches, 0, 1, null, null]);
    // A new sport is listed before the selected one, so the selected one's position changes from 0 to 1.
    trees.next([group(4, 1), ...tree]);
    expect([menu.selectedPrematchSportId(), menu.selectedPrematchRegionId()]).toEqual([1, 1]);
    // Moves the selected sport back to position 0, which the expectations below rely on.
    trees.next(tree);

    // Sport 7 is in the address, but the list of live sports is still empty, so it has no
    // position. Once the list arrives, the service reads the address again and finds the sport at
    // position 1.
    expect(await places('/pl/zaklady-na-zywo/widok-pojedynczy/7/tenis')).toEqual([Live, 0, 1, null, null]);
    sports.next([group(5, 1), group(7, 1)]);
    expect(menu.selectedLiveSportId()).toBe(1);
    expect(await places('/pl/zaklady-na-zywo/widok-konferencyjny?matches=5,7')).toEqual([Live, 0, 1, null, null]);
    expect(await places('/somewhere')).toEqual([null, 0, 1, null, null]);
    // Leaving the live section switches to `EMPTY`, which drops the subscription to the live
    // sports.
    expect(sports.observed).toBe(false);
  });
});

it('the sports in play are emitted only when they have changed, as each new list scrolls the strip', async () => {
  vi.useFakeTimers();
  const answers = [[5, 7], [5, 7], [5]].map((ids) => ids.map((id) => group(id, 1)));
  TestBed.configureTestingModule({
    providers: [
      { provide: SportsGroupsService, useValue: { getData: async () => answers.shift() } },
      { provide: WebsocketService, useValue: { opened$: NEVER } },
    ],
  });
  const heard: number[][] = [];
  const reader = TestBed.inject(MobileMenuLiveService).sports.subscribe((sports) =>
    heard.push(sports.map(({ id }) => id)),
  );
  // Two minutes cover all three answers. The second repeats the first and is dropped, so two lists
  // are heard.
  await vi.advanceTimersByTimeAsync(120_000);
  expect(heard).toEqual([[5, 7], [5]]);
  // With its last subscriber gone, `share()` also unsubscribes from the polling.
  reader.unsubscribe();
  vi.useRealTimers();
});

describe('PromotedEventsService', () => {
  it('keeps leagues with matches to come, and matches that can still be bet on', async () => {
    setUp();
    const promoted = TestBed.inject(PromotedEventsService);
    const ids = await firstValueFrom(promoted.getEvents());
    expect(ids).toEqual({ leagueId: [34, 300, 77], eventId: [1, 2, 3] });
    const leagues = await firstValueFrom(promoted.getLeagues(ids));
    // Only league 34 is left, paired with its region 12.
    expect(leagues.map(({ region, league }) => [region.id, league.id])).toEqual([[12, 34]]);
    expect((await firstValueFrom(promoted.getMatches(ids))).map(({ id }) => id)).toEqual([1, 3]);
    // Without ids, the service must answer with an empty list itself: `forkJoin([])` completes
    // without a value, and `firstValueFrom` would then reject.
    expect(await firstValueFrom(promoted.getMatches({}))).toEqual([]);
  });
});

import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { NavigationStart, Router } from '@angular/router';
import { of, Subject } from 'rxjs';
import { environment } from '../../environments/environment';
import { RouterStore } from '../../core/router-state/router-store.service';
import { OfferType } from '../../records/app.enums';
import type { SportsGroup } from '../../records/sports-group.model';
import type { LiveSportsGroup } from '../../core/live/live-messages';
import { WebsocketService } from '../../core/live/websocket.service';
import { MatchesReads } from './matches-reads.service';
import { market, match } from './offer.fixture';
import { PrimaryMarketTypesService } from './primary-market-types.service';
import { SportsGroupsService } from './sports-groups.service';

const GROUPS = `${environment.gatewaysUrl.sportsBookApi}_api/v1/offer/sports-groups/`;

const group = (id: number, parentId: number, name: string, more: Partial<SportsGroup> = {}): SportsGroup =>
  ({ id, parentId, name, label: name, count: { live: 1, prematch: 2 }, ...more }) as SportsGroup;

const tree = [
  group(5, 1, 'Piłka nożna', {
    children: [
      group(50, 5, 'Polska', { children: [group(500, 50, 'Ekstraklasa')] }),
      group(51, 5, 'Anglia', { children: [] }),
    ],
    primaryMarketTypes: [{ id: 3, name: '1x2', columns: ['1', 'x', '2'], hasLine: false }],
  }),
];

describe('SportsGroupsService', () => {
  let groups: SportsGroupsService;
  let backend: HttpTestingController;
  const navigate = vi.fn();
  const events = new Subject<unknown>();
  const live = {
    opened$: new Subject<void>(),
    updateSportsGroup: new Subject<{ incoming: LiveSportsGroup }>(),
    addSportsGroup: new Subject<{ incoming: LiveSportsGroup }>(),
    subscribe: vi.fn(),
  };

  beforeEach(() => {
    navigate.mockClear();
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        { provide: WebsocketService, useValue: live },
        { provide: Router, useValue: { navigate, events } },
        { provide: RouterStore, useValue: { select: () => of('/pl/zaklady-bukmacherskie/') } },
      ],
    });
    groups = TestBed.inject(SportsGroupsService);
    backend = TestBed.inject(HttpTestingController);
  });
  afterEach(() => {
    vi.useRealTimers();
    backend.verify();
  });

  const readTree = (...more: SportsGroup[]) =>
    backend.expectOne(`${GROUPS}tree/`).flush(structuredClone([...tree, ...more]));

  it('asks for the tree until it has arrived', () => {
    vi.useFakeTimers();
    backend.expectOne(`${GROUPS}tree/`).error(new ProgressEvent('error'));
    live.opened$.next();
    backend.expectOne(`${GROUPS}tree/`).flush('<html>');
    live.opened$.next();
    backend.expectOne(`${GROUPS}tree/`).flush([]);
    vi.advanceTimersByTime(8000);
    readTree();
    live.opened$.next();
    expect(groups.sportsGroupsFlattenedSubject$.value?.map(({ id, childrenCount }) => [id, childrenCount])).toEqual([
      [5, 2],
      [50, 1],
      [500, undefined],
      [51, 0],
    ]);
    expect(groups.sportsGroupsFlattenedSubject$.value?.[0]).not.toHaveProperty('children');
  });

  it('reloads the tree once for each group or market column that it lacks', () => {
    readTree();
    const { answers } = TestBed.inject(MatchesReads);
    const named = (league: number, primaryColumn: number) =>
      answers.next([
        match(1, { sportsGroups: [group(league, 50, 'x')], primaryMarkets: [market(1, [], { primaryColumn })] }),
      ]);
    named(500, 3);
    backend.expectNone(`${GROUPS}tree/`);
    named(500, 4);
    readTree();
    named(501, 4);
    readTree();
    named(501, 4);

    groups.sportsGroupsSubscription([1]).subscribe();
    backend.expectOne(`${GROUPS}?parent_id=1`).flush([group(8, 1, 'Nowy')]);
    groups.openSportsGroupFromAnywhere(8, OfferType.prematch);
    events.next(new NavigationStart(1, '/'));
    groups.openSportsGroupFromAnywhere(8, OfferType.prematch);
    expect(navigate).not.toHaveBeenCalled();
    readTree(group(8, 1, 'Nowy'));
    expect(navigate).toHaveBeenCalledExactlyOnceWith(['/en/pre-matches/', 8, 'nowy'], undefined);
  });

  it('reloads the tree when the player opens a league that the tree still lacks', () => {
    readTree();
    TestBed.inject(MatchesReads).answers.next([match(1, { sportsGroups: [group(501, 50, 'x')] })]);
    readTree();
    groups.openSportsGroupFromAnywhere(501, OfferType.prematch);
    readTree(group(501, 1, 'Nowa'));
    expect(navigate).toHaveBeenCalledExactlyOnceWith(['/en/pre-matches/', 501, 'nowa'], undefined);
  });

  it('emits the name of a market column, and nothing for an unknown one', () => {
    const types = TestBed.inject(PrimaryMarketTypesService);
    const heard = vi.fn();
    types.getPrimaryMarketType(3).subscribe(heard);
    types.getPrimaryMarketType(4).subscribe({ next: heard, complete: heard });
    readTree();
    expect(heard.mock.calls).toMatchObject([[{ name: '1x2' }]]);
  });

  it.each([
    [undefined, 500, ['/pl/zaklady-bukmacherskie/', 5, 50, 500, 'pilka nozna', 'polska', 'ekstraklasa']],
    [OfferType.prematch, 5, ['/en/pre-matches/', 5, 'pilka nozna']],
    [OfferType.live, 99, ['/en/live/single/']],
  ])('opens a group from anywhere (%s, %s)', (type, id, commands) => {
    groups.openSportsGroupFromAnywhere(id, type, { fragment: 'f' });
    expect(navigate).not.toHaveBeenCalled();
    readTree();
    expect(navigate).toHaveBeenCalledExactlyOnceWith(commands, { fragment: 'f' });
  });

  it('returns the groups in the order of the requested ids', async () => {
    readTree();
    const read = groups.getData([], [12, '7', 9]);
    backend.expectOne(`${GROUPS}?sports_groups_ids=12,7,9`).flush([group(7, 1, 'b'), group(12, 1, 'a')]);
    expect((await read).map((one) => one?.id)).toEqual([12, 7, undefined]);
  });

  it('changes counts once however many lists follow them, and adds unknown groups', async () => {
    readTree();
    groups.sportsGroupsSubscription([1]).subscribe();
    backend.expectOne(`${GROUPS}?parent_id=1`).flush([group(5, 1, 'a')]);
    groups.subscribeChannel('sportsGroups', 1);
    groups.subscribeChannel('sportsGroups', 1);
    const [listed] = groups.sportsGroups.value ?? [];

    live.updateSportsGroup.next({ incoming: { id: 5, count: { live: 1, prematch: 3 } } });
    expect(listed).toMatchObject({ count: { live: 1, prematch: 3 }, prematchChange: true });
    expect(listed).not.toHaveProperty('liveChange');

    live.addSportsGroup.next({ incoming: { id: 10, count: { live: 1, prematch: 0 } } });
    expect(groups.sportsGroups.value).toHaveLength(2);
    backend.expectOne(`${GROUPS}?sports_groups_ids=10`).flush([group(10, 1, 'Tenis')]);
    await vi.waitFor(() => expect(groups.sportsGroups.value?.[1]?.name).toBe('Tenis'));
    readTree();

    // Loading a second list with the same groups also updates the counts in the first list.
    groups.sportsGroupsSubscription([1]).subscribe();
    backend.expectOne(`${GROUPS}?parent_id=1`).flush([group(5, 1, 'a', { count: { live: 7, prematch: 7 } })]);
    expect(listed).toMatchObject({ count: { live: 7 }, prematchChange: undefined });
    // Tennis is missing from the response, because it has no matches any more. The app keeps it in the list, with
    // counts of 0.
    const [, tennis] = groups.sportsGroups.value ?? [];
    expect(tennis).toMatchObject({ id: 10, count: { live: 0, prematch: 0 } });
    live.updateSportsGroup.next({ incoming: { id: 10, count: { live: 2, prematch: 0 } } });
    expect(groups.sportsGroups.value?.[1]).toBe(tennis);
    expect(tennis).toMatchObject({ count: { live: 2 } });
  });
});

/*
 * Checks how ticks in the sidebar narrow a list of matches, both for a followed source and for a
 * single read. `follow` replaces the parent's `getSource`, notes which leagues each read asks for,
 * and records the ids of every emitted list. Tests then push server answers through `answers` and
 * ticks through `sidemenuChanged`, and move a fake clock past the settle time.
 */
import { TestBed } from '@angular/core/testing';
import { Observable, Subject, of } from 'rxjs';
import { MatchesListService } from '../store/matches-list.service';
import { MatchesService } from '../store/matches.service';
import type { Match } from '../../records/match.model';
import type { MatchesListOptions } from '../store/matches-list-options.model';
import { type SidemenuSelection, SidebarSportsService } from '../sidebar-sports/sidebar-sports.service';
import {
  MatchesFilteredBySidebarSportsService,
  type SidebarFilter,
} from './matches-filtered-by-sidebar-sports.service';

const match = (id: number, league: number) => ({ id, sportsGroups: [{ id: 5 }, { id: 50 }, { id: league }] }) as Match;
const offer = [match(1, 500), match(2, 500), match(3, 600)];

describe('MatchesFilteredBySidebarSportsService', () => {
  // The service debounces ticks, so the tests decide when the 100 ms are over.
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  function follow(...filterBy: SidebarFilter[]) {
    const sidemenuChanged = new Subject<SidemenuSelection>();
    const sidemenu: SidemenuSelection = { leagues: [], matches: [] };
    const sidebar = { sidemenu, sidemenuChanged };
    TestBed.configureTestingModule({
      providers: [
        { provide: SidebarSportsService, useValue: sidebar },
        { provide: MatchesService, useValue: {} },
      ],
    });
    const answers = new Subject<Match[]>();
    const reads: (number[] | undefined)[] = [];
    // The service calls `super.getSource`, which looks the method up on the parent's prototype, so
    // the spy catches it there.
    vi.spyOn(MatchesListService.prototype, 'getSource').mockImplementation(({ sportsGroupsId }: MatchesListOptions) => {
      reads.push(sportsGroupsId);
      return new Observable((list) => answers.subscribe(list));
    });
    const service = TestBed.inject(MatchesFilteredBySidebarSportsService);
    // Must be set before `getSource` is called, because that call copies it into its options.
    service.filterBy = filterBy;
    const shown: number[][] = [];
    const subscription = service
      .getSource({ wsChannel: 'matches', parentId: 1, isLive: true })
      .subscribe((matches) => shown.push(matches.map(({ id }) => id)));
    return { service, sidebar, sidemenuChanged, answers, reads, shown, subscription };
  }

  it('narrows the list to the ticked matches once the ticks have settled', () => {
    const { sidemenuChanged, answers, shown } = follow('matches');
    answers.next(offer);
    // The empty list comes first: the service emits on subscription, before any answer has
    // arrived.
    expect(shown).toEqual([[], [1, 2, 3]]);

    sidemenuChanged.next({ leagues: [], matches: [1] });
    vi.advanceTimersByTime(99);
    // Restarts the wait 1 ms before it would end, so [1] is never emitted on its own.
    sidemenuChanged.next({ leagues: [], matches: [1, 3] });
    vi.advanceTimersByTime(100);
    sidemenuChanged.next({ leagues: [], matches: [] });
    vi.advanceTimersByTime(100);
    expect(shown.slice(2)).toEqual([
      [1, 3],
      [1, 2, 3],
    ]);
  });

  it('reads and shows only what is ticked when the app resumes, too', () => {
    const { service, sidebar } = follow('leagues', 'matches');
    sidebar.sidemenu = { leagues: [500], matches: [2, 3] };
    const read = vi.spyOn(MatchesListService.prototype, 'getDefaultDataMatches').mockReturnValue(of(offer));
    const shown: Match[][] = [];
    service.getDefaultDataMatches({ wsChannel: 'matches', parentId: 1, isLive: false }).subscribe((m) => shown.push(m));
    expect(read.mock.calls[0]?.[0].sportsGroupsId).toEqual([500]);
    // League 500 leaves the matches 1 and 2, and the ticks 2 and 3 then leave only match 2.
    expect(shown).toEqual([[offer[1]]]);
  });

  it('reads the ticked leagues and shows only their matches', () => {
    const { sidemenuChanged, answers, reads, shown, subscription } = follow('leagues');
    answers.next(offer);
    sidemenuChanged.next({ leagues: [600], matches: [] });
    vi.advanceTimersByTime(100);
    answers.next(offer);
    expect(reads).toEqual([[], [600]]);
    // The second [1, 2, 3] is the old list, emitted again when the ticks change and before the new
    // read answers. The answer holds all three matches, yet only match 3 is in league 600.
    expect(shown.slice(1)).toEqual([[1, 2, 3], [1, 2, 3], [3]]);
    subscription.unsubscribe();
    // Ending the outer subscription must end the current inner read, too.
    expect(answers.observed).toBe(false);
  });
});

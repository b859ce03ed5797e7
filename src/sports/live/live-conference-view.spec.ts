/*
 * Checks which matches the conference view requests and what the sidebar has selected afterwards.
 * Each case puts its own text into a stubbed route, creates the view over a fake match store and
 * waits for the promises. The sidebar services are the real ones, so the result is read from the
 * same state that the view changes. An empty component takes the place of the matches list.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { match } from '../../offer/store/offer.fixture';
import { MatchesService } from '../../offer/store/matches.service';
import { SportsGroupsService } from '../../offer/store/sports-groups.service';
import type { Match } from '../../records/match.model';
import { SidebarSportsCheckboxDataControllerService } from '../../offer/sidebar-sports/sidebar-sports-checkbox-data-controller.service';
import { SidebarSportsService } from '../../offer/sidebar-sports/sidebar-sports.service';
import { LiveConferenceViewComponent } from './live-conference-view.component';

@Component({ selector: 'matches-list', template: '' })
class NoList {}

/**
 * The id of the first sports group decides under which sport the view stores the match.
 */
const inSport = (id: number, sport: number, more: Partial<Match> = {}) =>
  match(id, { sportsGroups: [{ id: sport, name: '', label: '' }], ...more });
const offer = [
  inSport(1, 5),
  inSport(2, 10),
  inSport(3, 5),
  inSport(4, 5, { isLive: false }),
  inSport(6, 5, { isVisible: false }),
];

/**
 * Selected before the view opens. If it is still there at the end, the view left the selection
 * alone; an empty result means that the view cleared it.
 */
const earlier = [99];
// In the third case the result is ordered by sport: 1 and 3 belong to sport 5, and 2 to sport 10.
// Matches 4 and 6 load but are not live or not visible, so the selection is cleared. Match 7 is
// unknown, and its failure keeps the earlier selection.
it.each([
  { matches: undefined, asked: [], selected: [] },
  { matches: 'a,b', asked: [], selected: [] },
  { matches: '1,x,2,3', asked: [1, 2, 3], selected: [1, 3, 2] },
  { matches: '4,6', asked: [4, 6], selected: [] },
  { matches: '1,7', asked: [1, 7], selected: earlier },
  { matches: '', asked: [0], selected: earlier },
  { matches: '1,2', asked: [1, 2], selected: earlier, closesEarly: true },
])('the address "$matches" chooses $selected', async ({ matches, asked, selected, closesEarly }) => {
  const getMatch = vi.fn((id: number) => {
    const found = offer.find((one) => one.id === id);
    return found ? Promise.resolve(found) : Promise.reject('unknown');
  });
  TestBed.configureTestingModule({
    providers: [
      { provide: MatchesService, useValue: { getMatch } },
      { provide: SportsGroupsService, useValue: {} },
      { provide: ActivatedRoute, useValue: { snapshot: { queryParamMap: convertToParamMap({ matches }) } } },
    ],
  }).overrideComponent(LiveConferenceViewComponent, {
    set: { imports: [NoList], schemas: [], template: '<matches-list />' },
  });
  TestBed.inject(SidebarSportsCheckboxDataControllerService).updateSelectedMatchesIds(5, earlier);
  const view = TestBed.createComponent(LiveConferenceViewComponent);
  // Destroyed before the promises settle, the view must not touch the selection any more.
  if (closesEarly) view.destroy();
  // A timer runs after all pending promise callbacks, so the view has handled its answers by then.
  await new Promise((resolve) => setTimeout(resolve));
  expect(getMatch.mock.calls.flat()).toEqual(asked);
  expect(TestBed.inject(SidebarSportsService).sidemenu.matches).toEqual(selected);
});

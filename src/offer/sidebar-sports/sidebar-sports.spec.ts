import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';
import { SportsGroupsService } from '../store/sports-groups.service';
import {
  MaxSelectedErrorType,
  SidebarSportsCheckboxDataControllerService,
} from './sidebar-sports-checkbox-data-controller.service';
import { SidebarSportsService } from './sidebar-sports.service';

function setUp(prematch: Record<number, number> = {}) {
  const groups = Object.entries(prematch).map(([id, count]) => ({ id: Number(id), count: { prematch: count } }));
  const sportsGroupsFlattenedSubject$ = new BehaviorSubject(groups);
  TestBed.configureTestingModule({
    providers: [{ provide: SportsGroupsService, useValue: { sportsGroupsFlattenedSubject$ } }],
  });
  const sidebar = TestBed.inject(SidebarSportsService);
  const choices = TestBed.inject(SidebarSportsCheckboxDataControllerService);
  const announced: number[][] = [];
  sidebar.sidemenuChanged.subscribe(({ leagues }) => announced.push(leagues));
  return { sidebar, choices, announced };
}

describe('the choice of leagues', () => {
  it('keeps the order of regions and of what stays chosen', () => {
    const { choices, announced } = setUp();
    choices.updateSelectedLeaguesIds(1, [10, 12]);
    choices.updateSelectedLeaguesIds(2, [20]);
    choices.updateSelectedLeaguesIds(1, [11, 10]);
    choices.updateSidebarCheckboxesFromRemoteComponent({ region: 2, league: 20 });
    choices.updateSidebarCheckboxesFromRemoteComponent({ region: 2, league: 21 });
    expect(announced).toEqual([[10, 12], [10, 12, 20], [10, 11, 20], [10, 11], [10, 11, 21]]); // prettier-ignore
  });

  it("can be cleared in the checkboxes and in the app's selection independently", () => {
    const { sidebar, choices, announced } = setUp();
    choices.updateSelectedLeaguesIds(1, [10]);
    sidebar.clearAll(true);
    expect([sidebar.sidemenu.leagues, announced.length]).toEqual([[], 1]);
    choices.updateSelectedLeaguesIds(2, [20]);
    choices.clearSelectedData();
    choices.updateSelectedLeaguesIds(2, [21]);
    sidebar.clearAll();
    expect(announced.slice(1)).toEqual([[10, 20], [21], []]);
  });

  it.each([
    { chosen: [1, 2, 3], extra: 0, matches: 70, refusals: [] },
    { chosen: [1, 2, 3], extra: 1, matches: 10, refusals: [MaxSelectedErrorType.leagues] },
    { chosen: [1, 2, 3, 4], extra: 0, matches: 10, refusals: [MaxSelectedErrorType.leagues] },
    { chosen: [1], extra: 0, matches: 71, refusals: [MaxSelectedErrorType.matches] },
  ])(
    'exceeds the limits $refusals with $chosen.length chosen, $extra more and $matches matches',
    ({ chosen, extra, matches, refusals }) => {
      const { choices } = setUp({ 1: 1, 9: matches - 1 });
      const errors: MaxSelectedErrorType[] = [];
      choices.getMaxSelectedError().subscribe((error) => errors.push(error));
      choices.updateSelectedLeaguesIds(1, chosen);
      expect(choices.canAddNewIdToLeaguesIds([9], extra)).toBe(!refusals.length);
      expect(errors).toEqual(refusals);
    },
  );
});

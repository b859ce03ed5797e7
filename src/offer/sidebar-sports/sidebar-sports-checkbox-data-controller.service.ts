import { Service, inject } from '@angular/core';
import { type Observable, Subject } from 'rxjs';
import { SportsGroupsService } from '../store/sports-groups.service';
import type { SportsGroup } from '../../records/sports-group.model';
import { SidebarSportsService } from './sidebar-sports.service';

/** Which limit prevents the choice of another league: the number of leagues, or the number of their matches. */
export const MaxSelectedErrorType = { leagues: 0, matches: 1 } as const;
export type MaxSelectedErrorType = (typeof MaxSelectedErrorType)[keyof typeof MaxSelectedErrorType];

type Chosen = Map<number, number[]>;

/**
 * Stores the chosen leagues by region, and the chosen live matches by sport. `SidebarSportsService` emits every change.
 */
@Service()
export class SidebarSportsCheckboxDataControllerService {
  readonly MAX_SELECTED_LEAGUES = 4;
  readonly MAX_SELECTED_MATCHES = 70;

  private readonly sidebar = inject(SidebarSportsService);
  private readonly groups = inject(SportsGroupsService);
  private readonly maxSelectedError = new Subject<MaxSelectedErrorType>();

  readonly selectedLeaguesIds: Chosen = new Map();
  readonly selectedMatchesIds: Chosen = new Map();

  updateSelectedLeaguesIds(regionId: number, leagueIds: readonly number[]): void {
    this.update(this.selectedLeaguesIds, regionId, leagueIds);
  }
  updateSelectedMatchesIds(sportId: number, matchIds: readonly number[]): void {
    this.update(this.selectedMatchesIds, sportId, matchIds);
  }

  /** Adds a league to the chosen ones, or removes it if it is already chosen. */
  updateSidebarCheckboxesFromRemoteComponent({ region, league }: { region: number; league: number }): void {
    const chosen = this.getSelectedLeaguesInRegion(region) ?? [];
    this.updateSelectedLeaguesIds(
      region,
      chosen.includes(league) ? chosen.filter((id) => id !== league) : [...chosen, league],
    );
  }

  getSelectedLeaguesInRegion(regionId: number): number[] | undefined {
    return this.selectedLeaguesIds.get(regionId);
  }
  getAllSelectedIds(chosen: Chosen): number[] {
    return [...chosen.values()].flat();
  }
  /**
   * Clears the chosen leagues and matches without notifying the lists. They keep showing the old choice until the next
   * change.
   */
  clearSelectedData(): void {
    this.selectedLeaguesIds.clear();
    this.selectedMatchesIds.clear();
  }

  /**
   * Whether these leagues may be added to the chosen ones. If not, `getMaxSelectedError()` emits which limit prevents
   * it.
   */
  canAddNewIdToLeaguesIds(leagueIds: readonly number[], extraCount = 0): boolean {
    const leagues = this.getAllSelectedIds(this.selectedLeaguesIds);
    if (this.countMatchesInLeagues([...this.sidebar.sidemenu.leagues, ...leagueIds]) > this.MAX_SELECTED_MATCHES)
      return this.refuse(MaxSelectedErrorType.matches);
    if (leagues.length + extraCount >= this.MAX_SELECTED_LEAGUES) return this.refuse(MaxSelectedErrorType.leagues);
    return true;
  }
  countMatchesInLeagues(leagueIds: readonly number[]): number {
    const isAsked = ({ id }: SportsGroup) => leagueIds.includes(id);
    const leagues = this.groups.sportsGroupsFlattenedSubject$.value?.filter(isAsked) ?? [];
    return leagues.reduce((sum, { count }) => sum + (count?.prematch ?? 0), 0);
  }
  getMaxSelectedError(): Observable<MaxSelectedErrorType> {
    return this.maxSelectedError.asObservable();
  }

  private refuse(reason: MaxSelectedErrorType): false {
    this.maxSelectedError.next(reason);
    return false;
  }

  /** Leagues and matches that stay chosen keep their order, so that the pages don't rearrange them. */
  private update(chosen: Chosen, key: number, ids: readonly number[]): void {
    const before = chosen.get(key) ?? [];
    const kept = before.filter((id) => ids.includes(id));
    chosen.set(key, [...kept, ...ids.filter((id) => !before.includes(id))]);
    this.sidebar.updateSidemenu(
      this.getAllSelectedIds(this.selectedLeaguesIds),
      this.getAllSelectedIds(this.selectedMatchesIds),
    );
  }
}

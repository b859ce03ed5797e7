/*
 * Turns the match ids in the address into a selection in the sidebar services, which the list in
 * the template reacts to. The address is read once, from the route snapshot, while the component
 * is constructed. With ids, every match is loaded first, and those that are live and visible
 * replace the earlier selection. Without ids, or if none of the loaded matches can be shown, the
 * sidebar is cleared.
 */
import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { forkJoin } from 'rxjs';
import { MatchesService } from '../../offer/store/matches.service';
import { MatchesListComponent } from '../../offer/matches-list/matches-list.component';
import { ReactOnSidebarSportsMenuDirective } from '../../offer/matches-list/react-on-sidebar-sports-menu.directive';
import type { Match } from '../../records/match.model';
import { SidebarSportsCheckboxDataControllerService } from '../../offer/sidebar-sports/sidebar-sports-checkbox-data-controller.service';
import { SidebarSportsService } from '../../offer/sidebar-sports/sidebar-sports.service';

/** All live matches. If the address contains ids, as in "?matches=1,2", only these matches are shown. */
@Component({
  selector: 'live-conference-view',
  imports: [MatchesListComponent, ReactOnSidebarSportsMenuDirective],
  template: `<matches-list react-on-sidebar-sports-menu [filterBy]="['matches']" [live]="true" sortBy="rank" />`,
})
export class LiveConferenceViewComponent {
  private readonly sidebar = inject(SidebarSportsService);
  private readonly selection = inject(SidebarSportsCheckboxDataControllerService);

  constructor() {
    const matches = inject(MatchesService);
    const ids = readIds(inject(ActivatedRoute).snapshot.queryParamMap.get('matches'));
    // If one request fails, or the view is destroyed before all have finished, the earlier
    // selection stays as it was.
    if (ids.length)
      forkJoin(ids.map((id) => matches.getMatch(id)))
        .pipe(takeUntilDestroyed())
        // The list is filtered only if all requested matches could be loaded. An incomplete filter would hide a match
        // that the player asked for.
        .subscribe({ next: (found) => this.select(found), error: () => undefined });
    else this.sidebar.clearAll();
  }

  private select(found: readonly Match[]): void {
    const shown = found.filter(({ isLive, isVisible }) => isLive && isVisible);
    const idsIn = (sport: number) => shown.filter((match) => sportOf(match) === sport).map(({ id }) => id);
    if (shown.length) this.selection.clearSelectedData();
    else this.sidebar.clearAll();
    // The selection is stored per sport, so each sport is written once with all its ids. Matches 1
    // and 3 of sport 5 and match 2 of sport 10 give two calls: (5, [1, 3]) and (10, [2]).
    for (const sport of new Set(shown.map(sportOf))) this.selection.updateSelectedMatchesIds(sport, idsIn(sport));
  }
}

/**
 * The first group counts as the sport of a match, so a match needs at least one group.
 */
const sportOf = ({ sportsGroups }: Match): number => sportsGroups[0]!.id;
/**
 * Drops duplicates and parts that are not numbers: "1,x,2,2" gives [1, 2]. A missing parameter
 * gives an empty list.
 */
const readIds = (list: string | null): number[] => [
  ...new Set(
    list
      ?.split(',')
      .map(Number)
      .filter((id) => !Number.isNaN(id)),
  ),
];

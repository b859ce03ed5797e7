import { Component, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { Subject, debounceTime, filter, from, startWith, tap } from 'rxjs';
import { reading } from '../../core/requests/loaded';
import { SportsGroupsService } from '../../offer/store/sports-groups.service';
import { MatchesListComponent } from '../../offer/matches-list/matches-list.component';
import { ReactOnSidebarSportsMenuDirective } from '../../offer/matches-list/react-on-sidebar-sports-menu.directive';
import type { SportsGroup } from '../../records/sports-group.model';
import { LoadingStateComponent } from '../../ui/views/loading-state.component';
import { SidebarSportsCheckboxDataControllerService } from '../../offer/sidebar-sports/sidebar-sports-checkbox-data-controller.service';
import { type SidemenuSelection, SidebarSportsService } from '../../offer/sidebar-sports/sidebar-sports.service';
import { SelectedSportsViewService } from './selected-sports-view.service';

/**
 * The matches of the leagues that the player has chosen. If he hasn't chosen any, the leagues come from the page's
 * address.
 */
@Component({
  selector: 'selected-sports-view',
  imports: [LoadingStateComponent, MatchesListComponent, ReactOnSidebarSportsMenuDirective],
  template: `
    <!-- Creates a new list whenever the player chooses other leagues. A reused list would still show the previous
         league's matches if the new league has none. -->
    @for (choice of shown(); track choice) {
      <matches-list react-on-sidebar-sports-menu sortBy="leagues-date" [filterBy]="['leagues']" />
    } @empty {
      <loading-state [of]="fromAddress.state()" [isEmpty]="true" (retry)="fromAddress.reload()">
        <p>Lista jest pusta</p>
      </loading-state>
    }
  `,
})
export class SelectedSportsViewComponent {
  private readonly route = inject(ActivatedRoute);
  private readonly router = inject(Router);
  private readonly groups = inject(SportsGroupsService);
  private readonly sidebar = inject(SidebarSportsService);
  private readonly choices = inject(SidebarSportsCheckboxDataControllerService);

  private readonly destroyed = inject(DestroyRef);

  /**
   * This array has one entry at most: the ids of all chosen leagues, such as "12,34". The page creates a list of
   * matches for each entry, so separate ids would create several lists.
   */
  protected readonly shown = signal<readonly string[]>([]);
  private readonly addressed = new Subject<number[]>();
  protected readonly fromAddress = reading({
    params: this.addressed,
    read: (ids) => from(this.groups.getData([], ids)).pipe(tap((leagues) => this.handleLeagues(leagues))),
  });
  private wasDeselected = false;

  constructor() {
    const { visible } = inject(SelectedSportsViewService);
    visible.next(true);
    const selections = this.sidebar.sidemenuChanged.pipe(takeUntilDestroyed());
    selections.pipe(startWith(this.sidebar.sidemenu)).subscribe((selection) => this.handleSidemenuChanges(selection));
    selections
      .pipe(
        // Restoring leagues from the URL selects them one region at a time, with an event for each. Only the last event
        // has the full selection.
        debounceTime(0),
        filter(({ leagues }) => leagues.length > 0),
      )
      .subscribe(({ leagues }) => this.keepInAddress(leagues));
    this.destroyed.onDestroy(() => {
      this.sidebar.clearAll(true);
      this.sidebar.unselectAllCheckboxes();
      visible.next(false);
    });
  }

  private handleSidemenuChanges({ leagues }: SidemenuSelection): void {
    if (leagues.length) {
      this.wasDeselected = true;
      this.shown.set([leagues.join()]);
    } else if (this.wasDeselected) this.leave();
    else this.handleLeaguesFromURL();
  }

  private handleLeaguesFromURL(): void {
    const text = this.route.snapshot.queryParamMap.get('leagues') ?? '';
    const ids = text
      .split(',')
      .filter((part) => part.trim())
      .map(Number)
      .filter(Number.isFinite);
    if (!ids.length) {
      this.leave();
      return;
    }
    this.addressed.next(ids);
  }

  /** Selects the leagues whose ids are in the page's address. `leagues` contains undefined for each unknown id. */
  private handleLeagues(leagues: readonly (SportsGroup | undefined)[]): void {
    const regions = new Map<number, number[]>();
    for (const league of leagues)
      if (league) regions.set(league.parentId, [...(regions.get(league.parentId) ?? []), league.id]);
    this.choices.clearSelectedData();
    for (const [region, chosen] of regions) this.choices.updateSelectedLeaguesIds(region, chosen);
  }

  /**
   * Writes the chosen leagues into the page's address, so that they are still chosen when the player comes back from a
   * match.
   */
  private keepInAddress(leagues: readonly number[]): void {
    const text = leagues.join();
    if (this.route.snapshot.queryParamMap.get('leagues') === text) return;
    void this.router.navigate([], {
      relativeTo: this.route,
      queryParams: { leagues: text },
      queryParamsHandling: 'merge',
      replaceUrl: true,
    });
  }

  private leave(): void {
    void this.router.navigateByUrl('/pl/zaklady-bukmacherskie', { replaceUrl: true });
  }
}

/*
 * Combines the crumbs of the router state with the loaded sports groups, and opens a crumb on
 * request. The store's streams become signals, from which the manager and the displayed crumbs are
 * computed, so new groups or a new address update them. Going back and tapping a crumb choose
 * their target differently, but both end in the same private method, which does the navigation.
 */
import { Component, computed, inject, input } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import type { Crumb } from '../../core/router-state/router-state';
import {
  selectBreadcrumbWithoutBlacklisted,
  selectIsLastBreadcrumbVisible,
  selectPreviousBreadcrumb,
  selectShouldShowBreadcrumbBackButton,
  selectSubPage,
  selectVisibleBreadcrumbWithoutBlacklisted,
} from '../../core/router-state/router-selectors';
import { RouterStore } from '../../core/router-state/router-store.service';
import { SportsGroupsService } from '../store/sports-groups.service';
import { ResultsService } from '../store/results.service';
import { NavigationDirectionService } from '../../session/navigation/navigation-direction.service';
import { type BreadcrumbItem, BreadcrumbManager } from './breadcrumb-manager';

export const BreadcrumbTypes = { DEFAULT: 0, CENTER: 1, LIVE: 2, MY_BETS_NAV_MOBILE: 3 } as const;
export type BreadcrumbTypes = (typeof BreadcrumbTypes)[keyof typeof BreadcrumbTypes];

/** Breadcrumb: shows where in its section the page is, and links to the levels above. */
@Component({
  selector: 'breadcrumb',
  templateUrl: './breadcrumb.component.html',
  styleUrl: './breadcrumb.component.css',
})
export class BreadcrumbComponent {
  readonly hideBackButton = input(false);
  readonly type = input<BreadcrumbTypes>(BreadcrumbTypes.DEFAULT);

  private readonly router = inject(Router);
  private readonly state = inject(RouterStore);
  private readonly direction = inject(NavigationDirectionService);
  /**
   * Without an initial value, this is undefined until the groups arrive. `breadcrumbData` needs
   * that to tell "not loaded yet" from an empty list.
   */
  private readonly groups = toSignal(inject(SportsGroupsService).getFlattenedData());
  private readonly virtualSports = toSignal(inject(ResultsService).getVirtualSportsGroups(), { initialValue: [] });
  private readonly subPage = toSignal(this.state.select(selectSubPage));
  private readonly crumbs = toSignal(this.state.select(selectVisibleBreadcrumbWithoutBlacklisted), {
    initialValue: [],
  });
  private readonly goBackBreadcrumb = toSignal(this.state.select(selectPreviousBreadcrumb));
  private readonly allCrumbs = toSignal(this.state.select(selectBreadcrumbWithoutBlacklisted), { initialValue: [] });
  private readonly showBackButton = toSignal(this.state.select(selectShouldShowBreadcrumbBackButton));
  /** Whether the breadcrumb ends with the open page. If not, it ends with a link to the page above. */
  protected readonly isLastBreadcrumbVisible = toSignal(this.state.select(selectIsLastBreadcrumbVisible));
  protected readonly breadcrumbTypes = BreadcrumbTypes;

  /**
   * Builds a new manager for each new list of groups. Changing a single manager in place would not
   * notify the signals that read it.
   */
  private readonly manager = computed(() => {
    const manager = new BreadcrumbManager();
    manager.setFlattenedSportsGroup(this.groups() ?? []);
    return manager;
  });

  /** The crumbs with the names of their sports groups. Empty until the names have loaded. */
  protected readonly breadcrumbData = computed(() => {
    const groups = this.groups();
    return groups
      ? this.manager().unSanitizeSportsGroupsLabels(groups, this.virtualSports(), this.crumbs(), this.subPage())
      : [];
  });
  protected readonly hasBackButton = computed(() => !this.hideBackButton() && !!this.showBackButton());

  goBack(): void {
    // In the pre-match section, the level directly above may hold just one entry, so the manager
    // searches all crumbs, not the displayed ones, for a level with a choice. Other sections use
    // the previous crumb from the router state as it is.
    const target =
      this.subPage() === 'pre-matches'
        ? this.manager().getLastNotEmptyBreadcrumbToSportsGroup(this.allCrumbs())
        : this.goBackBreadcrumb();
    // Without a target, for example when there are no crumbs, the call does nothing.
    if (target) this.navigateToBreadcrumb(target);
  }

  navigateThroughBreadcrumb(crumb: BreadcrumbItem): void {
    // Outside the pre-match section, this check passes for every crumb. Within it, a crumb whose
    // group has one child and a pre-match count of 1 ignores the tap.
    if (this.manager().checkIfCanNavigateToSportsGroup(this.subPage(), crumb)) this.navigateToBreadcrumb(crumb);
  }

  private navigateToBreadcrumb({ routerPath, routerParams, fragment }: Crumb): void {
    // Comes before `navigate`, so that the direction is set by the time the router starts to
    // change the page.
    this.direction.setNavigateFromBreadcrumb();
    // Each param becomes a path segment of its own after `routerPath`. If `fragment` is undefined,
    // the new address has none.
    void this.router.navigate([routerPath, ...routerParams], { fragment });
  }
}

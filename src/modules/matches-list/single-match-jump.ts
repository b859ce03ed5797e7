import { Location } from '@angular/common';
import { Service, inject } from '@angular/core';
import { type ActivatedRoute, Router } from '@angular/router';
import { take } from 'rxjs';
import { selectBreadcrumb } from '../../store/router-selectors';
import { RouterStore } from '../../store/router-store.service';
import { NavigationDirectionTypes } from '../shared/enums/app.enums';
import type { Match } from '../shared/models/match.model';
import { NavigationDirectionService } from '../shared/navigation/navigation-direction.service';
import { NavigateFromTypes } from '../shared/offer/navigate-from-types';
import { SingleMatchViewService } from '../single-match-view/single-match-view.service';

const FRAGMENT = NavigateFromTypes.NAVIGATE_FROM_SINGLE_SPORTS_GROUP;

/** A list that was opened by itself and holds a single match passes on to it, and is passed over on the way back. */
@Service()
export class SingleMatchJump {
  private readonly direction = inject(NavigationDirectionService);
  private readonly pages = inject(SingleMatchViewService);
  private readonly state = inject(RouterStore);
  private readonly location = inject(Location);
  private readonly router = inject(Router);

  /** The step to take once the list turns out to hold one match; none when it was opened by the user's own choice. */
  prepare({ snapshot }: ActivatedRoute): ((match: Match) => void) | undefined {
    if (snapshot.fragment !== FRAGMENT) return undefined;
    let direction: NavigationDirectionTypes | undefined;
    this.direction
      .getDirection()
      .pipe(take(1))
      .subscribe((value) => (direction = value));
    return (match) => {
      if (direction === NavigationDirectionTypes.forwardByRouter) this.pages.openMatch(match, { fragment: FRAGMENT });
      else if (direction === NavigationDirectionTypes.backByBrowserButton) this.location.back();
      else this.toParentCrumb();
    };
  }

  private toParentCrumb(): void {
    this.state
      .select(selectBreadcrumb)
      .pipe(take(1))
      .subscribe((crumbs) => {
        const parent = crumbs.at(-2);
        if (!parent) return;
        this.direction.setNavigateFromBreadcrumb();
        void this.router.navigate([parent.routerPath, ...parent.routerParams]);
      });
  }
}

import type { Route, Routes } from '@angular/router';
import { AuthorizationGuardService } from '../../session/guards/authorization-guard.service';
import { BreadcrumbsSubPageGuardService } from '../../session/guards/breadcrumbs-sub-page-guard.service';
import { MyBetsDetailsComponent } from './details/my-bets-details.component';
import { MyBetsListComponent } from './list/my-bets-list.component';
import { MyBetsTerminalComponent } from './list/my-bets-terminal.component';
import { MyBetsComponent } from './list/my-bets.component';
import { MyBetsSystemCombinationDetailsComponent } from './system/my-bets-system-combination-details.component';

const ITEMS_PER_PAGE = 20;

/** `subPage` is stored in `PageService`, where nothing reads it so far. */
const section = (component: Route['component'], subPage?: string): Routes => {
  const data = subPage ? { subPage } : {};
  return [
    {
      path: '',
      component,
      data: { ...data, itemsPerPage: ITEMS_PER_PAGE },
      canActivate: [BreadcrumbsSubPageGuardService],
      canActivateChild: [BreadcrumbsSubPageGuardService],
      children: [
        { path: '', pathMatch: 'full', redirectTo: 'moje-zaklady' },
        {
          path: 'moje-zaklady',
          label: 'Moje zakłady',
          data,
          children: [
            {
              path: '',
              pathMatch: 'full',
              component: MyBetsListComponent,
              data,
              canActivate: [AuthorizationGuardService],
            },
            // This route has no guard: anybody who has a coupon's code may open the coupon, even without a login.
            { path: ':id', component: MyBetsDetailsComponent, data },
            { path: ':id/:id', component: MyBetsSystemCombinationDetailsComponent, data },
          ],
        },
        { path: 'my-bets', redirectTo: 'moje-zaklady' },
      ],
    },
  ];
};

export const myBetsRoutes: Routes = section(MyBetsComponent, 'my-bets');

/** The pages of "Moje zakłady" on a shop terminal, where they take the full width. */
export const myBetsTerminalRoutes: Routes = section(MyBetsTerminalComponent);

import type { Routes } from '@angular/router';
import { AuthorizationGuardService } from '../../../session/guards/authorization-guard.service';
import { BreadcrumbsSubPageGuardService } from '../../../session/guards/breadcrumbs-sub-page-guard.service';
import { NewTermsAcceptedGuardService } from '../../../session/guards/new-terms-accepted-guard.service';

const data = { subPage: 'my-bonuses' };

export const myBonusesRoutes: Routes = [
  {
    path: '',
    label: 'Moje bonusy',
    data,
    canActivate: [AuthorizationGuardService, NewTermsAcceptedGuardService, BreadcrumbsSubPageGuardService],
    loadComponent: () => import('./my-bonuses.component').then((m) => m.MyBonusesComponent),
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'dostępny' },
      {
        path: 'dostępny',
        label: 'Dostępne bonusy',
        data,
        loadComponent: () => import('./available.component').then((m) => m.AvailableComponent),
      },
      {
        path: 'wygasły',
        label: 'Wygasłe bonusy',
        data,
        loadComponent: () => import('./expired.component').then((m) => m.ExpiredComponent),
      },
    ],
  },
];

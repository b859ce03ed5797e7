import type { Routes } from '@angular/router';
import { BreadcrumbsSubPageGuardService } from '../../session/guards/breadcrumbs-sub-page-guard.service';

export const appVersionRoutes: Routes = [
  {
    path: '',
    data: { subPage: 'app-version' },
    canActivate: [BreadcrumbsSubPageGuardService],
    loadComponent: () => import('./app-version.component').then((m) => m.AppVersionComponent),
  },
];

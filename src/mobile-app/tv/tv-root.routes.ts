import type { Routes } from '@angular/router';
import { DIALOG_OUTLET } from '../../core/dialogs/dialog-address';

export const tvRootRoutes: Routes = [
  {
    path: 'confirmation',
    outlet: DIALOG_OUTLET,
    loadComponent: () =>
      import('../../ui/dialogs/confirmation-modal.component').then((m) => m.ConfirmationModalComponent),
  },
  {
    path: 'error',
    outlet: DIALOG_OUTLET,
    loadComponent: () => import('../../ui/dialogs/error-modal.component').then((m) => m.ErrorModalComponent),
  },
  { path: '', pathMatch: 'full', redirectTo: 'en' },
  { path: 'en', loadChildren: () => import('../../shop/tv/tv.routes').then((m) => m.tvRoutes) },
  // Nobody stands there to find the way back.
  { path: '**', redirectTo: 'en' },
];

import type { Route, Routes } from '@angular/router';
import { emptyDialog } from '../modules/shared/empty/empty-routes';
import { DIALOG_OUTLET } from '../modules/core/dialogs/dialog-address';
import { AuthorizationGuardService } from '../modules/shared/guards/authorization-guard.service';
import { NewTermsAcceptedGuardService } from '../modules/shared/guards/new-terms-accepted-guard.service';
import { accountDialogs } from '../modules/user-manager/authorization-bar.routes';
import { edition } from './edition';

/** Every dialog of the app, opened and closed by `DialogOutletService` alone. */
const dialogs: Routes = [
  {
    path: 'confirmation',
    loadComponent: () =>
      import('../modules/shared/dialogs/confirmation-modal.component').then((m) => m.ConfirmationModalComponent),
  },
  {
    path: 'error',
    loadComponent: () => import('../modules/shared/dialogs/error-modal.component').then((m) => m.ErrorModalComponent),
  },
  {
    path: 'betslip-settings',
    canActivate: [AuthorizationGuardService, NewTermsAcceptedGuardService],
    loadComponent: () =>
      import('../modules/betslip/screens/options/betslip-settings.component').then((m) => m.BetslipSettingsComponent),
  },
  {
    path: 'parallel-limits-modal',
    loadComponent: () =>
      import('../modules/shared/views/parallel-limits-modal.component').then((m) => m.ParallelLimitsModalComponent),
  },
  {
    path: 'qrcode-scanner',
    loadComponent: () =>
      import('../modules/qrcode-scanner/qrcode-scanner-view.component').then((m) => m.QrcodeScannerViewComponent),
  },
  emptyDialog('qrcode-login-modal', 'Logowanie'),
  emptyDialog('preview-ticket-modal', 'Podgląd kuponu'),
  emptyDialog('block-terminal', 'Skan'),
  emptyDialog('qr-login-generator', 'Generator kodu logowania'),
  {
    path: 'bonus',
    loadComponent: () => import('../modules/bonus/bonus-modal.component').then((m) => m.BonusModalComponent),
  },
  ...accountDialogs,
];

export const mainRoutes: Routes = [
  ...dialogs.map((route): Route => ({ ...route, outlet: DIALOG_OUTLET })),
  { path: '', pathMatch: 'full', redirectTo: 'pl' },
  { path: 'pl', loadChildren: edition.homeRoutes },
  { path: 'en', redirectTo: 'pl' },
  {
    path: '404',
    pathMatch: 'full',
    loadComponent: () => import('../modules/shared/views/not-found.component').then((m) => m.NotFoundComponent),
  },
  ...edition.unknownAddresses,
];

import type { Route, Routes } from '@angular/router';
import { emptyDialog } from '../modules/shared/empty/empty-routes';
import { DIALOG_OUTLET } from '../modules/core/dialogs/dialog-address';
import { accountDialogs } from '../modules/user-manager/authorization-bar.routes';

const inAppBrowser: Pick<Route, 'loadComponent'> = {
  loadComponent: () => import('../modules/shared/empty/empty-page.component').then((m) => m.EmptyPageComponent),
};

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
  emptyDialog('betslip-settings', 'Ustawienia kuponu'),
  emptyDialog('parallel-limits-modal', 'Ważna aktualizacja funkcjonalności limitów'),
  emptyDialog('qrcode-scanner', 'Skan'),
  emptyDialog('qrcode-login-modal', 'Logowanie'),
  emptyDialog('preview-ticket-modal', 'Podgląd kuponu'),
  emptyDialog('block-terminal', 'Skan'),
  emptyDialog('qr-login-generator', 'Generator kodu logowania'),
  emptyDialog('bonus', 'Bonus'),
  ...accountDialogs,
];

export const mainRoutes: Routes = [
  ...dialogs.map((route): Route => ({ ...route, outlet: DIALOG_OUTLET })),
  { path: '', pathMatch: 'full', redirectTo: 'pl' },
  { path: 'pl', loadChildren: () => import('../modules/home/home-mobile.routes').then((m) => m.homeMobileRoutes) },
  { path: 'en', redirectTo: 'pl' },
  { path: '404', pathMatch: 'full', ...inAppBrowser },
  { path: 'in-app-browser', pathMatch: 'full', ...inAppBrowser },
  { path: '**', ...inAppBrowser },
];

import type { Route, Routes } from '@angular/router';
import { DIALOG_OUTLET } from '../core/dialogs/dialog-address';
import { AuthorizationGuardService } from '../session/guards/authorization-guard.service';
import { NewTermsAcceptedGuardService } from '../session/guards/new-terms-accepted-guard.service';
import { openedByApp } from '../session/guards/opened-by-app.guard';
import { accountDialogs } from '../account/account-dialogs.routes';
import { edition } from './edition';

/** All dialogs of the app. Only `DialogOutletService` opens and closes them. */
const dialogs: Routes = [
  {
    path: 'confirmation',
    canActivate: [openedByApp],
    loadComponent: () => import('../ui/dialogs/confirmation-modal.component').then((m) => m.ConfirmationModalComponent),
  },
  {
    path: 'error',
    canActivate: [openedByApp],
    loadComponent: () => import('../ui/dialogs/error-modal.component').then((m) => m.ErrorModalComponent),
  },
  {
    path: 'betslip-settings',
    canActivate: [AuthorizationGuardService, NewTermsAcceptedGuardService],
    loadComponent: () =>
      import('../betting/betslip/screens/options/betslip-settings.component').then((m) => m.BetslipSettingsComponent),
  },
  {
    path: 'qrcode-scanner',
    loadComponent: () =>
      import('../shop/qrcode-scanner/qrcode-scanner-view.component').then((m) => m.QrcodeScannerViewComponent),
  },
  {
    path: 'qrcode-login-modal',
    loadComponent: () =>
      import('../shop/qrcode-login-generator/qrcode-login-modal.component').then((m) => m.QrcodeLoginModalComponent),
  },
  {
    path: 'preview-ticket-modal',
    loadComponent: () =>
      import('../shop/qrcode-scanner/preview-ticket-modal.component').then((m) => m.PreviewTicketModalComponent),
  },
  {
    path: 'block-terminal',
    loadComponent: () =>
      import('../shop/terminal-block/block-terminal.component').then((m) => m.BlockTerminalComponent),
  },
  {
    path: 'qr-login-generator',
    loadComponent: () =>
      import('../shop/qrcode-login-generator/qr-login-generator.component').then((m) => m.QrLoginGeneratorComponent),
  },
  {
    path: 'bonus',
    loadComponent: () => import('../betting/bonus/bonus-modal.component').then((m) => m.BonusModalComponent),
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
    loadComponent: () => import('../ui/views/not-found.component').then((m) => m.NotFoundComponent),
  },
  ...edition.unknownAddresses,
];

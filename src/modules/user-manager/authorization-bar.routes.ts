/*
 * Maps the path of each account dialog either to a component fetched by dynamic import or to an
 * `emptyDialog` entry with a title. Where an entry is spread, the `data` written after it replaces
 * any `data` from the spread as a whole; nothing is merged, so the title is given there again.
 */
import type { Routes } from '@angular/router';
import { emptyDialog } from '../shared/empty/empty-routes';

/** The account dialogs; each is loaded when it first opens. */
export const accountDialogs: Routes = [
  emptyDialog('accept-new-terms', 'Nowy regulamin'),
  emptyDialog('confirm-limits-modal', 'Potwierdź zmianę limitów'),
  emptyDialog('responsible-gaming-set-limits', 'Limity'),
  { path: 'login', loadComponent: () => import('./login/login.component').then((m) => m.LoginButtonComponent) },
  {
    path: 'login-mobile',
    // `then` picks the class out of the loaded module, because the router needs the component
    // itself unless it is the default export.
    loadComponent: () => import('./login/_mobile/login-mobile.component').then((m) => m.LoginMobileComponent),
  },
  { ...emptyDialog('cashvio', 'Cashvio'), data: { title: 'Cashvio', cashvioLoginModal: true } },
  { ...emptyDialog('cashvio-payment', 'Cashvio'), data: { title: 'Cashvio', cashvioLoginModal: true } },
  { path: 'logout', loadComponent: () => import('./logout/auto-logout.component').then((m) => m.LogoutComponent) },
  { ...emptyDialog('register', 'Rejestracja'), data: { title: 'Rejestracja', registration: 'OneStep' } },
  { ...emptyDialog('register-two-steps', 'Rejestracja'), data: { title: 'Rejestracja', registration: 'TwoSteps' } },
  emptyDialog('register-five-steps', 'Rejestracja'),
  emptyDialog('remind-password', 'Przypomnienie hasła'),
  emptyDialog('restart-password', 'Zmiana hasła'),
  emptyDialog('general-data-protection-regulation', 'Zgody'),
  emptyDialog('reality-check', 'Kontrola czasu gry'),
  {
    path: 'two-factor-authentication',
    // A failed download rejects this promise, and the navigation to the dialog fails with it.
    loadComponent: () =>
      import('./two-factor-authentication/two-factor-authentication.component').then(
        (m) => m.TwoFactorAuthenticationComponent,
      ),
  },
];

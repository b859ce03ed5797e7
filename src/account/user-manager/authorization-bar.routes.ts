/*
 * Builds the route table of the account dialogs. Plain entries come from emptyDialog with a path
 * and a Polish title, while the others import a component of their own through loadComponent.
 * Guards are added per entry: AuthorizationGuardService on the limits and reality-check dialogs,
 * RegistrationGuard on the two paths built by registration.
 */
import type { Route, Routes } from '@angular/router';
import { RegistrationType } from '../../environments/registrations.enums';
import { RegistrationGuard } from '../registration/registration-guard.service';
import { emptyDialog } from '../../ui/empty/empty-routes';
import { AuthorizationGuardService } from '../../session/guards/authorization-guard.service';

/**
 * The keys after the spread win over equal ones from emptyDialog, and data is replaced whole, not
 * merged. So 'register-two-steps' carries RegistrationType.TwoSteps in data.registration under the
 * same title as 'register'.
 */
const registration = (path: string, type: RegistrationType): Route => ({
  ...emptyDialog(path, 'Rejestracja'),
  data: { title: 'Rejestracja', registration: type },
  canActivate: [RegistrationGuard],
});

/** The account dialogs; each is loaded when it first opens. */
export const accountDialogs: Routes = [
  emptyDialog('accept-new-terms', 'Nowy regulamin'),
  emptyDialog('confirm-limits-modal', 'Potwierdź zmianę limitów'),
  { ...emptyDialog('responsible-gaming-set-limits', 'Limity'), canActivate: [AuthorizationGuardService] },
  { path: 'login', loadComponent: () => import('./login/login.component').then((m) => m.LoginButtonComponent) },
  {
    path: 'login-mobile',
    // import() resolves to the whole module, so then picks the named class from it.
    loadComponent: () => import('./login/_mobile/login-mobile.component').then((m) => m.LoginMobileComponent),
  },
  {
    path: 'cashvio',
    data: { cashvioLoginModal: true },
    loadComponent: () => import('./cashvio-login/cashvio-login.component').then((m) => m.CashvioLoginComponent),
  },
  {
    path: 'cashvio-payment',
    data: { cashvioLoginModal: true },
    // Sets the same cashvioLoginModal flag as the 'cashvio' entry, but loads the deposit component
    // from the payments folder.
    loadComponent: () => import('../payments/deposit/cashvio-deposit.component').then((m) => m.CashvioDepositComponent),
  },
  { path: 'logout', loadComponent: () => import('./logout/auto-logout.component').then((m) => m.LogoutComponent) },
  registration('register', RegistrationType.OneStep),
  registration('register-two-steps', RegistrationType.TwoSteps),
  emptyDialog('register-five-steps', 'Rejestracja'),
  emptyDialog('remind-password', 'Przypomnienie hasła'),
  emptyDialog('restart-password', 'Zmiana hasła'),
  emptyDialog('general-data-protection-regulation', 'Zgody'),
  { ...emptyDialog('reality-check', 'Kontrola czasu gry'), canActivate: [AuthorizationGuardService] },
  {
    path: 'two-factor-authentication',
    loadComponent: () =>
      import('./two-factor-authentication/two-factor-authentication.component').then(
        (m) => m.TwoFactorAuthenticationComponent,
      ),
  },
];

import type { Route, Routes } from '@angular/router';
import { RegistrationType } from '../environments/registrations.enums';
import { LogoutComponent } from './login/logout/auto-logout.component';
import { RegistrationGuard } from './registration/registration-guard.service';
import { AuthorizationGuardService } from '../session/guards/authorization-guard.service';
import { openedByApp } from '../session/guards/opened-by-app.guard';

const registration = (path: string, type: RegistrationType, loadComponent: Route['loadComponent']): Route => ({
  path,
  data: { registration: type },
  canActivate: [RegistrationGuard],
  loadComponent,
});

const secondStep = () =>
  import('./login/two-factor-authentication/two-factor-authentication.component').then(
    (m) => m.TwoFactorAuthenticationComponent,
  );
/**
 * Loads the dialog of the login's second step in advance. Otherwise, a new release could remove its file from the
 * server while the player is typing his password.
 */
const withSecondStep = <T>(dialog: Promise<T>): Promise<T> =>
  Promise.all([dialog, secondStep()]).then(([component]) => component);

export const accountDialogs: Routes = [
  {
    path: 'accept-new-terms',
    canActivate: [openedByApp],
    loadComponent: () =>
      import('./compulsory/accept-new-terms/accept-new-terms.component').then((m) => m.AcceptNewTermsComponent),
  },
  {
    path: 'general-data-protection-regulation',
    canActivate: [openedByApp],
    loadComponent: () =>
      import('./compulsory/general-data-protection-regulation/general-data-protection-regulation.component').then(
        (m) => m.GeneralDataProtectionRegulationComponent,
      ),
  },
  {
    path: 'responsible-gaming-set-limits',
    canActivate: [AuthorizationGuardService, openedByApp],
    loadComponent: () => import('./compulsory/set-limits-modal.component').then((m) => m.SetLimitsModalComponent),
  },
  {
    path: 'restart-password',
    canActivate: [openedByApp],
    loadComponent: () =>
      import('./compulsory/restart-password/restart-password.component').then((m) => m.RestartPasswordComponent),
  },
  {
    path: 'parallel-limits-modal',
    canActivate: [openedByApp],
    loadComponent: () =>
      import('./compulsory/parallel-limits-modal.component').then((m) => m.ParallelLimitsModalComponent),
  },
  {
    path: 'confirm-limits-modal',
    canActivate: [openedByApp],
    loadComponent: () =>
      import('./compulsory/confirm-limits/confirm-limits-modal.component').then((m) => m.ConfirmLimitsModalComponent),
  },
  {
    path: 'reality-check',
    canActivate: [AuthorizationGuardService, openedByApp],
    loadComponent: () => import('./compulsory/reality-check.component').then((m) => m.RealityCheckComponent),
  },
  {
    path: 'login',
    loadComponent: () => withSecondStep(import('./login/login.component').then((m) => m.LoginButtonComponent)),
  },
  {
    path: 'login-mobile',
    loadComponent: () =>
      withSecondStep(import('./login/mobile/login-mobile.component').then((m) => m.LoginMobileComponent)),
  },
  {
    path: 'cashvio',
    data: { cashvioLoginModal: true },
    loadComponent: () => import('./login/cashvio-login/cashvio-login.component').then((m) => m.CashvioLoginComponent),
  },
  {
    path: 'cashvio-payment',
    data: { cashvioLoginModal: true },
    loadComponent: () => import('./payments/deposit/cashvio-deposit.component').then((m) => m.CashvioDepositComponent),
  },
  // Not lazy-loaded: logging out must not wait for a download.
  { path: 'logout', component: LogoutComponent },
  registration('register', RegistrationType.OneStep, () =>
    import('./registration/one-step/registration.component').then((m) => m.RegistrationComponent),
  ),
  registration('register-two-steps', RegistrationType.TwoSteps, () =>
    import('./registration/two-steps/registration-two-steps.component').then((m) => m.RegistrationTwoStepsComponent),
  ),
  registration('register-five-steps', RegistrationType.FiveSteps, () =>
    import('./registration/five-steps/registration-five-steps.component').then((m) => m.RegistrationButtonComponent),
  ),
  {
    path: 'remind-password',
    loadComponent: () =>
      import('./login/remind-password/remind-password.component').then((m) => m.RemindPasswordComponent),
  },
  {
    path: 'two-factor-authentication',
    loadComponent: secondStep,
  },
];

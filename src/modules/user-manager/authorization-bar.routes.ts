import type { Routes } from '@angular/router';
import { emptyDialog } from '../shared/empty/empty-routes';

/** The account dialogs; each is loaded when it first opens. */
export const accountDialogs: Routes = [
  emptyDialog('accept-new-terms', 'Nowy regulamin'),
  emptyDialog('confirm-limits-modal', 'Potwierdź zmianę limitów'),
  emptyDialog('responsible-gaming-set-limits', 'Limity'),
  emptyDialog('login', 'Logowanie'),
  emptyDialog('login-mobile', 'Logowanie'),
  { ...emptyDialog('cashvio', 'Cashvio'), data: { title: 'Cashvio', cashvioLoginModal: true } },
  { ...emptyDialog('cashvio-payment', 'Cashvio'), data: { title: 'Cashvio', cashvioLoginModal: true } },
  emptyDialog('logout', 'Wyloguj'),
  { ...emptyDialog('register', 'Rejestracja'), data: { title: 'Rejestracja', registration: 'OneStep' } },
  { ...emptyDialog('register-two-steps', 'Rejestracja'), data: { title: 'Rejestracja', registration: 'TwoSteps' } },
  emptyDialog('register-five-steps', 'Rejestracja'),
  emptyDialog('remind-password', 'Przypomnienie hasła'),
  emptyDialog('restart-password', 'Zmiana hasła'),
  emptyDialog('general-data-protection-regulation', 'Zgody'),
  emptyDialog('reality-check', 'Kontrola czasu gry'),
  emptyDialog('two-factor-authentication', 'Logowanie'),
];

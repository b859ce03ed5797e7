/*
 * Maps the addresses of the payment section to pages and dialogs, whose code is fetched only when
 * they are opened. The pages are children of one guarded shell. The dialogs stand beside that
 * shell and open in an outlet of their own, so its guards don't run for them.
 */
import type { Route, Routes } from '@angular/router';
import { config } from '../../environments/config';
import { DIALOG_OUTLET } from '../../core/dialogs/dialog-address';
import { AuthorizationGuardService } from '../../session/guards/authorization-guard.service';
import { BreadcrumbsSubPageGuardService } from '../../session/guards/breadcrumbs-sub-page-guard.service';
import { NewTermsAcceptedGuardService } from '../../session/guards/new-terms-accepted-guard.service';

/**
 * Guests may open these pages, because `AuthorizationGuardService` makes an exception for the name `payments`. Each
 * page decides what a guest sees.
 */
const data = { subPage: 'payments' };
/**
 * Used for the shell and for its children: `canActivate` runs on entering the section,
 * `canActivateChild` also on moves between its pages, when the shell stays active.
 */
const guards = [AuthorizationGuardService, BreadcrumbsSubPageGuardService];

/**
 * Returns two routes, hence the spread at each call: the page and a redirect from its alias, as
 * from `deposit` to `wplata`. `route` comes last, so it can replace the common label or data.
 */
const page = (path: string, alias: string, label: string, route: Route): Routes => [
  { path, label, data, ...route },
  { path: alias, redirectTo: path },
];
const dialog = (path: string, loadComponent: Route['loadComponent']): Route => ({
  path,
  outlet: DIALOG_OUTLET,
  loadComponent,
});
/**
 * The three result dialogs share one module. It is wrapped in a function so that the import starts
 * only when one of them opens.
 */
const depositModals = () => import('./deposit/deposit-modals.component');

export const paymentsRoutes: Routes = [
  dialog('fail', () => depositModals().then((m) => m.DepositModalFailComponent)),
  dialog('success', () => depositModals().then((m) => m.DepositModalSuccessComponent)),
  dialog('abort', () => depositModals().then((m) => m.DepositModalAbortComponent)),
  dialog('add-bank-account', () => import('./form/add-bank-account.component').then((m) => m.AddBankAccountComponent)),
  {
    path: '',
    data,
    canActivate: guards,
    canActivateChild: guards,
    loadComponent: () => import('./payments.component').then((m) => m.PaymentsComponent),
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'wplata' },
      ...page('wplata', 'deposit', 'Wpłata', {
        canActivate: [NewTermsAcceptedGuardService],
        // The setting is looked up when the page is first opened, and only the chosen variant is
        // fetched.
        loadComponent: () =>
          config.customEnvironment?.depositBonusFirst
            ? import('./deposit/bonus-first-page.component').then((m) => m.BonusFirstPageComponent)
            : import('./deposit/deposit-page.component').then((m) => m.DepositPageComponent),
      }),
      ...page('wypłata', 'withdraw', 'Wypłata', {
        loadComponent: () => import('./withdraw/withdraw-page.component').then((m) => m.WithdrawPageComponent),
      }),
      ...page('historia', 'history', 'Historia', {
        loadComponent: () => import('./history/history-page.component').then((m) => m.HistoryPageComponent),
      }),
      ...page('oczekujace-wyplaty', 'awaiting-withdrawals', 'Oczekujące wypłaty', {
        loadComponent: () =>
          import('./history/withdrawals-in-progress.component').then((m) => m.WithdrawalsInProgressComponent),
      }),
      ...page('kod promocyjny', 'promocode', 'Kod Promocyjny', {
        loadComponent: () => import('./promocode/promocode-page.component').then((m) => m.PromocodePageComponent),
      }),
    ],
  },
];

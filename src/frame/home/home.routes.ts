import type { Routes } from '@angular/router';
import { contentRoutes } from '../../content/content.routes';
import { section } from '../../core/router-state/section';
import { MarketSelectService } from '../../offer/markets-list/market-select.service';
import { HomeComponent } from './home.component';
import { BreadcrumbsSubPageGuardService } from '../../session/guards/breadcrumbs-sub-page-guard.service';

/** The sections below "/pl". */
export const homeRoutes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    canActivate: [BreadcrumbsSubPageGuardService],
    providers: [MarketSelectService],
    component: HomeComponent,
  },
  { path: 'home', redirectTo: '' },
  ...section('zaklady-na-zywo', 'live', 'Zakłady na żywo', {
    loadChildren: () => import('../../sports/live/live.routes').then((m) => m.liveRoutes),
  }),
  ...section('zaklady-bukmacherskie', 'pre-matches', 'Zakłady Sportowe', {
    loadChildren: () => import('../../sports/pre-matches/pre-matches.routes').then((m) => m.preMatchesRoutes),
  }),
  ...section('ustawienia', 'settings', 'Konto', {
    loadChildren: () => import('../../account/settings/settings.routes').then((m) => m.settingsRoutes),
  }),
  ...section('platnosci', 'payments', 'Płatności', {
    loadChildren: () => import('../../account/payments/payments.routes').then((m) => m.paymentsRoutes),
  }),
  ...section('zaklady', 'bets', 'Zakłady', {
    loadChildren: () => import('../../betting/my-bets/my-bets.routes').then((m) => m.myBetsRoutes),
  }),
  {
    path: '',
    label: 'Bonusy',
    children: [
      {
        path: 'moje-bonusy',
        loadChildren: () => import('../../account/bonuses/my-bonuses/my-bonuses.routes').then((m) => m.myBonusesRoutes),
      },
      { path: 'my-bonuses', redirectTo: 'moje-bonusy' },
    ],
  },
  ...section('wyniki', 'results', 'Wyniki', {
    loadChildren: () => import('../../sports/results-center/results-center.routes').then((m) => m.resultsCenterRoutes),
  }),
  {
    path: 'website',
    loadComponent: () => import('../external-page/external-page.component').then((m) => m.ExternalPageComponent),
  },
  ...section('wersja-aplikacji', 'app-version', 'Wersja aplikacji', {
    loadChildren: () => import('../app-version/app-version.routes').then((m) => m.appVersionRoutes),
  }),
  ...section('raporty-dzienne', 'daily-reports', 'raport dzienny', {
    loadChildren: () =>
      import('../../shop/merchant-daily-reports/merchant-daily-reports.routes').then(
        (m) => m.merchantDailyReportsRoutes,
      ),
  }),
  ...section('ustawienia-mapowania', 'mapping-settings', 'Ustawienia Mapowania', {
    loadChildren: () =>
      import('../../shop/mapping-settings/mapping-settings.routes').then((m) => m.mappingSettingsRoutes),
  }),
  ...contentRoutes,
];

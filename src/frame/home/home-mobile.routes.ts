import type { Route, Routes } from '@angular/router';
import { MarketSelectService } from '../../offer/markets-list/market-select.service';
import { HomeComponent } from './home.component';
import { BreadcrumbsSubPageGuardService } from '../../session/guards/breadcrumbs-sub-page-guard.service';

/** A section under its Polish path, and the English word that leads to it. */
const section = (path: string, alias: string | null, label: string, load: Route['loadChildren']): Routes => [
  { path, label, loadChildren: load },
  ...(alias ? [{ path: alias, redirectTo: path }] : []),
];

/** The phone's sections below "/pl"; the first that matches wins. */
export const homeMobileRoutes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    canActivate: [BreadcrumbsSubPageGuardService],
    providers: [MarketSelectService],
    component: HomeComponent,
  },
  { path: 'home', redirectTo: '' },
  ...section('zaklady-na-zywo', 'live', 'Zakłady na żywo', () =>
    import('../../sports/live/live.routes').then((m) => m.liveRoutes),
  ),
  ...section('zaklady-bukmacherskie', 'pre-matches', 'Zakłady Sportowe', () =>
    import('../../sports/pre-matches/pre-matches.routes').then((m) => m.preMatchesRoutes),
  ),
  ...section('ustawienia', 'settings', 'Konto', () =>
    import('../../account/settings/settings.routes').then((m) => m.settingsRoutes),
  ),
  ...section('platnosci', 'payments', 'Płatności', () =>
    import('../../account/payments/payments.routes').then((m) => m.paymentsRoutes),
  ),
  ...section('promocje', 'promotions', 'Promocje', () =>
    import('../../content/main-promotions/main-promotions.routes').then((m) => m.mainPromotionsRoutes),
  ),
  ...section('qv-punkty', 'qv-points', 'Qv-punkty', () =>
    import('../../content/qv-points-page/qv-points-page.routes').then((m) => m.qvPointsPageRoutes),
  ),
  ...section('o-nas', 'about-us', 'O-nas', () =>
    import('../../content/about-us-page/about-us-page.routes').then((m) => m.aboutUsPageRoutes),
  ),
  ...section('pomoc', 'help', 'Pomoc', () =>
    import('../../content/help-page/help-page.routes').then((m) => m.helpPageRoutes),
  ),
  ...section('faq', null, 'Faq', () => import('../../content/faq-page/faq-page.routes').then((m) => m.faqPageRoutes)),
  ...section('jak-grac', 'how-to-play', 'Jak-grac', () =>
    import('../../content/how-to-play-page/how-to-play-page.routes').then((m) => m.howToPlayPageRoutes),
  ),
  ...section('polityka-prywatnosci', 'privacy-policy', 'Polityka-prywatnosci', () =>
    import('../../content/privacy-policy-page/privacy-policy-page.routes').then((m) => m.privacyPolicyPageRoutes),
  ),
  ...section('regulamin', 'regulations', 'Regulamin', () =>
    import('../../content/regulations/regulations.routes').then((m) => m.regulationsRoutes),
  ),
  ...section('zmiany-w-regulacjach', 'regulations-amendments', 'Zmiany-w-regulacjach', () =>
    import('../../content/regulations-amendments-page/regulations-amendments-page.routes').then(
      (m) => m.regulationsAmendmentsPageRoutes,
    ),
  ),
  ...section('odpowiedzialna-gra', 'responsible-gaming', 'Odpowiedzialna-gra', () =>
    import('../../content/responsible-gaming-page/responsible-gaming-page.routes').then(
      (m) => m.responsibleGamingPageRoutes,
    ),
  ),
  ...section('kalendarz-adwentowy', 'advent-calendar', 'Kalendarz-adwentowy', () =>
    import('../../content/advent-calendar-page/advent-calendar-page.routes').then((m) => m.adventCalendarPageRoutes),
  ),
  ...section('wyplata', 'cashout', 'Wypłata', () =>
    import('../../content/cashout-page/cashout-page.routes').then((m) => m.cashoutPageRoutes),
  ),
  ...section('zaklady', 'bets', 'Zakłady', () =>
    import('../../betting/my-bets/my-bets.routes').then((m) => m.myBetsRoutes),
  ),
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
  ...section('wyniki', 'results', 'Wyniki', () =>
    import('../../sports/results-center/results-center.routes').then((m) => m.resultsCenterRoutes),
  ),
  {
    path: 'website',
    loadComponent: () => import('../external-page/external-page.component').then((m) => m.ExternalPageComponent),
  },
  ...section('sporty-wirtualne', 'virtual-sports', 'Sporty wirtualne', () =>
    import('../../content/leap-virtual-sports/leap-virtual-sports.routes').then((m) => m.leapVirtualSportsRoutes),
  ),
  ...section('wersja-aplikacji', 'app-version', 'Wersja aplikacji', () =>
    import('../app-version/app-version.routes').then((m) => m.appVersionRoutes),
  ),
  ...section('raporty-dzienne', 'daily-reports', 'raport dzienny', () =>
    import('../../shop/merchant-daily-reports/merchant-daily-reports.routes').then((m) => m.merchantDailyReportsRoutes),
  ),
  ...section('ustawienia-mapowania', 'mapping-settings', 'Ustawienia Mapowania', () =>
    import('../../shop/mapping-settings/mapping-settings.routes').then((m) => m.mappingSettingsRoutes),
  ),
];

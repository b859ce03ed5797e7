import type { Route, Routes } from '@angular/router';
import { MarketSelectService } from '../../offer/markets-list/market-select.service';
import { HomeComponent } from './home.component';
import { emptySection } from '../../ui/empty/empty-routes';
import { BreadcrumbsSubPageGuardService } from '../../session/guards/breadcrumbs-sub-page-guard.service';

/** A section under its Polish path, and the English word that leads to it. */
const section = (path: string, alias: string | null, label: string, load: Route['loadChildren']): Routes => [
  { path, label, loadChildren: load },
  ...(alias ? [{ path: alias, redirectTo: path }] : []),
];
const empty = () => emptySection;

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
  ...section('ustawienia', 'settings', 'Konto', empty),
  ...section('platnosci', 'payments', 'Płatności', () =>
    import('../../account/payments/payments.routes').then((m) => m.paymentsRoutes),
  ),
  ...section('promocje', 'promotions', 'Promocje', empty),
  ...section('qv-punkty', 'qv-points', 'Qv-punkty', empty),
  ...section('o-nas', 'about-us', 'O-nas', empty),
  ...section('pomoc', 'help', 'Pomoc', empty),
  ...section('faq', null, 'Faq', empty),
  ...section('jak-grac', 'how-to-play', 'Jak-grac', empty),
  ...section('polityka-prywatnosci', 'privacy-policy', 'Polityka-prywatnosci', empty),
  ...section('regulamin', 'regulations', 'Regulamin', empty),
  ...section('zmiany-w-regulacjach', 'regulations-amendments', 'Zmiany-w-regulacjach', empty),
  ...section('odpowiedzialna-gra', 'responsible-gaming', 'Odpowiedzialna-gra', empty),
  ...section('kalendarz-adwentowy', 'advent-calendar', 'Kalendarz-adwentowy', empty),
  ...section('wyplata', 'cashout', 'Wypłata', empty),
  ...section('zaklady', 'bets', 'Zakłady', empty),
  {
    path: '',
    label: 'Bonusy',
    children: [
      { path: 'moje-bonusy', children: emptySection },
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
  ...section('sporty-wirtualne', 'virtual-sports', 'Sporty wirtualne', empty),
  ...section('wersja-aplikacji', 'app-version', 'Wersja aplikacji', () =>
    import('../app-version/app-version.routes').then((m) => m.appVersionRoutes),
  ),
  ...section('raporty-dzienne', 'daily-reports', 'raport dzienny', empty),
  ...section('ustawienia-mapowania', 'mapping-settings', 'Ustawienia Mapowania', empty),
];

import type { Routes } from '@angular/router';
import { section } from '../core/router-state/section';

/** Routes of the operator's pages under "/pl". */
export const contentRoutes: Routes = [
  ...section('promocje', 'promotions', 'Promocje', {
    loadChildren: () => import('./main-promotions/main-promotions.routes').then((m) => m.mainPromotionsRoutes),
  }),
  ...section('qv-punkty', 'qv-points', 'Qv-punkty', {
    loadComponent: () => import('./qv-points-page/qv-points-page.component').then((m) => m.QvPointsPageComponent),
  }),
  ...section('o-nas', 'about-us', 'O-nas', {
    loadComponent: () => import('./about-us-page/about-us-page.component').then((m) => m.AboutUsPageComponent),
  }),
  ...section('pomoc', 'help', 'Pomoc', {
    loadComponent: () => import('./help-page/help-page.component').then((m) => m.HelpPageComponent),
  }),
  ...section('faq', null, 'Faq', {
    loadComponent: () => import('./faq-page/faq-page.component').then((m) => m.FaqPageComponent),
  }),
  ...section('jak-grac', 'how-to-play', 'Jak-grac', {
    loadComponent: () => import('./how-to-play-page/how-to-play-page.component').then((m) => m.HowToPlayPageComponent),
  }),
  ...section('polityka-prywatnosci', 'privacy-policy', 'Polityka-prywatnosci', {
    loadComponent: () =>
      import('./privacy-policy-page/privacy-policy-page.component').then((m) => m.PrivacyPolicyPageComponent),
  }),
  ...section('regulamin', 'regulations', 'Regulamin', {
    loadChildren: () => import('./regulations/regulations.routes').then((m) => m.regulationsRoutes),
  }),
  ...section('zmiany-w-regulacjach', 'regulations-amendments', 'Zmiany-w-regulacjach', {
    loadComponent: () =>
      import('./regulations-amendments-page/regulations-amendments-page.component').then(
        (m) => m.RegulationsAmendmentsPageComponent,
      ),
  }),
  ...section('odpowiedzialna-gra', 'responsible-gaming', 'Odpowiedzialna-gra', {
    loadComponent: () =>
      import('./responsible-gaming-page/responsible-gaming-page.component').then(
        (m) => m.ResponsibleGamingPageComponent,
      ),
  }),
  ...section('kalendarz-adwentowy', 'advent-calendar', 'Kalendarz-adwentowy', {
    loadComponent: () =>
      import('./advent-calendar-page/advent-calendar-page.component').then((m) => m.AdventCalendarPageComponent),
  }),
  ...section('wyplata', 'cashout', 'Wypłata', {
    loadComponent: () => import('./cashout-page/cashout-page.component').then((m) => m.CashoutPageComponent),
  }),
  ...section('sporty-wirtualne', 'virtual-sports', 'Sporty wirtualne', {
    loadChildren: () =>
      import('./leap-virtual-sports/leap-virtual-sports.routes').then((m) => m.leapVirtualSportsRoutes),
  }),
];

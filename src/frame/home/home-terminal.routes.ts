import type { Routes } from '@angular/router';
import { homeRoutes } from './home.routes';

/**
 * The terminal's own variants of some sections come first. If a variant has no page for an address, the section with
 * the same path in `homeRoutes` is tried next.
 */
export const homeTerminalRoutes: Routes = [
  {
    path: 'zaklady-na-zywo',
    label: 'Zakłady na żywo',
    loadChildren: () => import('../../sports/live/live.routes').then((m) => m.liveTerminalRoutes),
  },
  {
    path: 'zaklady-bukmacherskie',
    label: 'Zakłady Sportowe',
    loadChildren: () => import('../../sports/pre-matches/pre-matches.routes').then((m) => m.preMatchesTerminalRoutes),
  },
  {
    path: 'zaklady',
    label: 'Zakłady',
    loadChildren: () => import('../../betting/my-bets/my-bets.routes').then((m) => m.myBetsTerminalRoutes),
  },
  {
    path: 'wyniki',
    label: 'Wyniki',
    loadChildren: () =>
      import('../../sports/results-center/results-center.routes').then((m) => m.resultsCenterTerminalRoutes),
  },
  {
    path: 'top-display',
    loadChildren: () => import('../../shop/top-display/top-display.routes').then((m) => m.topDisplayRoutes),
  },
  ...homeRoutes,
];

/*
 * Builds the route trees for upcoming matches, for the website and for shop terminals. The number
 * of segments in the address decides the page: two or four open a list of groups, six the matches
 * of a league and eight a single match. Fixed addresses come before those with parameters,
 * otherwise "wybrane-sporty" would be taken for an id.
 */
import type { Route, Routes } from '@angular/router';
import { MarketSelectService } from '../../offer/markets-list/market-select.service';
import { MatchesFilteredBySidebarSportsService } from '../../offer/matches-list/matches-filtered-by-sidebar-sports.service';
import { BreadcrumbsSubPageGuardService } from '../../session/guards/breadcrumbs-sub-page-guard.service';

const subPage = 'pre-matches';
const data = { subPage, type: 'prematch' };

/**
 * The same list component serves several depths; only the path differs.
 */
const groups = (path: string): Route => ({
  path,
  data,
  loadComponent: () =>
    import('../../offer/sports-groups-list/sports-groups-list.component').then((m) => m.SportsGroupsListComponent),
});

/**
 * The children share one instance of each provided service, and the guard runs for the parent and
 * for its children.
 */
const section = (children: Routes): Routes => [
  {
    path: '',
    data: { subPage },
    canActivate: [BreadcrumbsSubPageGuardService],
    canActivateChild: [BreadcrumbsSubPageGuardService],
    providers: [MarketSelectService, MatchesFilteredBySidebarSportsService],
    loadComponent: () => import('./pre-matches.component').then((m) => m.PreMatchesComponent),
    children,
  },
];

const start: Routes = [
  { ...groups(''), pathMatch: 'full' },
  {
    path: 'wybrane-sporty',
    label: 'Wybrane sporty',
    data: { subPage },
    // The routes below this address are loaded only when it is first visited.
    loadChildren: () =>
      import('../selected-sports-view/selected-sports-view.routes').then((m) => m.selectedSportsViewRoutes),
  },
  { path: 'selected-sports', redirectTo: 'wybrane-sporty' },
];

/**
 * These URLs contain the sport, region, league and match: first their ids, then a readable name for each. Pages use
 * only the last id.
 */
const levels: Routes = [
  groups(':id/:text'),
  groups(':no/:id/:text/:text'),
  {
    path: ':no/:no/:id/:text/:text/:text',
    data,
    loadComponent: () => import('./pre-matches-list.component').then((m) => m.PreMatchesListComponent),
  },
];

/**
 * A parameter name that repeats keeps its last value. In "1/2/3/4/a/b/c/d" the id is 4, "no" is 3
 * and "text" is "d".
 */
const matchPage = (loadComponent: Route['loadComponent']): Route => ({
  path: ':no/:no/:no/:id/:text/:text/:text/:text',
  data: { subPage, breadcrumbVisible: false },
  loadComponent,
});

/** The section of upcoming matches. Old addresses, which contain only ids, still work. */
export const preMatchesRoutes = section([
  ...start,
  groups(':id'),
  groups(':id/:id/:id'),
  ...levels,
  matchPage(() => import('../single-match-view/single-match-view.component').then((m) => m.SingleMatchViewComponent)),
]);
/**
 * Has no routes for addresses that contain only ids, and opens matches in the terminal's own page.
 */
export const preMatchesTerminalRoutes = section([
  ...start,
  ...levels,
  matchPage(() =>
    import('../single-match-view/single-match-terminal-view.component').then((m) => m.SingleMatchTerminalViewComponent),
  ),
]);

/*
 * Builds two route trees for live matches, one for the website and one for shop terminals, from
 * shared parts. Both pass through the same wrapper, which adds the frame, the guard and the
 * services of the section. The router takes the first route that fits, so order and path matching
 * matter. The redirect from "conference" must match the full path, otherwise it would also catch
 * "conference/12", which is meant to open a match.
 */
import type { Route, Routes } from '@angular/router';
import { MarketSelectService } from '../../offer/markets-list/market-select.service';
import { MatchesFilteredBySidebarSportsService } from '../../offer/matches-list/matches-filtered-by-sidebar-sports.service';
import { BreadcrumbsSubPageGuardService } from '../../session/guards/breadcrumbs-sub-page-guard.service';

const subPage = 'live';
const data = { subPage };

/**
 * Has neither path nor data, so one page can serve several addresses, each with its own data.
 */
const matchPage: Pick<Route, 'loadComponent'> = {
  loadComponent: () =>
    import('../single-match-view/single-match-view.component').then((m) => m.SingleMatchViewComponent),
};
const matchTerminalPage: Pick<Route, 'loadComponent'> = {
  loadComponent: () =>
    import('../single-match-view/single-match-terminal-view.component').then((m) => m.SingleMatchTerminalViewComponent),
};
/**
 * Brings its own data, which replaces any data written before the spread.
 */
const sportPage: Pick<Route, 'loadComponent' | 'data'> = {
  data,
  loadComponent: () => import('./live-matches-list.component').then((m) => m.LiveMatchesListComponent),
};
/**
 * Matches only if nothing follows the parent's path.
 */
const sportsPage: Route = {
  path: '',
  pathMatch: 'full',
  data,
  loadComponent: () => import('./live-single-view.component').then((m) => m.LiveSingleViewComponent),
};

/**
 * Wraps the pages in a parent without a path of its own. The guard runs for the parent and for its
 * children. The providers belong to this parent, so its pages share one instance of each service,
 * separate from those of other sections.
 */
const section = (children: Routes): Routes => [
  {
    path: '',
    data,
    canActivate: [BreadcrumbsSubPageGuardService],
    canActivateChild: [BreadcrumbsSubPageGuardService],
    providers: [MarketSelectService, MatchesFilteredBySidebarSportsService],
    loadComponent: () => import('./live.component').then((m) => m.LiveComponent),
    children,
  },
];

/**
 * The redirect matches by prefix, so whatever follows "calendar" in the address is kept after
 * "kalendarz".
 */
const calendar: Routes = [
  {
    path: 'kalendarz',
    label: 'Kalendarz',
    data: { subPage, eventsPerPage: 20 },
    loadComponent: () => import('../live-calendar/calendar.component').then((m) => m.CalendarComponent),
  },
  { path: 'calendar', redirectTo: 'kalendarz' },
];

/**
 * Addresses of live matches contain the ids of the sport and the match, then a readable name for each. Pages use only
 * the last id.
 */
export const liveRoutes = section([
  { path: '', pathMatch: 'full', redirectTo: 'widok-konferencyjny' },
  {
    path: 'widok-konferencyjny',
    label: 'Widok konferencyjny',
    data,
    loadComponent: () => import('./live-conference-view.component').then((m) => m.LiveConferenceViewComponent),
  },
  { path: 'conference', pathMatch: 'full', redirectTo: 'widok-konferencyjny' },
  ...calendar,
  {
    path: 'widok-pojedynczy',
    label: 'Widok pojedynczy',
    data,
    children: [
      sportsPage,
      { path: ':id', ...sportPage },
      { path: ':id/:name', ...sportPage },
      { path: ':no/:id/:name/:name', data: { subPage, breadcrumbVisible: false }, ...matchPage },
    ],
  },
  { path: 'single', redirectTo: 'widok-pojedynczy' },
  // Opens a match by its id, as in "conference/12".
  { path: 'conference/:id', data, ...matchPage },
]);

/** The section of live matches on shop terminals. It starts with the list of sports and has no conference view. */
export const liveTerminalRoutes = section([
  { path: '', pathMatch: 'full', redirectTo: 'widok-pojedynczy' },
  ...calendar,
  {
    path: 'widok-pojedynczy',
    label: 'Widok pojedynczy',
    data,
    children: [
      sportsPage,
      { path: ':id/:name', ...sportPage },
      { path: ':no/:id/:name/:name', data, ...matchTerminalPage },
    ],
  },
  { path: 'single', redirectTo: 'widok-pojedynczy' },
  { path: 'conference/:id', data, ...matchTerminalPage },
]);

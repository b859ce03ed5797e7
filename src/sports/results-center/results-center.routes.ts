/*
 * Builds the routes of the results section for the website and for shop terminals, which differ
 * only in the frame component. Ordinary and virtual sports use the same two pages; the type in the
 * route data tells them apart.
 */
import type { Route, Routes } from '@angular/router';
import { BreadcrumbsSubPageGuardService } from '../../session/guards/breadcrumbs-sub-page-guard.service';

/**
 * Two segments, as in "5/tenis", open the matches of a sport. Four, as in "5/1/tenis/fala", open
 * the results of match 1 in sport 5.
 */
const pages = (data: Route['data']): Routes => [
  {
    path: ':id/:sportsGroupName',
    data,
    loadComponent: () => import('./results-matches.component').then((m) => m.ResultsMatchesComponent),
  },
  {
    path: ':groupId/:matchId/:sportsGroupName/:matchName',
    data: { ...data, breadcrumbVisible: false },
    loadComponent: () => import('./results-selections.component').then((m) => m.ResultsSelectionsComponent),
  },
];

/**
 * The redirect from "virtual" keeps the rest of the address: "virtual/7/wirtualny" becomes
 * "wirtualne/7/wirtualny". The frame's route carries the page size that the frame reads when it is
 * created.
 */
const section = (loadComponent: Route['loadComponent']): Routes => [
  { path: 'virtual', redirectTo: 'wirtualne' },
  {
    path: '',
    data: { itemsPerPage: 20, subPage: 'results-center' },
    canActivate: [BreadcrumbsSubPageGuardService],
    canActivateChild: [BreadcrumbsSubPageGuardService],
    loadComponent,
    children: [
      {
        path: 'wirtualne',
        label: 'Wirtualne',
        data: { subPage: 'virtual' },
        children: [
          { path: '', pathMatch: 'full', redirectTo: '/pl/wyniki' },
          ...pages({ subPage: 'virtual', type: 'virtual' }),
        ],
      },
      {
        path: '',
        pathMatch: 'full',
        data: { subPage: 'results-center' },
        loadComponent: () => import('./results-sports.component').then((m) => m.ResultsSportsComponent),
      },
      ...pages({ subPage: 'results-center' }),
    ],
  },
];

export const resultsCenterRoutes = section(() =>
  import('./results-center.component').then((m) => m.ResultsCenterComponent),
);
export const resultsCenterTerminalRoutes = section(() =>
  import('./results-center-terminal.component').then((m) => m.ResultsCenterTerminalComponent),
);

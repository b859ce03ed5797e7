import type { Routes } from '@angular/router';

/** The screens of a betting shop: the main screen, all live matches, and single matches with a match tracker. */
export const tvRoutes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    loadComponent: () => import('./main-view/tv.component').then((m) => m.TvComponent),
  },
  {
    path: '2',
    loadComponent: () =>
      import('./conference-view/tv-conference-view.component').then((m) => m.TvConferenceViewComponent),
  },
  {
    path: '3',
    loadComponent: () =>
      import('./visualization-view/tv-visualization-view.component').then((m) => m.TvVisualizationViewComponent),
  },
];

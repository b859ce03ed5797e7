import { startDisplay } from './display/display-app';

/** Entry point of the TV edition: the screens on a betting shop's walls. */
startDisplay([
  { path: '', pathMatch: 'full', redirectTo: 'en' },
  { path: 'en', loadChildren: () => import('../shop/tv/tv.routes').then((m) => m.tvRoutes) },
  // Nobody could navigate back from an error page on a wall screen, so unknown addresses redirect to the start page.
  { path: '**', redirectTo: 'en' },
]);

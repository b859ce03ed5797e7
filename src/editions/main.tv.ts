import { startDisplay } from './display/display-app';

/** Entry point of the TV edition: the screens on a betting shop's walls. */
startDisplay([
  { path: '', pathMatch: 'full', redirectTo: 'en' },
  { path: 'en', loadChildren: () => import('../shop/tv/tv.routes').then((m) => m.tvRoutes) },
  // Unknown addresses redirect to the start page: on a wall screen nobody could find the way back.
  { path: '**', redirectTo: 'en' },
]);

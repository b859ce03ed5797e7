import { PlatformLocation } from '@angular/common';
import type { Edition } from './edition-record';
import { WebPlatformLocation } from './web/web-platform-location';

/** The client in a browser of the player's own. */
export const edition: Edition = {
  providers: [{ provide: PlatformLocation, useExisting: WebPlatformLocation }],
  homeRoutes: () => import('../frame/home/home.routes').then((m) => m.homeRoutes),
  unknownAddresses: [{ path: '**', redirectTo: '404' }],
};

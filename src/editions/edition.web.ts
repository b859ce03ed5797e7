import { PlatformLocation } from '@angular/common';
import { Injector, inject } from '@angular/core';
import { ToggleService } from '../betting/betslip/toggle.service';
import { VisibilityService } from '../core/live/visibility.service';
import { FirstOdds } from '../core/page/first-odds.service';
import { homeRoutes } from '../frame/home/home.routes';
import { SeoMetaService } from '../offer/addresses/seo-meta.service';
import type { Edition } from './edition-record';
import { DockedToggleService } from './web/docked-toggle.service';
import { WebLinksService } from './web/web-links.service';
import { SPORT_TITLES } from './web/sport-titles';
import { WebPlatformLocation } from './web/web-platform-location';
import { WebVisibilityService } from './web/web-visibility.service';

/** The web edition: the app as a page in the player's own browser. */
export const edition: Edition = {
  providers: [
    { provide: PlatformLocation, useExisting: WebPlatformLocation },
    { provide: VisibilityService, useExisting: WebVisibilityService },
    { provide: ToggleService, useExisting: DockedToggleService },
  ],
  // The start page is part of the app's main code. Loading its code separately would delay the first odds.
  homeRoutes: () => homeRoutes,
  unknownAddresses: [{ path: '**', redirectTo: '404' }],
  start(): void {
    inject(WebLinksService);
    const injector = inject(Injector);
    void inject(FirstOdds)
      .turnOf('services')
      .then(() => injector.get(SeoMetaService).initMetaForSport(SPORT_TITLES));
  },
};

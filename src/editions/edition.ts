import { PlatformLocation } from '@angular/common';
import { afterNextRender, inject, provideEnvironmentInitializer } from '@angular/core';
import { ToggleService } from '../betting/betslip/toggle.service';
import { RedirectUrlService } from '../core/page/redirect-url.service';
import { UserMediaService } from '../core/device/user-media.service';
import { VisibilityService } from '../core/live/visibility.service';
import { AuthorizationService } from '../session/authorization.service';
import { MobileAppAuthorizationService } from '../session/mobile-app-authorization.service';
import { homeRoutes } from '../frame/home/home.routes';
import { LeapService } from '../content/leap-virtual-sports/leap.service';
import { SoftnetService } from '../sports/visualizations/softnet.service';
import type { Edition } from './edition-record';
import { BackgroundReloadService } from './phone/background-reload.service';
import { HrefService } from './phone/href.service';
import { KeepAwakeService } from './phone/keep-awake.service';
import { KeyboardService } from './phone/keyboard.service';
import { MobileLeapService } from './phone/mobile-leap.service';
import { MobilePlatformLocation } from './phone/mobile-platform-location';
import { MobileRedirectUrlService } from './phone/mobile-redirect-url.service';
import { MobileSoftnetService } from './phone/mobile-softnet.service';
import { MobileToggleService } from './phone/mobile-toggle.service';
import { MobileUserMediaService } from './phone/mobile-user-media.service';
import { UniversalLinksService } from './phone/universal-links.service';

const inAppBrowser = () =>
  import('./phone/in-app-browser/in-app-browser.component').then((m) => m.InAppBrowserComponent);

/** The phone app. Builds of the other editions replace this file with their own `edition.<name>.ts`. */
export const edition: Edition = {
  providers: [
    { provide: PlatformLocation, useExisting: MobilePlatformLocation },
    { provide: VisibilityService, useExisting: BackgroundReloadService },
    { provide: RedirectUrlService, useExisting: MobileRedirectUrlService },
    { provide: ToggleService, useExisting: MobileToggleService },
    { provide: UserMediaService, useExisting: MobileUserMediaService },
    { provide: LeapService, useExisting: MobileLeapService },
    { provide: SoftnetService, useExisting: MobileSoftnetService },
    { provide: AuthorizationService, useExisting: MobileAppAuthorizationService },
    // Creates the history at startup, so that it subscribes to the back button before any menu or dialog does. The
    // newest subscriber handles the button, so an open menu or dialog has priority.
    provideEnvironmentInitializer(() => void inject(MobilePlatformLocation)),
  ],
  // These routes aren't lazy-loaded. The start page is nearly always the first page, and its odds would otherwise have
  // to wait for the code.
  homeRoutes: () => homeRoutes,
  unknownAddresses: [
    { path: 'in-app-browser', pathMatch: 'full', loadComponent: inAppBrowser },
    { path: '**', loadComponent: inAppBrowser },
  ],
  start(): void {
    for (const service of [UniversalLinksService, BackgroundReloadService, KeyboardService, HrefService])
      inject<unknown>(service);
    const keepAwakeService = inject(KeepAwakeService);
    afterNextRender(() => keepAwakeService.keepAwake());
  },
};

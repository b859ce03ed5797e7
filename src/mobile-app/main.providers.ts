import { PlatformLocation } from '@angular/common';
import { provideHttpClient, withInterceptors } from '@angular/common/http';
import {
  type EnvironmentProviders,
  ErrorHandler,
  LOCALE_ID,
  type Provider,
  inject,
  provideBrowserGlobalErrorListeners,
  provideEnvironmentInitializer,
} from '@angular/core';
import { EVENT_MANAGER_PLUGINS } from '@angular/platform-browser';
import { provideRouter } from '@angular/router';
import { config } from '../environments/config';
import { requestPipeline } from '../modules/core/requests/request-pipeline';
import { VisibilityService } from '../modules/core/live/visibility.service';
import { RedirectUrlService } from '../modules/core/device/redirect-url.service';
import { UserMediaService } from '../modules/core/device/user-media.service';
import { EarlyCashoutSource } from '../modules/core/session/ports';
import { GeoBlockingConfig } from '../modules/geo-blocking/geo-blocking.service';
import { LeapService } from '../modules/leap-virtual-sports/leap.service';
import { SoftnetService } from '../modules/visualizations/softnet.service';
import { MyBetsService } from '../modules/my-bets/my-bets.service';
import { AuthorizationService } from '../modules/core/session/authorization.service';
import { MobileAppAuthorizationService } from '../modules/core/session/mobile-app-authorization.service';
import { BetslipStarter } from '../modules/betslip/betslip-starter.service';
import { ToggleService } from '../modules/betslip/toggle.service';
import { RouterStore } from '../store/router-store.service';
import { ReportingErrorHandler } from './error-reports/error-reports';
import { mainRoutes } from './main.routes';
import { BackgroundReloadService } from './phone/background-reload.service';
import { MobileGestureConfig } from './phone/mobile-gesture-config';
import { MobileLeapService } from './phone/mobile-leap.service';
import { MobilePlatformLocation } from './phone/mobile-platform-location';
import { MobileRedirectUrlService } from './phone/mobile-redirect-url.service';
import { MobileSoftnetService } from './phone/mobile-softnet.service';
import { MobileToggleService } from './phone/mobile-toggle.service';
import { MobileUserMediaService } from './phone/mobile-user-media.service';

/** The whole app's services are their own providers; here stands only what this edition puts in their place. */
export const mainProviders: (Provider | EnvironmentProviders)[] = [
  provideBrowserGlobalErrorListeners(),
  { provide: ErrorHandler, useExisting: ReportingErrorHandler },
  provideHttpClient(withInterceptors(requestPipeline)),
  provideRouter(mainRoutes),
  { provide: LOCALE_ID, useValue: config.locale },
  { provide: PlatformLocation, useExisting: MobilePlatformLocation },
  { provide: VisibilityService, useExisting: BackgroundReloadService },
  { provide: RedirectUrlService, useExisting: MobileRedirectUrlService },
  { provide: EVENT_MANAGER_PLUGINS, useClass: MobileGestureConfig, multi: true },
  { provide: ToggleService, useExisting: MobileToggleService },
  { provide: UserMediaService, useExisting: MobileUserMediaService },
  { provide: LeapService, useExisting: MobileLeapService },
  { provide: SoftnetService, useExisting: MobileSoftnetService },
  { provide: AuthorizationService, useExisting: MobileAppAuthorizationService },
  { provide: EarlyCashoutSource, useExisting: MyBetsService },
  // No area is named, so the position is never asked for.
  { provide: GeoBlockingConfig, useValue: { checkLocationInterval: 5000, allow: [] } },
  provideEnvironmentInitializer(() => {
    inject(MobilePlatformLocation);
    inject(RouterStore);
    inject(BetslipStarter);
  }),
];

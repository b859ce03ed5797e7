import { provideHttpClient, withInterceptors, withXhr } from '@angular/common/http';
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
import { UrlSerializer, provideRouter, withRouterConfig } from '@angular/router';
import { config } from '../environments/config';
import { requestPipeline } from '../core/requests/request-pipeline';
import { waitAtDoor } from '../session/door/wait-at-door.interceptor';
import { EarlyCashoutSource } from '../session/ports';
import { renewToken } from '../session/renew-token.interceptor';
import { samePlayer } from '../session/same-player.interceptor';
import { GeoBlockingConfig } from '../frame/geo-blocking/geo-blocking.service';
import { MyBetsService } from '../betting/my-bets/my-bets.service';
import { BetslipStarter } from '../betting/betslip/betslip-starter.service';
import { LenientUrlSerializer } from '../core/router-state/lenient-url-serializer';
import { RouterStore } from '../core/router-state/router-store.service';
import { ReportingErrorHandler } from './error-reports/error-reports';
import { edition } from './edition';
import { mainRoutes } from './main.routes';
import { MobileGestureConfig } from './phone/mobile-gesture-config';

/** Most services provide themselves. This list contains only providers that replace others or need settings. */
export const mainProviders: (Provider | EnvironmentProviders)[] = [
  provideBrowserGlobalErrorListeners(),
  { provide: ErrorHandler, useExisting: ReportingErrorHandler },
  // Requests use `XMLHttpRequest`, because `fetch` doesn't report the progress of an upload.
  provideHttpClient(withInterceptors([waitAtDoor, samePlayer, renewToken, ...requestPipeline]), withXhr()),
  // Failed navigations don't reject their promise, so callers need no `catch`. `MainMobileContainerComponent` tells the
  // player about them.
  provideRouter(mainRoutes, withRouterConfig({ resolveNavigationPromiseOnError: true })),
  { provide: UrlSerializer, useClass: LenientUrlSerializer },
  ...edition.providers,
  { provide: LOCALE_ID, useValue: config.locale },
  { provide: EVENT_MANAGER_PLUGINS, useClass: MobileGestureConfig, multi: true },
  { provide: EarlyCashoutSource, useExisting: MyBetsService },
  // No allowed areas are set, so the player's position is never requested.
  { provide: GeoBlockingConfig, useValue: { checkLocationInterval: 5000, allow: [] } },
  provideEnvironmentInitializer(() => {
    inject(RouterStore);
    inject(BetslipStarter);
  }),
];

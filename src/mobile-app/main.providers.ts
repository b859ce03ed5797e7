import { PlatformLocation } from '@angular/common';
import { provideHttpClient, withInterceptors } from '@angular/common/http';
import {
  type EnvironmentProviders,
  LOCALE_ID,
  type Provider,
  inject,
  provideBrowserGlobalErrorListeners,
  provideEnvironmentInitializer,
} from '@angular/core';
import { provideRouter } from '@angular/router';
import { config } from '../environments/config';
import { requestPipeline } from '../modules/core/requests/request-pipeline';
import { AuthorizationService } from '../modules/core/session/authorization.service';
import { MobileAppAuthorizationService } from '../modules/core/session/mobile-app-authorization.service';
import { ToggleService } from '../modules/betslip/toggle.service';
import { RouterStore } from '../store/router-store.service';
import { mainRoutes } from './main.routes';
import { MobilePlatformLocation } from './phone/mobile-platform-location';
import { MobileToggleService } from './phone/mobile-toggle.service';

/** The whole app's services are their own providers; here stands only what this edition puts in their place. */
export const mainProviders: (Provider | EnvironmentProviders)[] = [
  provideBrowserGlobalErrorListeners(),
  provideHttpClient(withInterceptors(requestPipeline)),
  provideRouter(mainRoutes),
  { provide: LOCALE_ID, useValue: config.locale },
  { provide: PlatformLocation, useExisting: MobilePlatformLocation },
  { provide: ToggleService, useExisting: MobileToggleService },
  { provide: AuthorizationService, useExisting: MobileAppAuthorizationService },
  provideEnvironmentInitializer(() => {
    inject(MobilePlatformLocation);
    inject(RouterStore);
  }),
];

import { PlatformLocation } from '@angular/common';
import { provideHttpClient } from '@angular/common/http';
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
import { RouterStore } from '../store/router-store.service';
import { mainRoutes } from './main.routes';
import { MobilePlatformLocation } from './phone/mobile-platform-location';

/** The whole app's services are their own providers; here stands only what this edition puts in their place. */
export const mainProviders: (Provider | EnvironmentProviders)[] = [
  provideBrowserGlobalErrorListeners(),
  provideHttpClient(),
  provideRouter(mainRoutes),
  { provide: LOCALE_ID, useValue: config.locale },
  { provide: PlatformLocation, useExisting: MobilePlatformLocation },
  provideEnvironmentInitializer(() => {
    inject(MobilePlatformLocation);
    inject(RouterStore);
  }),
];

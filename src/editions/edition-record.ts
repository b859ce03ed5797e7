import type { EnvironmentProviders, Provider } from '@angular/core';
import type { Route, Routes } from '@angular/router';

/** What one edition of the client has of its own, besides its `config`. */
export interface Edition {
  /** This edition's own services, in place of those that all editions share. */
  providers: readonly (Provider | EnvironmentProviders)[];
  /** The sections below "/pl". */
  homeRoutes: NonNullable<Route['loadChildren']>;
  /** The routes for addresses that name no page. */
  unknownAddresses: Routes;
  /** Runs before the session asks the server who is logged in. */
  prepare?(): void;
  /** Runs when the app's first component is created, and may inject services. */
  start?(): void;
}

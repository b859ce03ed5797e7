import type { EnvironmentProviders, Provider } from '@angular/core';
import type { Route, Routes } from '@angular/router';

/** How one edition of the client differs from the others, apart from its `config`. */
export interface Edition {
  /** Services that replace the shared ones in this edition. */
  providers: readonly (Provider | EnvironmentProviders)[];
  /** Loads the routes of the sections below "/pl". */
  homeRoutes: NonNullable<Route['loadChildren']>;
  /** Routes for addresses that match no page. */
  unknownAddresses: Routes;
  /** Runs before the session asks the server who is logged in. */
  prepare?(): void;
  /** Runs when the app's first component is created, and may inject services. */
  start?(): void;
}

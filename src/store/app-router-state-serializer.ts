import type { RouterStateSnapshot } from '@angular/router';
import { type AppRouterState, initialRouterState } from './router-state';

/** Makes the digest of a recognised route. */
export class AppRouterStateSerializer {
  serialize(snapshot: RouterStateSnapshot): AppRouterState {
    // Breadcrumb and parameters follow with the breadcrumb builder.
    return { ...initialRouterState, url: snapshot.url, urlParts: snapshot.url.slice(1).split('/') };
  }
}

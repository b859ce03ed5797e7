/*
 * Turns Angular's snapshot of a navigation into the flat state that `RouterStore` publishes.
 * Fields that don't depend on the page, such as the blacklist, come from `initialRouterState`.
 */
import type { RouterStateSnapshot } from '@angular/router';
import { BreadcrumbBuilder, primaryChain } from './breadcrumb-builder';
import { type AppRouterState, initialRouterState } from './router-state';

export class AppRouterStateSerializer {
  serialize(snapshot: RouterStateSnapshot): AppRouterState {
    const builder = new BreadcrumbBuilder().build(snapshot);
    const breadcrumb = builder.getBreadcrumb();
    const { breadcrumbBackButtonForFirstLabel } = initialRouterState;
    // Under these sections, two crumbs are enough for a back button; elsewhere it takes three.
    // "Wyniki, Sport" has one, "Konto, Dane" doesn't.
    const isUnderSection = breadcrumbBackButtonForFirstLabel.includes(breadcrumb[0]?.label ?? '');
    return {
      ...initialRouterState,
      url: snapshot.url,
      urlParts: snapshot.url.slice(1).split('/'),
      queryParams: snapshot.root.queryParams,
      params: primaryChain(snapshot.root).at(-1)?.params ?? {},
      breadcrumb,
      subPage: builder.getSubPage(),
      isLastBreadcrumbVisible: builder.isLastBreadcrumbVisible(),
      lastBreadcrumb: breadcrumb.at(-1),
      shouldShowBreadcrumbBackButton: breadcrumb.length > (isUnderSection ? 1 : 2),
    };
  }
}

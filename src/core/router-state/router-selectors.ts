/*
 * Derives values from the router state, for use with `RouterStore.select`. That method compares
 * results by identity, so a selector that builds a new object or array emits after every new
 * state, even if the content is equal.
 */
import type { AppRouterState, Crumb } from './router-state';

type Selector<T> = (state: AppRouterState) => T;

/**
 * Compares whole labels, including upper and lower case.
 */
const withoutBlacklisted = (crumbs: Crumb[], { labelsBlacklist }: AppRouterState) =>
  crumbs.filter((crumb) => !labelsBlacklist.includes(crumb.label));

export const selectUrl: Selector<string | null> = (state) => state.url;
export const selectSubPage: Selector<string | undefined> = (state) => state.subPage;
export const selectBreadcrumbAndSubPage = ({ breadcrumb, subPage }: AppRouterState) => ({ breadcrumb, subPage });
export const selectLastBreadcrumbAndSubPage = ({ lastBreadcrumb, subPage }: AppRouterState) => ({
  lastBreadcrumb,
  subPage,
});
export const selectIsLastBreadcrumbVisible: Selector<boolean> = (state) => state.isLastBreadcrumbVisible;
/**
 * Returns the state's own array if the last crumb is visible, so callers mustn't change it.
 */
export const selectVisibleBreadcrumb: Selector<Crumb[]> = ({ breadcrumb, isLastBreadcrumbVisible }) =>
  isLastBreadcrumbVisible ? breadcrumb : breadcrumb.slice(0, -1);
/**
 * The last crumb is hidden before the blacklist applies. If the hidden crumb of "Konto, Bonusy" is
 * the blacklisted one, "Konto" stays; in the reverse order, it would be lost too.
 */
export const selectVisibleBreadcrumbWithoutBlacklisted: Selector<Crumb[]> = (state) =>
  withoutBlacklisted(selectVisibleBreadcrumb(state), state);
export const selectBreadcrumbWithoutBlacklisted: Selector<Crumb[]> = (state) =>
  withoutBlacklisted(state.breadcrumb, state);
/**
 * Undefined if there are fewer than two crumbs.
 */
export const selectPreviousBreadcrumb: Selector<Crumb | undefined> = ({ breadcrumb }) => breadcrumb.at(-2);
export const selectUrlAndSubPage = ({ url, subPage }: AppRouterState) => ({ url, subPage });
/**
 * Undefined before the first navigation, when `lastBreadcrumb` is an empty object.
 */
export const selectLastRouterPath: Selector<string | undefined> = (state) => state.lastBreadcrumb?.routerPath;
export const selectLastRouterParams: Selector<string[] | undefined> = (state) => state.lastBreadcrumb?.routerParams;
export const selectShouldShowBreadcrumbBackButton: Selector<boolean> = (state) => state.shouldShowBreadcrumbBackButton;

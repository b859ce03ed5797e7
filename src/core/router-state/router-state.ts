export interface AppRouterState {
  url: string | null;
  queryParams: Record<string, string>;
  params: Record<string, string>;
  urlParts: string[];
  breadcrumb: Crumb[];
  subPage?: string;
  isLastBreadcrumbVisible: boolean;
  labelsBlacklist: string[];
  breadcrumbBackButtonForFirstLabel: string[];
  lastBreadcrumb?: Partial<Crumb>;
  shouldShowBreadcrumbBackButton: boolean;
}

export interface Crumb {
  label: string;
  /** Address of the crumb's page, ending in "/". */
  routerPath: string;
  /** Segments that follow `routerPath` in the address. */
  routerParams: string[];
  fragment?: string;
}

export const initialRouterState: AppRouterState = {
  url: null,
  queryParams: {},
  params: {},
  urlParts: [],
  breadcrumb: [],
  isLastBreadcrumbVisible: false,
  labelsBlacklist: ['Bonusy'],
  breadcrumbBackButtonForFirstLabel: ['Zakłady Sportowe', 'Wyniki'],
  lastBreadcrumb: {},
  shouldShowBreadcrumbBackButton: false,
};

/** Adds `label` to Angular's route configuration: the route's text in the breadcrumb. */
declare module '@angular/router' {
  interface Route {
    label?: string;
  }
}

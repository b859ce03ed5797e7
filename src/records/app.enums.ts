/**
 * Fixed values for app variants, devices, products, navigation and displays, each object paired
 * with a union type of the same name.
 */
export const AppType = {
  authorizationBar: 'authorization-bar',
  mobile: 'mobile',
  mobileAndroidApp: 'mobile-android-app',
  tv: 'tv',
  web: 'web',
  terminal: 'terminal',
} as const;
export type AppType = (typeof AppType)[keyof typeof AppType];

/**
 * The values differ from those of `AppType`: "mobile-app" here, but "mobile-android-app" there.
 * The two can't be compared directly.
 */
export const Device = { web: 'web', mobile: 'mobile', mobileApp: 'mobile-app', terminal: 'terminal' } as const;
export type Device = (typeof Device)[keyof typeof Device];

export const ProductType = { sportsbook: 'sportsbook', casino: 'casino' } as const;
export type ProductType = (typeof ProductType)[keyof typeof ProductType];

/**
 * Compare with `===`, because `backByBrowserButton` is 0 and counts as false in a condition.
 */
export const NavigationDirectionTypes = { backByBrowserButton: 0, backByBreadcrumb: 1, forwardByRouter: 2 } as const;
export type NavigationDirectionTypes = (typeof NavigationDirectionTypes)[keyof typeof NavigationDirectionTypes];

export const OfferType = { prematch: 1, live: 2 } as const;
export type OfferType = (typeof OfferType)[keyof typeof OfferType];

/** The two screens of a terminal. */
export const DisplayKind = { MAIN: 0, TOP: 1 } as const;
export type DisplayKind = (typeof DisplayKind)[keyof typeof DisplayKind];

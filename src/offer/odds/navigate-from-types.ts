/** Router fragments that say how a page was reached. */
export const NavigateFromTypes = {
  /** The list before this page held a single entry, which the app opened by itself. Going back skips that list. */
  NAVIGATE_FROM_SINGLE_SPORTS_GROUP: 'navFromSingleSportsGroup',
} as const;

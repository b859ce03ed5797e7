/** Router fragments that say how a page was reached. */
export const NavigateFromTypes = {
  /** The list before held a single entry, so the app opened that by itself; going back passes over the list. */
  NAVIGATE_FROM_SINGLE_SPORTS_GROUP: 'navFromSingleSportsGroup',
} as const;

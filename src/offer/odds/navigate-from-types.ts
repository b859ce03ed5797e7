/** Router fragments that say how a page was reached. */
export const NavigateFromTypes = {
  /** The list before held a single entry, so it opened by itself; going back passes over it. */
  NAVIGATE_FROM_SINGLE_SPORTS_GROUP: 'navFromSingleSportsGroup',
} as const;

/** Router fragments that say how a page was reached. */
export const NavigateFromTypes = {
  /**
   * The app opened this page by itself, because it was the only entry of a list, or the player tapped a sports group
   * with a single match. If this page is a list with only one match, it is skipped and the match opens.
   */
  NAVIGATE_FROM_SINGLE_SPORTS_GROUP: 'navFromSingleSportsGroup',
} as const;

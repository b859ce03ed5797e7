/** Router fragments that say how a page was reached. */
export const NavigateFromTypes = {
  /**
   * If a list that was opened with this fragment contains only one match, the page of that match opens instead of the
   * list.
   */
  NAVIGATE_FROM_SINGLE_SPORTS_GROUP: 'navFromSingleSportsGroup',
} as const;

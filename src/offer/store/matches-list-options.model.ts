export interface MatchesListOptions {
  wsChannel: string;
  /** Name of a separate list for this screen. Without a name, all screens with the same channels share one list. */
  ownList?: string;
  /** The sports group that the screen shows; 1 = the whole offer. */
  parentId: number;
  top?: boolean;
  /** Maximum number of matches in a list of top matches. */
  limit?: number;
  isLive: boolean;
  sportsGroupsId?: number[];
  dateFrom?: string;
  dateTo?: string;
  /**
   * Called before each list that the source emits. `isStored` is true if the list comes from the cache and may be out
   * of date.
   */
  beforeList?: (isStored: boolean) => void;
  /** Called when a request for the matches has failed. The source keeps trying. */
  readFailed?: () => void;
}

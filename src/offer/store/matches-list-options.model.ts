/** What a list screen asks the match-list source for. */
export interface MatchesListOptions {
  wsChannel: string;
  /** Name of a list that only this screen uses, though other screens subscribe to the same channels. */
  ownList?: string;
  /** The sports group that the screen shows; 1 = the whole offer. */
  parentId: number;
  top?: boolean;
  /** How many matches a list of top matches has. */
  limit?: number;
  isLive: boolean;
  sportsGroupsId?: number[];
  dateFrom?: string;
  dateTo?: string;
  /**
   * Called before each list that the source emits. `isStored` says that the list is a cached one, which may be out of
   * date.
   */
  beforeList?: (isStored: boolean) => void;
  /** Called when the matches couldn't be read from the server. The stream of lists stays open. */
  readFailed?: () => void;
}

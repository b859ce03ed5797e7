/** What a list screen asks the match-list source for. */
export interface MatchesListOptions {
  wsChannel: string;
  /** Name of a list that this screen has for itself, though other screens follow the same channels. */
  ownList?: string;
  /** The sports group that the screen stands on; 1 = the whole offer. */
  parentId: number;
  top?: boolean;
  /** Size of a top list. */
  limit?: number;
  isLive: boolean;
  sportsGroupsId?: number[];
  dateFrom?: string;
  dateTo?: string;
  /** Called before each list that the source gives: whether it is a stored one, which the server may not confirm. */
  setComes?: (isStored: boolean) => void;
  /** Called by the source when the network read has failed; its stream itself stays open. */
  readFailed?: () => void;
}

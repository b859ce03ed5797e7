import type { Market, Selection } from '../../records/market.model';
import type { Match } from '../../records/match.model';

/** What an odds button sends to the betslip. */
export interface BetslipSelection {
  selection: Selection;
  match: Match;
  market: Market;
}

import type { Market, Selection } from './market.model';
import type { Match } from './match.model';

/** What an odds button sends to the betslip. */
export interface BetslipSelection {
  selection: Selection;
  match: Match;
  market: Market;
}

import type { Market, Selection } from '../../../records/market.model';
import type { Match } from '../../../records/match.model';
import type { TickerItem } from './tv-ticker.component';

/** A match on the ticker, with the selection whose odds changed last. */
export interface InformationBarItem extends TickerItem {
  readonly match: Match;
  readonly market?: Market;
  readonly selection?: Selection;
}

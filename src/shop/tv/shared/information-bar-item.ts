import type { Market, Selection } from '../../../records/market.model';
import type { Match } from '../../../records/match.model';
import type { TickerItem } from './tv-ticker.component';

/** A match on the ticker, with those of its odds that moved last. */
export interface InformationBarItem extends TickerItem {
  readonly match: Match;
  readonly market?: Market;
  readonly selection?: Selection;
}

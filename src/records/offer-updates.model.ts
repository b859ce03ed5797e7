import type { Market } from './market.model';
import type { Match } from './match.model';

/** The match store's event for a new or changed match. */
export interface MatchUpdateEvent {
  action: 'add' | 'update';
  match: Match;
  /** Set when the match has received a primary market that it lacked before. */
  primaryMarketsChanged?: boolean;
}

export interface MarketUpdateEvent {
  action: 'add' | 'update';
  visibilityChanged: boolean;
  market: Market;
}

/** A new early cash-out amount of one coupon. */
export interface EarlyCashoutValue {
  betslipId: number;
  value: number;
  active: boolean;
}

/** A coupon that the server sends to this session over the live connection, to be printed. */
export interface PersonalMessage {
  id: number;
  [field: string]: unknown;
}

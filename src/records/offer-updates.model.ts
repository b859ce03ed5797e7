import type { Market } from './market.model';
import type { Match } from './match.model';

/** The match store tells that a match is new or has changed. */
export interface MatchUpdateEvent {
  action: 'add' | 'update';
  match: Match;
  /** Set when a primary market that the match still lacked has come. */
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

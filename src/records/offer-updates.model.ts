import type { Market } from './market.model';
import type { Match } from './match.model';

export interface MatchUpdateEvent {
  action: 'add' | 'update';
  match: Match;
  /** True if the match has a new primary market. */
  primaryMarketsChanged?: boolean;
}

export interface MarketUpdateEvent {
  action: 'add' | 'update';
  visibilityChanged: boolean;
  market: Market;
}

/** Live update of the amount that a coupon's early cash-out pays. */
export interface EarlyCashoutValue {
  betslipId: number;
  value: number;
  active: boolean;
}

/** A coupon that the server sends over the live connection, so that the terminal prints it. */
export interface PersonalMessage {
  id: number;
  [field: string]: unknown;
}

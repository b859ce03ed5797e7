import type { BetsReason, eError } from '../../../../records/betslip.enums';
import type { Market, Selection } from '../../../../records/market.model';
import type { Match } from '../../../../records/match.model';

/** One bet. Never changed in place: every change puts a new record into the list, so views may compare references. */
export interface BetslipBet {
  readonly match: Match;
  readonly market: Market;
  /** The betslip's own copy of the selection: it carries the stake limit that the last validation has set. */
  readonly selection: Selection;
  /** Stake as a single bet; 0: none. */
  readonly stake: number;
  /** Part of every combination of a system. */
  readonly isBanker: boolean;
  /** The selection, its market or its match is suspended. */
  readonly isSuspended: boolean;
  readonly errors: readonly eError[];
}

export interface BetsChange {
  bets: readonly BetslipBet[];
  reason: BetsReason;
  /** What has become of the stored bets; only set with the reason "LocalStorage". */
  restored?: RestoredBets;
}

/** What has become of a stored betslip's bets when the app reads them back. */
export interface RestoredBets {
  /** How many of the stored bets are on the betslip again. Bets that the player has picked meanwhile don't count. */
  back: number;
  /** Number of stored bets that are no longer offered. */
  gone: number;
}

/** Changes to a bet. `selection` holds only those of its fields that change. */
export interface BetUpdate {
  match?: Match;
  market?: Market;
  selection?: Partial<Selection>;
  stake?: number;
  isBanker?: boolean;
  errors?: readonly eError[];
}

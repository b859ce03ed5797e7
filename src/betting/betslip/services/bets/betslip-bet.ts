import type { BetsReason, eError } from '../../../../records/betslip.enums';
import type { Market, Selection } from '../../../../records/market.model';
import type { Match } from '../../../../records/match.model';

/**
 * One bet on the betslip. The object is never modified: every change creates a new one, so references can be compared.
 */
export interface BetslipBet {
  readonly match: Match;
  readonly market: Market;
  /** A copy of the selection from the offer, with the stake limit from the last validation. */
  readonly selection: Selection;
  /** Stake for a single bet. 0 means that there is none. */
  readonly stake: number;
  /** Whether every combination of a system must include this bet. */
  readonly isBanker: boolean;
  /** Whether the selection, its market or its match is suspended. */
  readonly isSuspended: boolean;
  readonly errors: readonly eError[];
}

export interface BetsChange {
  bets: readonly BetslipBet[];
  reason: BetsReason;
  /** How many stored bets could be restored. Set only if `reason` is `LocalStorage`. */
  restored?: RestoredBets;
}

export interface RestoredBets {
  /**
   * Number of stored bets that are on the betslip after the restoring. Bets that the player picked during the restoring
   * aren't counted.
   */
  back: number;
  /** Number of stored bets that are no longer offered. */
  gone: number;
}

/** Changes to a bet. `selection` contains only the fields that change. */
export interface BetUpdate {
  match?: Match;
  market?: Market;
  selection?: Partial<Selection>;
  stake?: number;
  isBanker?: boolean;
  errors?: readonly eError[];
}

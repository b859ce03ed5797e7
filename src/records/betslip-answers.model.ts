import type { Selection } from './market.model';

export interface BetConflict {
  /** Id of a selection that can't be combined with another one in the betslip. */
  conflictedSelection: number;
}

/**
 * The sportsbook's check of single bets or a combination in the betslip. A stake limit of 0 or below means that there
 * is none.
 */
export interface BetslipValidation {
  conflicts?: BetConflict[];
  /** Selections that the sportsbook no longer offers. */
  missedSelections?: number[];
  /** Stake tax that replaces the configured one. */
  customTax?: number;
  /** Most that may be staked on single bets, by the selection's id. */
  limits?: Record<string, number>;
  /** Most that may be staked on a combination as a whole. */
  limit?: number;
}

/** One combination of a system. */
export interface SystemValidation {
  selections: unknown[];
  conflicts?: BetConflict[];
  /** Most that may be staked on each combination; -1 means no limit. */
  limit?: number;
}

/** Why a coupon wasn't accepted. */
export interface PlacingRefusal {
  code: number;
  title: string;
  detail?: string;
  /** The present odds of the coupon's selections, and whether they are suspended. */
  selections?: Pick<Selection, 'id' | 'isSuspended' | 'rate'>[];
}

/** The sportsbook's answer to the ids of some selections: the match and the market to which they belong. */
export interface SelectionsPlace {
  event_id: number;
  market_id: number;
  selections: { id: number }[];
}

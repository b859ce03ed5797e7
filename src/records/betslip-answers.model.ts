import type { Selection } from './market.model';

export interface BetConflict {
  /** Id of a selection that can't be combined with another selection in the betslip. */
  conflictedSelection: number;
}

/**
 * The sportsbook's check of a betslip with single bets or one combination. If a limit is 0 or less, the stake isn't
 * limited.
 */
export interface BetslipValidation {
  conflicts?: BetConflict[];
  /** Ids of selections that the sportsbook no longer offers. */
  missedSelections?: number[];
  /** Stake tax for this betslip, if it differs from the one in the settings. */
  customTax?: number;
  /** The highest stakes for single bets. The keys are the selections' ids. */
  limits?: Record<string, number>;
  /** The highest stake for the combination. */
  limit?: number;
}

/** The sportsbook's check of one combination in a system bet. */
export interface SystemValidation {
  selections: unknown[];
  conflicts?: BetConflict[];
  /** The highest stake for this combination; -1 means no limit. */
  limit?: number;
}

export interface PlacingRefusal {
  code: number;
  title: string;
  detail?: string;
  /** The current odds of the coupon's selections, and whether they are suspended. */
  selections?: Pick<Selection, 'id' | 'isSuspended' | 'rate'>[];
}

export interface SelectionsPlace {
  event_id: number;
  market_id: number;
  selections: { id: number }[];
}

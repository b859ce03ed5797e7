import type { Selection } from './market.model';

export interface BetConflict {
  /** Id of a selection that may not stand beside another one. */
  conflictedSelection: number;
}

/** What may be staked on single bets or a combination. Limits of 0 or below mean none. */
export interface BetslipValidation {
  conflicts?: BetConflict[];
  /** Selections that the sportsbook no longer offers. */
  missedSelections?: number[];
  /** Stake tax that replaces the configured one. */
  customTax?: number;
  /** Single bets: by selection id. */
  limits?: Record<string, number>;
  /** Combination: for the whole stake. */
  limit?: number;
}

/** One combination of a system. */
export interface SystemValidation {
  selections: unknown[];
  conflicts?: BetConflict[];
  /** Per combination; -1 means none. */
  limit?: number;
}

/** Why a coupon wasn't accepted. */
export interface PlacingRefusal {
  code: number;
  title: string;
  detail?: string;
  /** The state now. */
  selections?: Pick<Selection, 'id' | 'isSuspended' | 'rate'>[];
}

/** Where a market of the asked selections stands. */
export interface SelectionsPlace {
  event_id: number;
  market_id: number;
  selections: { id: number }[];
}

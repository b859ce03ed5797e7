import type { Rate } from '../../records/market.model';

/** Odds format: the field of the rate record that is shown. */
export type RateType = 'decimal' | 'fractional';

/** State of one odds button. */
export interface RateButtonData {
  name: string;
  rate: Rate;
  rateType: RateType;
  /** The selection is on the betslip. */
  isActive: boolean;
  /** The match, the market or the selection is suspended. */
  isSuspended: boolean;
  isIncreased: boolean;
  isDecreased: boolean;
}

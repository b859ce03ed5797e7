import type { RateType } from '../../records/betslip.enums';
import type { Rate } from '../../records/market.model';

/** State of one odds button. */
export interface RateButtonData {
  name: string;
  rate: Rate;
  rateType: RateType;
  /** Whether the selection is on the betslip. */
  isActive: boolean;
  /** Whether the match, the market or the selection is suspended. */
  isSuspended: boolean;
  /**
   * Whether the odds may be out of date. True after the app's start or a lost connection, until the server has
   * confirmed the odds.
   */
  isStale: boolean;
  isIncreased: boolean;
  isDecreased: boolean;
}

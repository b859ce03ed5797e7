import type { RateType } from '../../records/betslip.enums';
import type { Rate } from '../../records/market.model';

/** State of one odds button. */
export interface RateButtonData {
  name: string;
  rate: Rate;
  rateType: RateType;
  /** The selection is on the betslip. */
  isActive: boolean;
  /** The match, the market or the selection is suspended. */
  isSuspended: boolean;
  /** The odds may be out of date: the server hasn't confirmed them since the start or a lost connection. */
  isUnconfirmed: boolean;
  isIncreased: boolean;
  isDecreased: boolean;
}

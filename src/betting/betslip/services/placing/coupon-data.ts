import type { SystemData, SystemDataRow } from '../../../../records/my-bet.model';
import type { ECoupon } from '../e-betslip/e-betslip.service';
import type { BetslipSystem } from '../types/type-system.service';
import type { PlaceBetRequest } from './place-bet-request';

/** Data of a betslip that hasn't been placed, for receipts with an e-coupon's code and for the customer's display. */
export interface BetslipCouponData extends PlaceBetRequest {
  totalStake: { gross: number; tax: number };
  possibleWinnings: { min: number; max: number };
  /** Total odds, set only for a combination. */
  totalRate?: { decimal: number; fractional: string };
  systemData?: SystemData;
  /**
   * The e-coupon whose code is printed on the receipt. It is saved here, because the betslip may already be empty when
   * the receipt is printed.
   */
  eCoupon?: ECoupon;
}

/** Describes the chosen system options of a betslip before it is placed. */
export const systemDataOf = (systems: readonly BetslipSystem[], betsOnSlip: number): SystemData => {
  const types = systems.map<SystemDataRow>(({ numberOfWinBets, combinations, stakePerBet }) => ({
    label: `${numberOfWinBets}/${betsOnSlip}`,
    numberOfBets: combinations.length,
    stakePerBet,
  }));
  return { types, numberOfBets: types.reduce((total, { numberOfBets }) => total + numberOfBets, 0) };
};

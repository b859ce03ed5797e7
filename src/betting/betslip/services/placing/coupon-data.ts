import type { SystemData, SystemDataRow } from '../../../../records/my-bet.model';
import type { ECoupon } from '../e-betslip/e-betslip.service';
import type { BetslipSystem } from '../types/type-system.service';
import type { PlaceBetRequest } from './place-bet-request';

/** A betslip that is not placed yet, for a preview receipt and for the customer's display. */
export interface BetslipCouponData extends PlaceBetRequest {
  totalStake: { gross: number; tax: number };
  possibleWinnings: { min: number; max: number };
  /** Total odds; only a combination has them. */
  totalRate?: { decimal: number; fractional: string };
  systemData?: SystemData;
  /**
   * What is stored as an e-coupon, so that the receipt can show its code. It is kept here because the betslip may be
   * empty when the receipt is printed.
   */
  eCoupon?: ECoupon;
}

/** System part of a betslip that is not placed yet. */
export const systemDataOf = (systems: readonly BetslipSystem[], betsOnSlip: number): SystemData => {
  const types = systems.map<SystemDataRow>(({ numberOfWinBets, combinations, stakePerBet }) => ({
    label: `${numberOfWinBets}/${betsOnSlip}`,
    numberOfBets: combinations.length,
    stakePerBet,
  }));
  return { types, numberOfBets: types.reduce((total, { numberOfBets }) => total + numberOfBets, 0) };
};

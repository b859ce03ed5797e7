import type { SystemData } from '../../../../records/my-bet.model';
import type { BetslipBet } from '../bets/betslip-bet';
import type { ECoupon } from '../e-betslip/e-betslip.service';
import type { PlaceBetRequest } from './place-bet-request';

/** A betslip that is not placed yet, for a preview receipt and for the shop's upper display. */
export interface BetslipCouponData extends PlaceBetRequest {
  totalStake: { gross: number; tax: number };
  possibleWinnings: { min: number; max: number };
  /** Combinations only. */
  totalRate?: { decimal: number; fractional: string };
  systemData?: SystemData;
  /** Under which the receipt's code is stored; taken with the rest, for the betslip may be empty by then. */
  eCoupon?: ECoupon;
}

/** One bet as the upper display shows it. */
export const summaryBet = ({ isBanker, isSuspended, match, market, selection, stake }: BetslipBet): object => ({
  isBanker,
  isSuspended,
  match: {
    participants: match.participants,
    stats: match.stats,
    isLive: match.isLive,
    sportsGroups: match.sportsGroups,
  },
  market: { name: market.name },
  selection: { name: selection.name, rate: selection.rate },
  stake,
});

import type { MyBet, SystemData } from '../../../../records/my-bet.model';
import { uniqueBetItems } from '../../../coupon/coupon';
import type { BetslipBet } from '../bets/betslip-bet';
import type { ECoupon } from '../e-betslip/e-betslip.service';
import type { PlaceBetRequest } from './place-bet-request';
import { getSystemDataTypes } from './system-data';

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

/** A placed coupon as the upper display shows it: by the odds that it was taken at, which no longer move. */
export const placedSummary = (coupon: MyBet): object => ({
  type: coupon.type,
  currency: coupon.currency,
  totalStake: coupon.totalStake,
  possibleWinnings: coupon.possibleWinnings,
  ...(coupon.type === 'combi' && { totalRate: coupon.totalRate }),
  ...(coupon.type === 'system' && {
    systemData: { types: getSystemDataTypes(coupon), numberOfBets: coupon.bets.length } satisfies SystemData,
  }),
  bets: uniqueBetItems(coupon.bets).map(({ item: { isBanker, match, selection, rate }, bet }) => ({
    isBanker,
    match: { participants: { home: match.name }, sportsGroups: match.sportsGroups },
    market: selection.market,
    selection: { name: selection.name, rate },
    stake: bet.stake.gross,
  })),
});

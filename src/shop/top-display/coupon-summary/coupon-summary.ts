import type { Rate } from '../../../records/market.model';
import type { StatsRecord } from '../../../records/stats.model';
import type { GroupRef } from '../../../records/sports-group.model';

/** The cashier's current betslip, as sent to the top display. Missing fields count as empty. */
export interface CouponSummary {
  type?: string;
  currency?: string;
  bets?: CouponSummaryBet[];
  totalStake?: { gross: number; tax: number };
  possibleWinnings?: { min?: number; max?: number };
  totalRate?: Rate;
  systemData?: { numberOfBets: number; types?: SystemSummary[] };
}

export interface CouponSummaryBet {
  isBanker?: boolean;
  isSuspended?: boolean;
  match?: {
    participants?: { home?: string; away?: string };
    stats?: StatsRecord;
    isLive?: boolean;
    sportsGroups?: GroupRef[];
  };
  market?: { name?: string };
  selection?: { name?: string; rate?: Rate };
  stake?: number;
}

export interface SystemSummary {
  label: string;
  numberOfBets: number;
  stakePerBet: number;
}

import type { DailyReportResponse } from '../../records/daily-report.model';
import type { MyBet } from '../../records/my-bet.model';
import type { BetslipCouponData } from '../betslip/services/placing/coupon-data';

/**
 * The data of a print job, by type of receipt. It must be serialisable, because pending jobs are stored across
 * restarts.
 */
export type CouponData = JobNotes &
  (
    | MyBet
    | BetslipCouponData
    | JackpotData
    | DailyReportData
    | PayoutData
    | ExtraPayoutData
    | MerchantLoginData
    | TerminalMappedData
  );

/** Fields that the print queue adds to each job. */
export interface JobNotes {
  /** Whether the receipt is a second printout, which is marked as a copy. */
  isCopy?: boolean;
  username?: string;
  isLoggedAsPlayer?: boolean;
  isLoggedAsMerchant?: boolean;
}

export interface JackpotData {
  type: 'jackpot';
  id: number;
  uuid: string;
  created: string;
  currency: string;
  totalStake: { gross: number; tax: number };
  possibleWinnings: { min: number; max: number };
  numberOfLines: number;
  stakePerLine: number;
  markets: {
    match: { date: string; sportsGroups: { name: string }[]; participants: { home: string; away?: string } };
    selections: { name: string; isSelected: boolean }[];
  }[];
}

/** A cashier's daily report, with the same amounts as on the screen. */
export interface DailyReportData {
  type: 'dailyReport';
  dailyReportResponse: DailyReportResponse;
  incomeMerchants: string;
  incomeTerminals: string;
  incomeTotal: string;
  difference: string;
}

export interface PayoutData {
  type: 'payoutConfirmation';
  myBet: MyBet;
}

/** Confirmation of a payout, with the name of the person who was paid. */
export interface ExtraPayoutData {
  type: 'extraPayoutConfirmation';
  myBet: MyBet;
  userName: string;
  userSurname: string;
  userId: string;
}

export interface MerchantLoginData {
  type: 'merchant';
  qrCodeValue: string;
}

export interface TerminalMappedData {
  type: 'terminalMapperConfirmation';
  terminalMapResponse: { name: string };
}

export type BetJob = JobNotes & (MyBet | BetslipCouponData);

/**
 * Whether the job is a coupon that has been placed. Only its number tells: if the sportsbook leaves out another field,
 * the coupon must not be taken for a betslip.
 */
export const isPlaced = (job: CouponData): job is JobNotes & MyBet => 'id' in job && job.type !== 'jackpot';

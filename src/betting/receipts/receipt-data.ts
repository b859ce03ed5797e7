import type { DailyReportResponse } from '../../records/daily-report.model';
import type { MyBet } from '../../records/my-bet.model';
import type { BetslipCouponData } from '../betslip/services/placing/coupon-data';

/**
 * What a receipt is made of, by kind. It is plain data, because jobs that wait for the printer are stored over a
 * restart.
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

/** What the queue of receipts adds to every print job: whether it is a copy, and who is logged in when it arrives. */
export interface JobNotes {
  /** Whether this is the second print of a receipt, which is marked as a copy. */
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

/** A cashier's daily report to be printed, with the amounts that he has seen on the screen. */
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

/** A payout's confirmation that names the person who was paid. */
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

/** Print jobs whose receipt shows bets. */
export type BetJob = JobNotes & (MyBet | BetslipCouponData);

export const isPlaced = (job: CouponData): job is JobNotes & MyBet => 'uuid' in job && 'bets' in job;

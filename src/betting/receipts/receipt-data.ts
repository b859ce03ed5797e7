import type { DailyReportResponse } from '../../records/daily-report.model';
import type { MyBet } from '../../records/my-bet.model';
import type { BetslipCouponData } from '../betslip/services/placing/coupon-data';

/** What a receipt is made of, by kind. Jobs live only as long as the app runs. */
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

/** Put on every job by the queue, as things are when it arrives. */
export interface JobNotes {
  /** The second print for the cashier. */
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

/** The amounts are those that the cashier has seen on the screen. */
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

/** With the person that was paid. */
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

/** Jobs that print bets. */
export type BetJob = JobNotes & (MyBet | BetslipCouponData);

export const isPlaced = (job: CouponData): job is JobNotes & MyBet => 'uuid' in job && 'bets' in job;

import type { RateType } from './betslip.enums';
import type { Rate } from './market.model';

export interface BetStatus {
  /** State of the bet or coupon in words, shown unchanged. */
  name: string;
  label: 'open' | 'won' | 'lost' | 'return' | (string & {});
}

export interface Sums {
  gross: number;
  net: number;
  tax: number;
}

export interface MyBetItem {
  selection: { id: number; name: string; market: { name: string } };
  /** Odds at placement. */
  rate: Rate;
  status?: BetStatus;
  isLive: boolean;
  isBanker: boolean;
  match: { name: string; date: string; sportsGroups: { name: string; label?: string }[] };
  /** The bet to which this selection belongs. Set only in lists that contain the selections of several bets. */
  parentBet?: PlacedBet;
}

/** One bet of a coupon: a single selection, the whole combination, or one combination of a system. */
export interface PlacedBet {
  betItems: MyBetItem[];
  stake: { gross: number; tax: number };
  totalRate?: Rate;
  possibleWinnings?: { min: number; max: number };
  payout?: { gross: number; tax: number };
  status?: BetStatus;
  bonusInfo?: { bonusCode?: string; bonusWinMultiplier?: number };
}

/** A placed coupon, as the sportsbook returns it. */
export interface MyBet {
  /** The coupon's number at the sportsbook. */
  id: number;
  /** The coupon's public code. */
  uuid: string;
  created: string;
  type: 'single' | 'combi' | 'system';
  status: BetStatus;
  currency: string;
  couponFormat: 'sportsbook' | 'virtual' | 'virtual-compact' | 'lottery';
  rateType: RateType;
  totalRate: Rate;
  /** `net` is what is left after the stake tax. */
  totalStake: Sums;
  /** Zeros while the coupon is open. */
  payout: Sums;
  possibleWinnings: { min: number; max: number };
  bets: PlacedBet[];
  /** Whether a win is still waiting to be paid out. */
  isCashoutAvailable: boolean;
  /** Amount that the sportsbook offers for an early cash-out. */
  earlyAmount?: number;
  /** Whether the early cash-out for `earlyAmount` can be taken now. */
  active?: boolean;
  bonusInfo?: { earlyCashout?: boolean; bonusWinMultiplier?: number; bonusCode?: string };
  /** Present on coupons that a cashier sold. */
  merchantData?: { payoutInfo?: { date: string; location: string } };
  cashvioVoucher?: { url: string };

  /** Added by the app: where the coupon was placed from. */
  source?: 'betslip' | 'comboWidget';
  /** Added by the app to system coupons. */
  systemData?: SystemData;
}

/** One chosen option of a system bet, such as "2 of 3". */
export interface SystemDataRow {
  /** The option's short form, such as "2/3". */
  label: string;
  numberOfBets: number;
  stakePerBet: number;
}

/** The system part of a coupon, for screens and receipts. */
export interface SystemData {
  /**
   * The system's options, such as "2/3": with the number and stake of their bets, or only their short forms, as a list
   * or joined by ", ".
   */
  types: SystemDataRow[] | string[] | string;
  numberOfBets: number;
  /** The selections of a placed coupon, each of them once. */
  betItems?: MyBetItem[];
}

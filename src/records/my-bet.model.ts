import type { RateType } from './betslip.enums';
import type { Rate } from './market.model';

export interface BetStatus {
  /** The status as Polish text, which the app shows unchanged. */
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
  /** The odds at which the bet was placed. */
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
  /** All amounts are 0 while the coupon is open. */
  payout: Sums;
  possibleWinnings: { min: number; max: number };
  bets: PlacedBet[];
  /** Whether the coupon has won and hasn't been paid out yet. */
  isCashoutAvailable: boolean;
  /** Amount that the sportsbook offers for an early cash-out. */
  earlyAmount?: number;
  /** Whether the player can accept `earlyAmount` now. */
  active?: boolean;
  bonusInfo?: { earlyCashout?: boolean; bonusWinMultiplier?: number; bonusCode?: string };
  /** Missing unless a cashier sold the coupon. */
  merchantData?: { payoutInfo?: { date: string; location: string } };
  cashvioVoucher?: { url: string };

  /** Where in the app the coupon was placed. The app adds this field itself. */
  source?: 'betslip' | 'comboWidget';
  /** Missing unless this is a system bet. The app adds this field itself. */
  systemData?: SystemData;
}

/** One chosen option of a system bet, such as "2 of 3". */
export interface SystemDataRow {
  /** Short form of the system option, such as "2/3". */
  label: string;
  numberOfBets: number;
  stakePerBet: number;
}

/** Details of a system bet, for the screen and for receipts. */
export interface SystemData {
  /** Sizes of the combinations in the system bet, such as "2/3" for 2 out of 3 selections. */
  types: SystemDataRow[] | string[] | string;
  numberOfBets: number;
  /** All selections of the coupon, without duplicates. */
  betItems?: MyBetItem[];
}

import { BaseModel } from '../../records/base.model';
import type { BetStatus, Sums } from '../../records/my-bet.model';
import type { SelectionStatus } from '../../records/selection-status';

export const JackpotStatus = { visible: 0, hidden: 1, closed: 2 } as const;
export type JackpotStatus = (typeof JackpotStatus)[keyof typeof JackpotStatus];

export type JackpotMarketType = 'correct_score' | 'match_winner';

export interface JackpotStake {
  /** Price of one line, which is a combination of one pick per match. */
  value: number;
  winnings: number;
}

export interface JackpotSelection {
  id: number;
  /** For example "2 - 1" in a correct-score market. */
  name: string;
  status: SelectionStatus;
  /** In a match-winner market, the home win has the lowest number, followed by the draw and the away win. */
  order: number;
  /** Whether the player has picked this selection. Set only in placed bets. */
  isSelected?: boolean;
}

export interface JackpotMarket {
  id: number;
  name: string;
  match: {
    /** Has the same format as `Jackpot.dateFrom`. */
    date: string;
    name: string;
    score: string;
    sportsGroups: { label: string; name: string }[];
    participants: { home: string; away: string };
  };
  selections: JackpotSelection[];
}

/** A pool bet on a fixed set of matches. */
export class Jackpot extends BaseModel {
  declare id: number;
  declare name: string;
  declare marketsCount: number;
  /** For example "2018-06-14 17:00:00+00:00". */
  declare dateFrom: string;
  declare dateTo: string;
  declare winnings: number;
  declare marketTypeId: number;
  declare marketTypeName: JackpotMarketType;
  declare sportName: string;
  declare status: JackpotStatus;
  declare label?: string;
  /** A jackpot without stakes and markets is listed but can't be played. */
  declare stakes?: JackpotStake[];
  declare markets?: JackpotMarket[];
}

/** All jackpots that start on the same day. `dateFrom` is the start of the first jackpot in the list. */
export interface JackpotDay {
  dateFrom: Date | null;
  jackpots: Jackpot[];
}

/** A placed bet on a jackpot. It has markets and lines instead of ordinary bets. */
export interface JackpotPlacedBet {
  type: 'jackpot';
  id: number;
  uuid: string;
  created: string;
  currency: string;
  isLive: boolean;
  rateType: 'decimal';
  status: BetStatus;
  marketTypeId: number;
  marketTypeName: JackpotMarketType;
  markets: (JackpotMarket & { selections: { isSelected: boolean }[] })[];
  numberOfLines: number;
  stakePerLine: number;
  totalStake: Sums;
  possibleWinnings: { max: number; min: number };
  payout: Sums;
  bonusInfo: { betMode: string; bonusCode: string; bonusExpire: string; bonusWinMultiplier: number };
  merchantData: {
    confirmationDocumentDate: string;
    isCashable: boolean;
    payoutInfo: { date: string; location: string };
  };
  cashvioVoucher: { cashout: string; label: string; url: string; urlExpires: string; walletRef: string };
}

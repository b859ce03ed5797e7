/** The format in which the server stores an e-coupon. */
export const eBetslipFormat = { JSON: 0, STRING: 1 } as const;
export type eBetslipFormat = (typeof eBetslipFormat)[keyof typeof eBetslipFormat];

/** Whether the betslip shows or hides the stake tax. This depends on the country. */
export const taxTypePresentation = { normal: 0, hiddenTaxField: 1 } as const;
export type taxTypePresentation = (typeof taxTypePresentation)[keyof typeof taxTypePresentation];

/**
 * The formats of odds. Each value is the name of a field in `Rate`. The server's settings say "fraction" instead of
 * "fractional".
 */
export const rateFormat = { decimal: 'decimal', fractional: 'fractional' } as const;
export type RateType = (typeof rateFormat)[keyof typeof rateFormat];

/**
 * Which odds the player accepts if they change while he places a bet: no changed odds, any odds, or only higher odds.
 */
export const oddsChangeState = { None: 0, AcceptAny: 1, AcceptHigher: 2 } as const;
export type oddsChangeState = (typeof oddsChangeState)[keyof typeof oddsChangeState];

/** Bet type. */
export const Type = { Single: 0, Combi: 1, System: 2 } as const;
export type Type = (typeof Type)[keyof typeof Type];

/** The reasons for a warning in the betslip. */
export const eError = {
  Conflict: 0,
  Suspended: 1,
  WinThresholdExceeded: 2,
  LiveBetsSystem: 3,
  MaximumSelectionsNumber: 4,
  MinimumSelectionsNumber: 5,
  RatesChanged: 6,
  BonusRestrict: 7,
} as const;
export type eError = (typeof eError)[keyof typeof eError];

/** Why the bets in the betslip have changed. */
export const BetsReason = {
  Init: 0,
  AddBet: 1,
  RemoveBet: 2,
  ClearBets: 3,
  Stake: 4,
  Update: 5,
  LocalStorage: 6,
  ClearLimits: 7,
  ClearErrors: 8,
  SetErrors: 9,
  PossWinning: 10,
} as const;
export type BetsReason = (typeof BetsReason)[keyof typeof BetsReason];

export const MyLimitType = {
  /** Limits all stakes, also those that are paid from winnings. */
  WAGER: 'wager',
  DEPOSIT: 'deposit',
  LOST: 'lost',
  GAME_SESSION_TIME: 'game_session_time',
  /** The wallet may list this type of limit; no screen sets it. */
  REALITY_CHECK_INTERVAL: 'reality_check_interval',
} as const;
export type MyLimitType = (typeof MyLimitType)[keyof typeof MyLimitType];

export const MyLimitPeriod = { DAY: 'D', WEEK: 'W', MONTH: 'M' } as const;
export type MyLimitPeriod = (typeof MyLimitPeriod)[keyof typeof MyLimitPeriod];

/**
 * The types of a player's own limits, on an account that has only one limit of each type, in the order in which they
 * are shown.
 */
export const NonParallelLimitsType = {
  betting: MyLimitType.WAGER,
  losses: MyLimitType.LOST,
  deposit: MyLimitType.DEPOSIT,
  gameSession: MyLimitType.GAME_SESSION_TIME,
} as const;
export type NonParallelLimitsType = (typeof NonParallelLimitsType)[keyof typeof NonParallelLimitsType];

/**
 * A player's own limit for a day, a week or a month, on an account that can have all three side by side. For game time,
 * `value` is in hours and `sum` in minutes.
 */
export interface ParallelLimit {
  type: string;
  period: MyLimitPeriod;
  /** The player's limit; 0 or less means that there is none. */
  value: number;
  /** The limit's new value, while the change is not in force yet. */
  future_value: number | null;
  future_valid_from: string | null;
  /** How much of the limit the player has used in the present day, week or month. */
  sum: number;
}

/**
 * The wallet's fields for an account that has only one limit of each type. A field's name joins the limit's type and
 * one of `_limit`, `_sum`, `_limit_future` and the like.
 */
type FlatLimits = Readonly<Partial<Record<`${string}_${string}`, unknown>>>;

/**
 * What the wallet says about an account's limits. `types` and `limits` come only where `has_parallel_limits` is true.
 */
export interface ParallelLimitsResponse extends FlatLimits {
  has_parallel_limits: boolean;
  currency?: string;
  types?: string[];
  limits?: ParallelLimit[];
  /** Whether the wallet's answer also suggests a value for each limit, in a field named like `deposit_D`. */
  defaults?: boolean;
}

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

/** Types of limits on an account that has only one limit of each type, in the order in which they are shown. */
export const NonParallelLimitsType = {
  betting: MyLimitType.WAGER,
  losses: MyLimitType.LOST,
  deposit: MyLimitType.DEPOSIT,
  gameSession: MyLimitType.GAME_SESSION_TIME,
} as const;
export type NonParallelLimitsType = (typeof NonParallelLimitsType)[keyof typeof NonParallelLimitsType];

/**
 * A limit for a day, a week or a month, on an account that can have all three side by side. Game time: limits in hours,
 * use in minutes.
 */
export interface ParallelLimit {
  type: string;
  period: MyLimitPeriod;
  /** The limit itself; 0 or less means that there is none. */
  value: number;
  /** A change that is not in force yet. */
  future_value: number | null;
  future_valid_from: string | null;
  /** How much of the limit is used in the present period. */
  sum: number;
}

/**
 * Fields for an account that has only one limit of each type. A name joins the type and one of `_limit`, `_sum`,
 * `_limit_future` and the like.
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
  /** Whether the answer also suggests a value for each limit, in a field named like `deposit_D`. */
  defaults?: boolean;
}

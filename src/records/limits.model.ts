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

/** The types of an account that has one limit a type, in the order in which they are shown. */
export const NonParallelLimitsType = {
  betting: MyLimitType.WAGER,
  losses: MyLimitType.LOST,
  deposit: MyLimitType.DEPOSIT,
  gameSession: MyLimitType.GAME_SESSION_TIME,
} as const;
export type NonParallelLimitsType = (typeof NonParallelLimitsType)[keyof typeof NonParallelLimitsType];

/** One type's limit for one period, where a type has several side by side. Game time: limits in hours, use in minutes. */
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
 * Fields for an account with one limit a type: the type's name and one of `_limit`, `_sum`, `_limit_future` and the
 * like.
 */
type FlatLimits = Readonly<Partial<Record<`${string}_${string}`, unknown>>>;

/** What the wallet says about an account's limits. `types` and `limits` come only where it has parallel ones. */
export interface ParallelLimitsResponse extends FlatLimits {
  has_parallel_limits: boolean;
  currency?: string;
  types?: string[];
  limits?: ParallelLimit[];
  /** Whether the answer also suggests a value for each limit, in a field named like `deposit_D`. */
  defaults?: boolean;
}

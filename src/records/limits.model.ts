export const MyLimitType = {
  /** Limits all stakes, including those that are paid from winnings. */
  WAGER: 'wager',
  DEPOSIT: 'deposit',
  LOST: 'lost',
  GAME_SESSION_TIME: 'game_session_time',
  /** The wallet service may return this type of limit, but the app doesn't offer it. */
  REALITY_CHECK_INTERVAL: 'reality_check_interval',
} as const;
export type MyLimitType = (typeof MyLimitType)[keyof typeof MyLimitType];

export const MyLimitPeriod = { DAY: 'D', WEEK: 'W', MONTH: 'M' } as const;
export type MyLimitPeriod = (typeof MyLimitPeriod)[keyof typeof MyLimitPeriod];

/**
 * The limits that a player can set, in the order in which they are shown. For accounts with only one limit of each
 * type.
 */
export const NonParallelLimitsType = {
  betting: MyLimitType.WAGER,
  losses: MyLimitType.LOST,
  deposit: MyLimitType.DEPOSIT,
  gameSession: MyLimitType.GAME_SESSION_TIME,
} as const;
export type NonParallelLimitsType = (typeof NonParallelLimitsType)[keyof typeof NonParallelLimitsType];

/**
 * A player's daily, weekly or monthly limit, in accounts that can have all three at once. For game time, `value` is in
 * hours and `sum` in minutes.
 */
export interface ParallelLimit {
  type: string;
  period: MyLimitPeriod;
  /** The limit; 0 or less means no limit. */
  value: number;
  /** The new value of a changed limit, until the change takes effect. */
  future_value: number | null;
  future_valid_from: string | null;
  /** How much of the limit the player has used in the current day, week or month. */
  sum: number;
}

/**
 * Limits of an account with only one limit of each type. A field's name consists of the type and an ending, for example
 * `deposit_limit` or `deposit_sum`.
 */
type FlatLimits = Readonly<Partial<Record<`${string}_${string}`, unknown>>>;

/**
 * The wallet service's response about a player's limits. `types` and `limits` are missing if `has_parallel_limits` is
 * false.
 */
export interface ParallelLimitsResponse extends FlatLimits {
  has_parallel_limits: boolean;
  currency?: string;
  types?: string[];
  limits?: ParallelLimit[];
  /** Whether the response also contains suggested limits, in fields such as `deposit_D`. */
  defaults?: boolean;
}

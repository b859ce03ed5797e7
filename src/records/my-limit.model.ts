import { BaseModel } from './base.model';
import { type MyLimitPeriod, MyLimitType, type ParallelLimitsResponse } from './limits.model';

/**
 * A limit that the player has set. For accounts with only one limit of each type. Game time is limited in minutes per
 * day.
 */
export class MyLimit extends BaseModel {
  declare type: MyLimitType;
  declare period: MyLimitPeriod | null;
  /** The limit; 0 or empty means no limit. */
  declare limit: number | string | null;
  declare used: number;
  declare resetDate: string | null;
  declare futureLimit: number | string | null;
  declare futurePeriod: MyLimitPeriod | null;
  declare futureValidFrom: string | null;

  static listOf(answer: ParallelLimitsResponse): MyLimit[] {
    const { WAGER, DEPOSIT, LOST, GAME_SESSION_TIME } = MyLimitType;
    const ofMoney = [WAGER, DEPOSIT, LOST].map(
      (type) =>
        new MyLimit({
          type,
          period: answer[`${type}_limit_period`],
          limit: answer[`${type}_limit`],
          used: answer[`${type}_sum`],
          resetDate: answer[`${type}_sum_reset_date`],
          futureLimit: answer[`${type}_limit_future`],
          futurePeriod: answer[`${type}_limit_period_future`],
          futureValidFrom: answer[`${type}_limit_valid_from_future`],
        }),
    );
    const ofTime = new MyLimit({
      type: GAME_SESSION_TIME,
      period: null,
      limit: answer['game_session_time_limit'],
      used: answer['game_session_used'],
      resetDate: null,
      futureLimit: answer['game_session_time_limit_future'],
      futurePeriod: null,
      futureValidFrom: answer['game_session_time_limit_valid_from_future'],
    });
    return [...ofMoney, ofTime];
  }
}

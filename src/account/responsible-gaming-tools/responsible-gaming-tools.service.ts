import { Service, inject } from '@angular/core';
import { type Observable, map, tap } from 'rxjs';
import { environment } from '../../environments/environment';
import { ProductType } from '../../records/app.enums';
import {
  MyLimitType,
  NonParallelLimitsType,
  type ParallelLimit,
  type ParallelLimitsResponse,
} from '../../records/limits.model';
import type { TimeBlockOptions } from '../../records/time-block.model';
import { amountText } from '../../core/money/money';
import type { Command } from '../../core/requests/command';
import { HttpUserManagerService } from '../../core/requests/http-user-manager.service';
import { PlayerSession } from '../../session/player-session';

const LIMITS = `${environment.gatewaysUrl.walletApi}api/user/set-limit/`;
const TIME_BLOCK = `${environment.gatewaysUrl.userApi}user/time_block/`;
const MINUTES = 60;

/** A row in the table of the player's limits. */
export interface ParallelLimitRow extends ParallelLimit {
  /** Name of the limit in the form and in the request, such as `deposit_D`. */
  name: string;
  currency: string;
  /** Format of the limit for Angular's `DecimalPipe`. */
  currencyFormat: string;
  sumFormated: string;
  /** The limit that the operator suggests if the player has none. */
  defaultValue: number | null;
}

interface LimitSpan {
  type: NonParallelLimitsType;
  startDate: string;
  endDate: string;
  limit: number;
  /** How much of the limit has been used. */
  amount?: number;
}
interface ActiveAndFutureLimits {
  active: LimitSpan[];
  future: LimitSpan[];
}

/** Reads and sets the player's limits on money and time, and his breaks from playing. */
@Service()
export class ResponsibleGamingToolsService {
  private readonly http = inject(HttpUserManagerService);
  private readonly session = inject(PlayerSession);

  /** Types of limits that the table can show. */
  readonly standardLimitsType: readonly string[] = [
    MyLimitType.DEPOSIT,
    MyLimitType.WAGER,
    MyLimitType.LOST,
    MyLimitType.GAME_SESSION_TIME,
  ];
  readonly parallelLimitsResponse = this.session.state<ParallelLimitsResponse | undefined>(undefined);
  readonly parallellLimitsTypes = this.session.state<readonly string[]>([]);
  readonly parallelLimitsData = this.session.state<readonly ParallelLimitRow[]>([]);

  /**
   * Whether the account can have daily, weekly and monthly limits at the same time. Also fills `parallelLimitsData`
   * with the rows of the table.
   */
  getParallelLimits(): Observable<boolean> {
    return this.read().pipe(
      tap((answer) => this.prepareParallelLimits(answer)),
      map((answer) => answer.has_parallel_limits),
    );
  }

  setLimits(values: object): Command {
    return this.http.post(LIMITS, this.http.createUrlEncoding(values, true));
  }

  /** Whether the server has stored these limits. They may already be in force or take effect later. */
  areSet(values: Partial<Record<string, number | string>>): Observable<boolean> {
    return this.read().pipe(
      map(({ limits = [] }) =>
        limits.every((limit) => {
          const wanted = values[`${limit.type}_${limit.period}`];
          return wanted === undefined || comingLimit(limit) === Number(wanted);
        }),
      ),
    );
  }

  getTimeBlock(): Observable<TimeBlockOptions> {
    return this.http.get<TimeBlockOptions>(TIME_BLOCK).pipe(this.session.forThisPlayer());
  }

  setTimeBlock(time: string): Command {
    return this.http.post(TIME_BLOCK, this.http.createUrlEncoding({ time, product_type: ProductType.sportsbook }));
  }

  getActiveAndFutureLimits(): Observable<ActiveAndFutureLimits> {
    return this.read().pipe(
      map((answer) => {
        const record: FlatRecord = { ...answer };
        record['game_session_time_sum'] ??= record['game_session_used'];
        const types = Object.values(NonParallelLimitsType);
        const isSet = ({ limit }: LimitSpan) => !!limit;
        return {
          active: types.map((type) => activeSpan(type, record)).filter(isSet),
          future: types.map((type) => futureSpan(type, record)).filter(isSet),
        };
      }),
    );
  }

  formatSum(sum: number, currency: string, type: string): string {
    return type === MyLimitType.GAME_SESSION_TIME
      ? this.formatSumAsTimeDuration(sum)
      : `${amountText(sum)} ${currency.toUpperCase()}`;
  }

  /** Formats minutes as "1h 30m". A whole day is "24h 0m". */
  formatSumAsTimeDuration(minutes: number): string {
    return `${Math.floor(minutes / MINUTES)}h ${Math.floor(minutes % MINUTES)}m`;
  }

  private read(): Observable<ParallelLimitsResponse> {
    return this.http.get<ParallelLimitsResponse | null>(LIMITS).pipe(
      map((answer) => {
        // Without this check, a malformed response would look as if the player had no limits.
        if (typeof answer?.has_parallel_limits !== 'boolean') throw new Error('The wallet sent no limits');
        return answer;
      }),
      this.session.forThisPlayer(),
    );
  }

  private prepareParallelLimits(answer: ParallelLimitsResponse): void {
    const { has_parallel_limits: isParallel, types = [], limits = [], currency = '', defaults } = answer;
    const isKnown = (type: string) => isParallel && this.standardLimitsType.includes(type);
    this.parallelLimitsResponse.set(isParallel ? answer : undefined);
    this.parallellLimitsTypes.set(types.filter(isKnown));
    this.parallelLimitsData.set(
      limits
        .filter(({ type }) => isKnown(type))
        .map((limit) => {
          const name = `${limit.type}_${limit.period}` as const;
          const isTime = limit.type === MyLimitType.GAME_SESSION_TIME;
          return {
            ...limit,
            name,
            currency: isTime ? 'h' : currency.toUpperCase(),
            // Hours are shown as "2" or "1,5", and money as "20,00".
            currencyFormat: isTime ? '1.0-2' : '1.2-2',
            sumFormated: this.formatSum(limit.sum, currency, limit.type),
            defaultValue: defaults ? ((answer[name] as number | undefined) ?? null) : null,
          };
        }),
    );
  }
}

/**
 * The limit that will apply after any planned change, or 0 for no limit. A future value of 0 without a date means that
 * no change is planned.
 */
export const comingLimit = ({ value, future_value: future, future_valid_from: from }: ParallelLimit): number =>
  Math.max(0, Number(from || Number(future) > 0 ? future : value));

type FlatRecord = Partial<Record<string, unknown>>;

const activeSpan = (type: NonParallelLimitsType, record: FlatRecord): LimitSpan => ({
  type,
  startDate: record[`${type}_limit_current_period_start`] as string,
  endDate: record[`${type}_sum_reset_date`] as string,
  amount: record[`${type}_sum`] as number,
  limit: Number(record[`${type}_limit`]),
});

const futureSpan = (type: NonParallelLimitsType, record: FlatRecord): LimitSpan => ({
  type,
  startDate: record[`${type}_limit_valid_from_future`] as string,
  endDate: record[`${type}_limit_valid_until_future`] as string,
  limit: Number(record[`${type}_limit_future`]),
});

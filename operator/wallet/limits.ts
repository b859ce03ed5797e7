import type { Ledger } from './ledger.ts';

export const LimitType = {
  Deposit: 'deposit',
  Wager: 'wager',
  Lost: 'lost',
  GameTime: 'game_session_time',
} as const;
export type LimitType = (typeof LimitType)[keyof typeof LimitType];

export const LimitPeriod = { Day: 'D', Week: 'W', Month: 'M' } as const;
export type LimitPeriod = (typeof LimitPeriod)[keyof typeof LimitPeriod];

export const limitTypes = Object.values(LimitType);
export const limitPeriods = Object.values(LimitPeriod);

interface Change {
  id: number;
  period: LimitPeriod;
  value: number;
  from: number;
}

export interface Limit {
  readonly type: LimitType;
  period: LimitPeriod;
  /** In grosz or, for game time, in minutes. 0 = no limit. */
  value: number;
  future?: Change;
}

/** Length of each period in days, used to compare limits with different periods. */
const DAYS: Record<LimitPeriod, number> = { D: 1, W: 7, M: 30 };
const DAY = 24 * 60 * 60 * 1000;
/**
 * Waiting times, which let the player think again. The app's pages promise players these times. With parallel limits,
 * the second raise takes longer than the first, and all later ones take longest.
 */
const RAISE_AFTER = [DAY, 7 * DAY, 92 * DAY] as const;
const CLEAR_AFTER = 7 * DAY;
/** If more time than this passes between two session checks, only this much counts as game time. */
const LONGEST_PAUSE = 30_000;

/** Compares two limits by the day, because their periods may differ. */
const isLower = (one: Pick<Limit, 'period' | 'value'>, other: Pick<Limit, 'period' | 'value'>): boolean =>
  one.value * DAYS[other.period] < other.value * DAYS[one.period];

/** The start of the current day, week or month. With `shift` = 1, the start of the next day, week or month. */
export function periodStart(period: LimitPeriod, now: number, shift = 0): number {
  const date = new Date(now);
  const [year, month, day] = [date.getFullYear(), date.getMonth(), date.getDate()];
  if (period === LimitPeriod.Month) return new Date(year, month + shift, 1).getTime();
  if (period === LimitPeriod.Day) return new Date(year, month, day + shift).getTime();
  const sinceMonday = (date.getDay() + 6) % 7;
  return new Date(year, month, day - sinceMonday + 7 * shift).getTime();
}

/**
 * The limits that a player has set for himself. A lower limit takes effect immediately, a higher one only after a
 * waiting time.
 */
export class Limits {
  /**
   * Whether a player can have a daily, a weekly and a monthly limit at the same time. If false, he can have only one of
   * them.
   */
  readonly parallel: boolean;
  readonly #limits: Limit[] = [];
  readonly #played = new Map<number, number>();
  #lastCheck = 0;
  #lastChange = 0;
  /** When the player has raised or removed limits. One request may change several of them. */
  readonly #raises = new Set<number>();

  constructor(parallel: boolean) {
    this.parallel = parallel;
  }

  get all(): readonly Limit[] {
    return this.#limits;
  }

  find(type: LimitType, period?: LimitPeriod): Limit | undefined {
    return this.#limits.find((limit) => limit.type === type && (!period || limit.period === period));
  }

  set(type: LimitType, period: LimitPeriod, value: number, now: number): void {
    const limit = this.find(type, this.parallel ? period : undefined);
    if (!limit) {
      if (value > 0) this.#limits.push({ type, period, value });
      return;
    }
    const waiting = limit.future;
    // A change that is already waiting may be sent again. This must not restart the waiting time.
    if (waiting?.value === value && waiting.period === period) return;
    delete limit.future;
    if (value === limit.value && (period === limit.period || value === 0)) return;
    const wanted = { period, value };
    if (value > 0 && (limit.value === 0 || isLower(wanted, limit))) {
      limit.value = value;
      limit.period = period;
      return;
    }
    // A player who corrects a waiting raise downwards hasn't raised his limit again.
    const isCorrection = value > 0 && waiting && isLower(wanted, waiting);
    this.#announce(limit, period, value, isCorrection ? waiting.from : now + this.#waitFor(value, now));
  }

  /**
   * The waiting time of a raise, or of a removal if `value` is 0. With parallel limits, a removal counts as a raise.
   * Otherwise a player could avoid the longest waiting time by removing the limit and setting a higher one.
   */
  #waitFor(value: number, now: number): number {
    const shortest = value > 0 ? 0 : CLEAR_AFTER;
    if (!this.parallel) return Math.max(shortest, RAISE_AFTER[0]);
    this.#raises.add(now);
    return Math.max(shortest, RAISE_AFTER[this.#raises.size - 1] ?? RAISE_AFTER[2]);
  }

  /** Doubles a limit without the waiting time, for the demo. The player still has to confirm it. */
  offerRaise(type: LimitType, period: LimitPeriod, now: number): void {
    let limit = this.find(type, period);
    if (!limit) {
      limit = { type, period, value: 100_00 };
      this.#limits.push(limit);
    }
    this.#announce(limit, period, limit.value * 2, now);
  }

  /** Raised limits whose waiting time is over. They take effect when the player confirms them. */
  toConfirm(now: number): (Limit & { future: Change })[] {
    this.#dropCleared(now);
    return this.#limits.filter((limit): limit is Limit & { future: Change } => (limit.future?.from ?? Infinity) <= now);
  }

  answer(id: number, accepted: boolean, now: number): void {
    const limit = this.toConfirm(now).find((one) => one.future.id === id);
    if (!limit) return;
    if (accepted) {
      limit.value = limit.future.value;
      limit.period = limit.future.period;
    }
    delete (limit as Limit).future;
  }

  used(type: LimitType, period: LimitPeriod, ledger: Ledger, now: number): number {
    const start = periodStart(period, now);
    switch (type) {
      case LimitType.Deposit:
        return ledger.since(start, 'deposit');
      case LimitType.Wager:
        return -ledger.since(start, 'stake');
      case LimitType.Lost:
        return Math.max(0, -ledger.since(start, 'stake', 'win', 'refund', 'early-payout'));
      case LimitType.GameTime: {
        let minutes = 0;
        for (const [day, played] of this.#played) if (day >= start) minutes += played / 60_000;
        return Math.floor(minutes);
      }
    }
  }

  /** The first limit that this amount would exceed. */
  brokenBy(types: readonly LimitType[], amount: number, ledger: Ledger, now: number): Limit | undefined {
    this.#dropCleared(now);
    return this.#limits.find((limit) => {
      if (limit.value <= 0 || !types.includes(limit.type)) return false;
      const used = this.used(limit.type, limit.period, ledger, now);
      return limit.type === LimitType.GameTime ? used >= limit.value : used + amount > limit.value;
    });
  }

  /**
   * Adds the time since the last session check to the player's game time. Two devices that are open at the same time use
   * up no more time than one.
   */
  play(loggedInAt: number, now: number): void {
    const ms = now - Math.max(loggedInAt, this.#lastCheck);
    this.#lastCheck = now;
    const day = periodStart(LimitPeriod.Day, now);
    this.#played.set(day, (this.#played.get(day) ?? 0) + Math.min(Math.max(ms, 0), LONGEST_PAUSE));
  }

  #announce(limit: Limit, period: LimitPeriod, value: number, from: number): void {
    limit.future = { id: ++this.#lastChange, period, value, from };
  }

  #dropCleared(now: number): void {
    for (const limit of this.#limits) {
      if (limit.future?.value === 0 && limit.future.from <= now) {
        limit.value = 0;
        delete limit.future;
      }
    }
  }
}

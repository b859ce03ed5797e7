import type { FastifyInstance } from 'fastify';
import type { Account } from '../accounts/account.ts';
import { fields, isRecord, refuse, text, type Fields } from '../accounts/requests.ts';
import type { ServerContext } from '../server-context.ts';
import { localDate } from './bonuses.ts';
import { LimitPeriod, limitPeriods, LimitType, limitTypes, periodStart, type Limit } from './limits.ts';
import { fromGrosz, toGrosz } from './money.ts';

export function registerLimits(app: FastifyInstance, { clock, sessions }: ServerContext): void {
  app.post('/api/user/confirm-limit/', (request) => {
    const { account } = sessions.loggedIn(request);
    const { confirm, cancel } = answers(text(fields(request), 'json'));
    const now = clock.now();
    for (const id of confirm) account.limits.answer(id, true, now);
    for (const id of cancel) account.limits.answer(id, false, now);
    return {};
  });

  app.get('/api/user/set-limit/', (request) => limitsRecord(sessions.loggedIn(request).account, clock.now()));

  app.post('/api/user/set-limit/', (request) => {
    const { account } = sessions.loggedIn(request);
    const now = clock.now();
    for (const { type, period, value } of readLimits(account, fields(request))) {
      account.limits.set(type, period, value, now);
    }
    account.due.limits = false;
    return {};
  });
}

function answers(json: string): { confirm: number[]; cancel: number[] } {
  let sent: unknown;
  try {
    sent = JSON.parse(json);
  } catch {
    sent = undefined;
  }
  const ids = (list: unknown) => (Array.isArray(list) ? list.filter((id) => Number.isInteger(id)) : []) as number[];
  if (!isRecord(sent)) throw refuse.action('Nie udało się odczytać odpowiedzi.');
  return { confirm: ids(sent['confirm']), cancel: ids(sent['cancel']) };
}

/** Converts a limit for clients: money from grosz to PLN, and game time from minutes to the client's unit. */
export const fromWallet = (type: LimitType, value: number, minutesPerUnit: number): number =>
  type === LimitType.GameTime ? value / minutesPerUnit : fromGrosz(value);

const iso = (at: number) => new Date(at).toISOString();

/** Suggested limits for new players, per day, week and month. Money is in PLN, game time in hours. */
const suggested: Record<LimitType, [number, number, number]> = {
  deposit: [100, 500, 1500],
  wager: [200, 1000, 3000],
  lost: [100, 400, 1000],
  game_session_time: [2, 10, 40],
};

function limitsRecord(account: Account, now: number) {
  const { limits, ledger } = account;
  // `toConfirm` also deletes limits that are no longer in force. Without this call, the player would still see them.
  limits.toConfirm(now);
  const record: Record<string, unknown> = { has_parallel_limits: limits.parallel };

  for (const type of [LimitType.Wager, LimitType.Deposit, LimitType.Lost]) {
    const limit = limits.find(type, limits.parallel ? LimitPeriod.Day : undefined);
    const period = limit?.period;
    const set = limit !== undefined && limit.value > 0;
    record[`${type}_limit`] = set ? fromGrosz(limit.value) : null;
    record[`${type}_limit_period`] = set ? limit.period : null;
    record[`${type}_sum`] = fromGrosz(limits.used(type, period ?? LimitPeriod.Day, ledger, now));
    record[`${type}_sum_reset_date`] = set ? localDate(periodStart(limit.period, now, 1)) : null;
    record[`${type}_limit_current_period_start`] = set ? iso(periodStart(limit.period, now)) : null;
    Object.assign(record, futureFields(`${type}_limit`, limit));
  }

  const time = limits.find(LimitType.GameTime, LimitPeriod.Day);
  record['game_session_time_limit'] = time?.value || null;
  record['game_session_used'] = limits.used(LimitType.GameTime, LimitPeriod.Day, ledger, now);
  record['game_session_time_limit_current_period_start'] = iso(periodStart(LimitPeriod.Day, now));
  record['game_session_time_sum_reset_date'] = localDate(periodStart(LimitPeriod.Day, now, 1));
  Object.assign(record, futureFields('game_session_time_limit', time));
  if (!limits.parallel) return record;

  record['currency'] = 'PLN';
  record['types'] = limitTypes;
  record['defaults'] = account.due.limits;
  record['limits'] = limitTypes.flatMap((type) =>
    limitPeriods.map((period, index) => {
      const limit = limits.find(type, period);
      if (account.due.limits) record[`${type}_${period}`] = suggested[type][index];
      const used = limits.used(type, period, ledger, now);
      return {
        type,
        period,
        value: fromWallet(type, limit?.value ?? 0, 60),
        future_value: limit?.future ? fromWallet(type, limit.future.value, 60) : null,
        future_valid_from: limit?.future ? iso(limit.future.from) : null,
        sum: fromWallet(type, used, 1),
      };
    }),
  );
  return record;
}

function futureFields(name: string, limit: Limit | undefined) {
  const future = limit?.future;
  return {
    [`${name}_future`]: limit && future ? fromWallet(limit.type, future.value, 1) : null,
    [`${name}_period_future`]: future?.period ?? null,
    [`${name}_valid_from_future`]: future ? localDate(future.from) : null,
    [`${name}_valid_until_future`]: null,
  };
}

interface Wanted {
  type: LimitType;
  period: LimitPeriod;
  value: number;
}

/**
 * Reads the player's new limits from the request. The request contains the whole table of limits, a single money limit,
 * or only the limit on game time.
 */
function readLimits(account: Account, sent: Fields): Wanted[] {
  const wanted: Wanted[] = [];
  const errors: Record<string, string[]> = {};
  // Money limits with three decimals are refused, because "1.000" may mean one PLN or a thousand. Time limits may have
  // many decimals, because 100 minutes are 1.6667 hours.
  const amount = (type: LimitType, typed: string) =>
    /\s/.test(typed) || (type !== LimitType.GameTime && /\.\d{3}/.test(typed)) ? NaN : Number(typed);
  const valid = (value: number) => Number.isFinite(value) && value >= 0 && value <= 10_000_000;

  for (const type of limitTypes) {
    for (const period of limitPeriods) {
      const name = `${type}_${period}`;
      if (!Object.hasOwn(sent, name)) continue;
      const value = amount(type, text(sent, name));
      if (!valid(value)) errors[name] = ['Podaj prawidłową kwotę.'];
      else if (type === LimitType.GameTime) wanted.push({ type, period, value: Math.round(value * 60) });
      else wanted.push({ type, period, value: toGrosz(value) });
    }

    const name = `${type}_limit`;
    if (!Object.hasOwn(sent, name)) continue;
    const value = amount(type, text(sent, name));
    if (!valid(value)) throw refuse.anywhere('Podaj prawidłową wartość limitu.');
    if (type === LimitType.GameTime) {
      wanted.push({ type, period: LimitPeriod.Day, value: Math.round(value) });
      continue;
    }
    const period = limitPeriods.find((one) => one === text(sent, `${name}_period`));
    if (!period && value > 0) throw refuse.anywhere('Wybierz okres limitu.');
    // A removal names no period. With parallel limits, it means the daily limit, the only one that is shown on its own.
    const { limits } = account;
    const shown = limits.find(type, limits.parallel ? LimitPeriod.Day : undefined);
    wanted.push({ type, period: period ?? shown?.period ?? LimitPeriod.Day, value: toGrosz(value) });
  }
  if (Object.keys(errors).length > 0) throw refuse.fields(errors);
  return wanted;
}

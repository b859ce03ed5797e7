/*
 * Holds back an account's deposits until a due statement has been accepted, and grants a promotion
 * code once per account. Both facts sit in one record per account, which the deposit route reads
 * through `hasStatementDue`. The client fetches the due statement, sends its acceptance, and the
 * record is then cleared. The lists of income sources and bonuses are fixed.
 */
import type { FastifyInstance } from 'fastify';
import type { QueuedBonus } from '../../src/records/bonuses.model.ts';
import { type AvailableBonuses, type ExtraStatements, StatementCode } from '../../src/records/payments.model.ts';
import type { Account } from '../accounts/account.ts';
import { fields, refuse, text } from '../accounts/requests.ts';
import { ofPerson } from '../accounts/sessions.ts';
import { lazyState, type ServerContext, type Service } from '../server-context.ts';
import { addPlayableBonus, plainDate } from '../wallet/bonuses.ts';
import { LimitType } from '../wallet/limits.ts';

/**
 * An accepted `income_source` must be one of these ids.
 */
const incomeSources = [
  { id: 1, name: 'Wynagrodzenie za pracę' },
  { id: 2, name: 'Działalność gospodarcza' },
  { id: 3, name: 'Emerytura lub renta' },
  { id: 4, name: 'Oszczędności' },
];
const PROMOTION = { code: 'BONUS10', amount: 10, currency: 'PLN' };

/**
 * A `statement` of null means that nothing is due, either from the start or since it was accepted.
 */
interface Dues {
  statement: StatementCode | null;
  usedCodes: Set<string>;
}

/**
 * Every caller has to get the same record for an account, since accepting a statement or using a
 * code changes it in place. Logins other than these two start with nothing due.
 */
const duesOf = lazyState((account: Account): Dues => {
  const due: Partial<Record<string, StatementCode>> = {
    nowy: StatementCode.IncomeSource,
    premia: StatementCode.FirstLimits,
  };
  return { statement: due[account.login] ?? null, usedCodes: new Set() };
});

export const hasStatementDue = (account: Account): boolean => duesOf(account).statement !== null;

/**
 * Routes that deposits need from the user service: the player's declarations, available bonuses and promotion codes.
 */
export const statements: Service = { base: '/user-api', register: registerStatements };

/** Grants the promotion code's bonus. Returns false if the account has already had it. */
export function usePromotion(account: Account, now: number): boolean {
  const { usedCodes } = duesOf(account);
  const { code, amount, currency } = PROMOTION;
  if (usedCodes.has(code)) return false;
  // Marked in the same synchronous run as the check above, so two requests can't both get the
  // bonus.
  usedCodes.add(code);
  const bonus: QueuedBonus = {
    id: now,
    product: 'sportsbook',
    enqueueing_date: plainDate(now),
    bonus_amount: amount,
    bonus_base_deposit: 0,
    bonus_currency: currency,
    status: 'Q',
    days_valid: 7,
  };
  // The app tells the player that he can play with this money now.
  addPlayableBonus(account, bonus, now);
  return true;
}

function registerStatements(app: FastifyInstance, { clock, sessions }: ServerContext): void {
  app.get('/user/check_extra_statements/', (request) => {
    const { statement } = duesOf(sessions.loggedIn(request).account);
    // When this is false, the spread below adds nothing and the income sources aren't sent.
    const isIncome = statement === StatementCode.IncomeSource;
    return {
      accept_extra_terms: statement,
      ...(isIncome && { additional_params: incomeSources }),
    } satisfies ExtraStatements;
  });

  app.post('/user/accept_extra_statements/', (request) => {
    const { account } = sessions.loggedIn(request);
    const dues = duesOf(account);
    const sent = fields(request);
    // The branches only refuse. Whatever gets past them clears the statement, and if nothing was
    // due, the answer is a success as well.
    if (dues.statement === StatementCode.IncomeSource) {
      if (!incomeSources.some(({ id }) => String(id) === text(sent, 'income_source'))) {
        throw refuse.action('Wybierz źródło dochodu.');
      }
    } else if (dues.statement === StatementCode.FirstLimits) {
      if (text(sent, 'terms') !== 'true') throw refuse.form('Zgoda jest wymagana.');
      // The limit must already be set in the wallet; this request doesn't set one.
      if (!account.limits.find(LimitType.Deposit)) throw refuse.form('Najpierw ustaw limity.');
    }
    dues.statement = null;
    return { status: 'success' };
  });

  app.get('/user/available-bonuses-and-fs/', (request) => {
    sessions.loggedIn(request);
    // `Payments` recognises 501 and 502 when a deposit succeeds: 501 grants half the amount up to
    // 100 zł, so 50 gives 25, and 502 grants 20 zł. Changing an id here means changing it there.
    return {
      bonuses: [
        { id: 501, excluded_operators: [16, 17] },
        { id: 502, excluded_operators: [25] },
      ],
      freespins: [{ id: 503, excluded_operators: [11] }],
    } satisfies AvailableBonuses;
  });

  app.post('/promocodes/use/', (request) => {
    const { account } = ofPerson(sessions.loggedIn(request));
    const { code, amount, currency } = PROMOTION;
    if (text(fields(request), 'code') !== code) throw refuse.request('Nie znamy takiego kodu.');
    // The call in this condition is what grants the bonus. It comes after the comparison, so a
    // wrong code changes nothing.
    if (!usePromotion(account, clock.now())) throw refuse.request('Ten kod został już wykorzystany.');
    return { bonus: { amount, currency } };
  });
}

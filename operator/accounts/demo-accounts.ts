import { LimitPeriod, LimitType, Limits } from '../wallet/limits.ts';
import { plainDate } from '../wallet/bonuses.ts';
import { AccountKind, openAccount, SecondStep, type Account } from './account.ts';

const DAY = 24 * 60 * 60 * 1000;

/** An environment variable such as `OPERATOR_PASSWORD_GRACZ` overrides a demo account's password. */
const passwordOf = (login: string, standard: string): string =>
  process.env[`OPERATOR_PASSWORD_${login.toUpperCase()}`] || standard;

export function demoAccounts(now: number): Account[] {
  const credit = (account: Account, amount: number): Account => {
    account.ledger.book({ at: now - 30 * DAY, kind: 'opening', amount });
    return account;
  };

  const player = openAccount({
    id: 1,
    login: 'gracz',
    password: passwordOf('gracz', 'Gracz+2027'),
    firstName: 'Adam',
    lastName: 'Sosnowy',
  });
  player.limits.set(LimitType.Deposit, LimitPeriod.Month, 5_000_00, now);
  player.limits.set(LimitType.Wager, LimitPeriod.Week, 10_000_00, now);

  const newcomer = openAccount({
    id: 2,
    login: 'nowy',
    password: passwordOf('nowy', 'Nowy+2027'),
    firstName: 'Ewa',
    lastName: 'Wiosenna',
    due: { terms: true, consents: true, limits: true, password: true, limitRenewal: true },
    dataConsent: undefined,
    limits: new Limits(true),
    pendingNotices: ['raises', 'reality-check'],
  });

  const byEmail = openAccount({
    id: 3,
    login: 'dwa',
    password: passwordOf('dwa', 'Dwa+2027'),
    secondStep: SecondStep.Email,
  });
  const byPhone = openAccount({
    id: 4,
    login: 'dwasms',
    password: passwordOf('dwasms', 'Dwa+2027'),
    secondStep: SecondStep.Phone,
  });

  const bonusPlayer = openAccount({
    id: 5,
    login: 'premia',
    password: passwordOf('premia', 'Premia+2027'),
    firstName: 'Piotr',
    lastName: 'Premiowy',
    limits: new Limits(true),
    winBonus: { code: 'MNOZNIK2', money: 20_00, multiplier: 2, expires: now + 7 * DAY },
    bonusQueue: Array.from({ length: 12 }, (_, index) => ({
      id: 301 + index,
      product: index % 3 === 2 ? 'casino' : 'sportsbook',
      enqueueing_date: plainDate(now - (12 - index) * DAY),
      bonus_amount: 10 + 5 * index,
      bonus_base_deposit: 0,
      bonus_currency: 'PLN',
      status: 'Q' as const,
      days_valid: 14,
    })),
    grantedBonuses: [
      { amount: 50, turnover: 120, needed: 500, active: true },
      { amount: 20, turnover: 200, needed: 200, active: false },
      { amount: 100, turnover: 35, needed: 1000, active: false },
    ].map(({ amount, turnover, needed, active }, index) => ({
      id: 401 + index,
      product: 'sportsbook',
      grant_date: plainDate(now - (3 + 20 * index) * DAY),
      expiry_date: plainDate(now + (27 - 20 * index) * DAY),
      real_part: 0,
      granted_amount: amount,
      status: active ? 'Aktywny' : turnover >= needed ? 'Zrealizowany' : 'Wygasł',
      raw_status: active ? 'A' : turnover >= needed ? 'R' : 'E',
      turnover_sum: turnover,
      redemption_amount: needed,
      active_bonus_balance: { real: 0, bonus: active ? amount : 0, currency: 'PLN' },
    })),
    freeSpins: [
      { count: 20, games: ['Psi tor', 'Złota kolejka'] },
      { count: 10, games: ['Korty 3D'] },
    ].map(({ count, games }, index) => ({
      freespins: count,
      enqueueing_date: plainDate(now - (index + 1) * DAY),
      valid_until_date: plainDate(now + (10 - index) * DAY),
      games,
    })),
  });

  const cashier = openAccount({
    id: 6,
    login: 'kasjer',
    password: passwordOf('kasjer', 'Kasjer+2027'),
    kind: AccountKind.Cashier,
    firstName: 'Anna',
    lastName: 'Kasowa',
  });

  return [
    credit(player, 500_00),
    credit(newcomer, 100_00),
    credit(byEmail, 100_00),
    credit(byPhone, 100_00),
    credit(bonusPlayer, 250_00),
    // The stake of every bet that is sold for cash is deducted from the cashier's account. So she needs a large
    // balance.
    credit(cashier, 100_000_00),
  ];
}

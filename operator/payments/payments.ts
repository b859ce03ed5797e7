import { randomUUID } from 'node:crypto';
import { type PendingWithdrawal, TransactionStatus, type UserTransaction } from '../../src/records/payments.model.ts';
import { type Account, AccountKind } from '../accounts/account.ts';
import { refuse } from '../accounts/requests.ts';
import { lazyState, type ServerContext } from '../server-context.ts';
import { plainDate, startNextBonus } from '../wallet/bonuses.ts';
import { LimitType } from '../wallet/limits.ts';
import { fromGrosz, type Grosz, moneyText } from '../wallet/money.ts';

const HOUR = 60 * 60 * 1000;
const WITHDRAWAL_TAKES = 2 * 60_000;
/** After this time, an unfinished deposit counts as abandoned. */
const ABANDONED_AFTER = HOUR / 2;

const statusTexts: Record<TransactionStatus, string> = {
  0: 'Utworzona',
  1: 'W toku',
  2: 'Zakończona',
  3: 'Anulowana',
  4: 'Nieudana',
  6: 'Potwierdzona',
  7: 'Przygotowywana',
  8: 'Wykonana',
};

export const Result = { Ok: 'ok', Fail: 'fail', Abort: 'abort' } as const;
export type Result = (typeof Result)[keyof typeof Result];

export const isResult = (text: string): text is Result => Object.values<string>(Result).includes(text);

export interface SavedChoice {
  id: number;
  name: string;
}

interface PaymentProfile {
  /** Newest first. */
  transactions: UserTransaction[];
  withdrawals: Withdrawal[];
  cards: SavedChoice[];
  bankAccounts: SavedChoice[];
  messages: Partial<Record<Result, string>>;
}

interface Withdrawal extends PendingWithdrawal {
  amount: Grosz;
  doneAt: number;
  row: UserTransaction;
}

export interface Deposit {
  readonly key: string;
  readonly account: Account;
  readonly method: string;
  readonly amount: Grosz;
  readonly bonusId?: number;
  /** Code of the cash voucher that pays for the deposit. */
  readonly voucher?: string;
  /** Address to which the bank sends the player back. The payment's result is appended to it. */
  readonly returnTo?: string;
  readonly row: UserTransaction;
  state: 'open' | Result;
  /** The time at which the deposit ends by itself, and its result. */
  readonly ends: { at: number; as: Result };
}

export const paymentProfileOf = lazyState((_account: Account): PaymentProfile => ({
  transactions: [],
  withdrawals: [],
  cards: [],
  bankAccounts: [],
  messages: {},
}));
export const paymentsOf = lazyState((server: ServerContext) => new Payments(server));

export class Payments {
  readonly #server: ServerContext;
  /** Value of each issued voucher, by its code. 0 = the voucher has been used. */
  readonly vouchers = new Map<string, Grosz>();
  readonly #deposits = new Map<string, Deposit>();
  #lastId = 700;

  constructor(server: ServerContext) {
    this.#server = server;
    server.clock.every(1000, () => this.#settle());
    addDemoPayments(server.accounts.get('gracz')!, server.clock.now());
  }

  deposit(
    wanted: Pick<Deposit, 'account' | 'method' | 'amount' | 'bonusId' | 'returnTo' | 'voucher'> &
      Partial<Pick<Deposit, 'ends'>>,
  ): Deposit {
    const { account, method, amount, ends = { at: this.#now + ABANDONED_AFTER, as: Result.Abort } } = wanted;
    const row = transaction(this.#now, 'D', amount, method, TransactionStatus.PENDING);
    paymentProfileOf(account).transactions.unshift(row);
    const deposit: Deposit = { ...wanted, ends, key: randomUUID(), row, state: 'open' };
    this.#deposits.set(deposit.key, deposit);
    return deposit;
  }

  /** Adds a refused deposit or payout to the player's payment history, as some operators do. */
  noteRefused(account: Account, type: UserTransaction['transaction_type'], method: string, amount: Grosz): void {
    paymentProfileOf(account).transactions.unshift(
      transaction(this.#now, type, amount, method, TransactionStatus.CREATED),
    );
  }

  find(key: string, account?: Account): Deposit {
    const deposit = this.#deposits.get(key);
    // The app takes most refusals for the end of the payment. After a 401, it asks again.
    if (account && deposit?.account !== account) throw refuse.request('Nie ma takiej płatności.', 401);
    if (!deposit) throw refuse.form('Nie ma takiej płatności.');
    return deposit;
  }

  /**
   * Ends a deposit and books the money. Only the first call counts, so that a player who goes back to the bank's page
   * isn't credited twice. Several deposits may be started with the same voucher, but it pays for only one of them.
   */
  finish(deposit: Deposit, wanted: Result): void {
    if (deposit.state !== 'open') return;
    const { account, amount, row, method, voucher } = deposit;
    const isUsedUp = voucher !== undefined && this.vouchers.get(voucher) === 0;
    const result = wanted === Result.Ok && isUsedUp ? Result.Fail : wanted;
    deposit.state = result;
    const { COMPLETED, FAILED, CANCELLED } = TransactionStatus;
    setStatus(row, { ok: COMPLETED, fail: FAILED, abort: CANCELLED }[result]);
    paymentProfileOf(account).messages[result] = {
      ok: `Wpłata ${moneyText(amount)} (${method}) jest już na Twoim koncie.`,
      fail: `Wpłata ${moneyText(amount)} (${method}) nie powiodła się. Pieniądze nie zostały pobrane.`,
      abort: `Wpłata ${moneyText(amount)} (${method}) została przerwana.`,
    }[result];
    if (result !== Result.Ok) return;
    if (voucher) this.vouchers.set(voucher, 0);
    account.ledger.book({ at: this.#now, kind: 'deposit', amount, reference: deposit.key });
    this.#grantBonus(deposit);
  }

  withdraw(account: Account, method: string, amount: Grosz): void {
    const id = ++this.#lastId;
    const { ledger } = account;
    if (!ledger.book({ at: this.#now, kind: 'withdrawal', amount: -amount, reference: String(id) })) {
      throw refuse.field('amount', `Możesz wypłacić najwyżej ${moneyText(ledger.balance)}.`);
    }
    const row = transaction(this.#now, 'W', amount, method, TransactionStatus.PENDING);
    const { transactions, withdrawals } = paymentProfileOf(account);
    transactions.unshift(row);
    const { date, transaction_value, transaction_currency, operator } = row;
    withdrawals.unshift({
      ...{ id, date, transaction_value, transaction_currency, fee_value: '0.00', fee_currency: 'PLN', operator },
      ...{ amount, row, doneAt: this.#now + WITHDRAWAL_TAKES },
    });
  }

  cancelWithdrawal(account: Account, id: number): void {
    const { withdrawals } = paymentProfileOf(account);
    const index = withdrawals.findIndex((one) => one.id === id);
    if (index < 0) throw refuse.action('Tej wypłaty nie można już anulować.', 404);
    const [{ amount, row }] = withdrawals.splice(index, 1) as [Withdrawal];
    setStatus(row, TransactionStatus.CANCELLED);
    account.ledger.book({ at: this.#now, kind: 'withdrawal', amount, reference: String(id) });
  }

  /** Refuses a deposit if the player still has to accept new terms, or if it exceeds his deposit limit. */
  checkDeposit(account: Account, amount: Grosz, voucher?: string): void {
    if (account.kind !== AccountKind.Player) return;
    if (account.due.terms) throw refuse.request('Przed wpłatą zaakceptuj nowy regulamin.');
    // Deposits that can still be paid count, too. Otherwise a player could begin several and pay them all. But a
    // voucher pays only once, however often its code is entered.
    const begun = [...this.#deposits.values()].filter(
      (one) => one.account === account && one.state === 'open' && (!voucher || one.voucher !== voucher),
    );
    const sum = begun.reduce((total, deposit) => total + deposit.amount, amount);
    const limit = account.limits.brokenBy([LimitType.Deposit], sum, account.ledger, this.#now);
    if (!limit) return;
    // A player who has left the bank's page without paying doesn't know that this deposit still counts.
    const open = begun.map((one) => `${moneyText(one.amount)} (do ${timeOfDay(one.ends.at)})`).join(', ');
    const problem =
      `Ta wpłata przekracza Twój limit wpłat ${moneyText(limit.value)}.` +
      (open && ` Liczą się też rozpoczęte wpłaty, które możesz jeszcze opłacić: ${open}.`);
    // The dialog for a voucher's code has no field for the amount.
    throw voucher ? refuse.action(problem) : refuse.field('amount', problem);
  }

  get #now(): number {
    return this.#server.clock.now();
  }

  #settle(): void {
    const now = this.#now;
    for (const deposit of this.#deposits.values()) {
      if (deposit.ends.at <= now) this.finish(deposit, deposit.ends.as);
    }
    for (const account of this.#server.accounts.values()) {
      const paymentProfile = paymentProfileOf(account);
      for (const { doneAt, row } of paymentProfile.withdrawals) {
        if (doneAt <= now) setStatus(row, TransactionStatus.COMPLETED);
      }
      paymentProfile.withdrawals = paymentProfile.withdrawals.filter(({ doneAt }) => doneAt > now);
      startNextBonus(account, now);
    }
  }

  #grantBonus({ account, amount, bonusId }: Deposit): void {
    const bonus = bonusId === 501 ? Math.min(amount / 2, 100_00) : bonusId === 502 ? 20_00 : 0;
    if (!bonus) return;
    account.bonusQueue.push({
      id: ++this.#lastId,
      product: 'sportsbook',
      enqueueing_date: plainDate(this.#now),
      bonus_amount: fromGrosz(Math.floor(bonus)),
      bonus_base_deposit: 0,
      bonus_currency: 'PLN',
      status: 'Q',
      days_valid: 14,
    });
  }
}

const timeOfDay = (at: number): string => new Date(at).toLocaleTimeString('pl-PL', { timeStyle: 'short' });

function setStatus(row: UserTransaction, status: TransactionStatus): void {
  row.status = status;
  row.get_status_display = statusTexts[status];
}

const transaction = (
  at: number,
  type: UserTransaction['transaction_type'],
  amount: Grosz,
  method: string,
  status: TransactionStatus,
): UserTransaction => ({
  date: new Date(at).toISOString(),
  transaction_type: type,
  transaction_value: fromGrosz(amount).toFixed(2),
  transaction_currency: 'PLN',
  operator: { name: method.replaceAll('_', ' ') },
  status,
  get_status_display: statusTexts[status],
});

function addDemoPayments(account: Account, now: number): void {
  const paymentProfile = paymentProfileOf(account);
  const methods = ['BLIK', 'PRZELEWY24', 'CREDIT_DEBIT_CARD', 'BANK_TRANSFER'];
  const { COMPLETED, CANCELLED, FAILED } = TransactionStatus;
  paymentProfile.transactions = Array.from({ length: 23 }, (_, index) => {
    const status = index % 7 === 3 ? CANCELLED : index % 9 === 5 ? FAILED : COMPLETED;
    const type = index % 4 === 3 ? 'W' : 'D';
    const at = now - (31 * 24 + 53 * index) * HOUR;
    return transaction(at, type, 20_00 + ((index * 37_50) % 300_00), methods[index % methods.length]!, status);
  });
  paymentProfile.cards = [{ id: 41, name: '4111 **** **** 1111' }];
  paymentProfile.bankAccounts = [{ id: 51, name: 'PL61 **** 2874' }];
}

import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { TransactionStatus } from '../../../records/payments.model';
import { CANNOT_TELL } from '../../../session/commands';
import { PaymentService } from '../payment.service';
import { paymentOutcomeChecks } from './payment-outcome-check';

const { CREATED, PENDING, COMPLETED, FAILED } = TransactionStatus;
const row = (transaction_type: string, status: TransactionStatus, minute = 5) => ({
  date: `2027-03-15T14:0${minute}:00Z`,
  ...{ transaction_type, transaction_value: '50.00', status },
});
const listOf = <T>(results: T[]) => of({ count: results.length, next: null, results });

interface Case {
  kind: 'deposit' | 'withdrawal';
  name: string;
  /** Rows that are added to the payment history. */
  history?: object[];
  /** The older rows that are left of the payment history. */
  older?: object[];
  withdrawals?: object[];
  gives: unknown;
}

it.each<Case>([
  { kind: 'withdrawal', name: 'a new withdrawal', withdrawals: [{ id: 1 }, { id: 3 }], gives: expect.any(Object) },
  { kind: 'withdrawal', name: 'only an attempt', history: [row('W', CREATED)], gives: false },
  { kind: 'withdrawal', name: 'one old withdrawal fewer', withdrawals: [{ id: 1 }], gives: false },
  { kind: 'deposit', name: 'a new deposit', history: [row('D', PENDING)], gives: CANNOT_TELL },
  { kind: 'deposit', name: 'nothing but a new deposit', history: [row('D', PENDING)], older: [], gives: CANNOT_TELL },
  { kind: 'deposit', name: 'an old deposit that was completed', older: [row('D', COMPLETED, 1)], gives: false },
  { kind: 'deposit', name: 'only an attempt', history: [row('D', CREATED)], gives: false },
  { kind: 'deposit', name: 'the refused deposit itself', history: [row('D', FAILED)], gives: false },
  { kind: 'deposit', name: 'a withdrawal from elsewhere', history: [row('W', PENDING)], gives: false },
])('looking up a refused $kind in lists with $name', async ({ kind, gives, history = [], ...left }) => {
  let transactions: object[] = [row('D', PENDING, 1)];
  let withdrawals: object[] = [{ id: 1 }, { id: 2 }];
  const getUserTransactions = () => listOf([...transactions]);
  const getUserWithdrawals = () => listOf([...withdrawals]);
  const useValue = { getUserTransactions, getUserWithdrawals };
  TestBed.configureTestingModule({ providers: [{ provide: PaymentService, useValue }] });
  const { readBefore, checkOutcome } = TestBed.runInInjectionContext(paymentOutcomeChecks)(kind);
  await readBefore();
  transactions = [...history, ...(left.older ?? transactions)];
  withdrawals = left.withdrawals ?? withdrawals;
  expect(await checkOutcome({ state: 'refused', status: 400, refusal: {} })).toEqual(gives);
});

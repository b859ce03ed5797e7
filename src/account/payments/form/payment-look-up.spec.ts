import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { TransactionStatus } from '../../../records/payments.model';
import { PaymentService } from '../payment.service';
import { paymentLookUps } from './payment-look-up';

const { PENDING, FAILED } = TransactionStatus;
const row = (transaction_type: string, status: TransactionStatus) => ({ transaction_type, status });

it.each([
  { name: 'a withdrawal', added: [row('W', PENDING)], isAccepted: true },
  { name: 'nothing', added: [], isAccepted: false },
  { name: 'a deposit from elsewhere', added: [row('D', PENDING)], isAccepted: false },
  { name: 'its own refusal', added: [row('W', FAILED)], isAccepted: false },
])('a refused withdrawal after which the history has gained $name', async ({ added, isAccepted }) => {
  let results = [row('W', PENDING)];
  const getUserTransactions = () => of({ count: results.length, results });
  TestBed.configureTestingModule({ providers: [{ provide: PaymentService, useValue: { getUserTransactions } }] });
  const { lookBefore, lookUp } = TestBed.runInInjectionContext(paymentLookUps)('withdrawal');
  await lookBefore();
  results = [...added, ...results];
  expect(!!(await lookUp({ state: 'refused', status: 400, refusal: {} }))).toBe(isAccepted);
});

import type { PaymentField } from '../../../records/payments.model';
import { type PaymentBody, depositBody, withdrawalBody } from './payment-body';
import { isPaymentAnswer } from './payment-outcome';

const expiry: PaymentField = { name: 'expiration_date', label: '', type: 'text' };
const bonus = { code: '1', title: '', bonusId: 501 };

it.each<{ name: string; values: PaymentBody; fields?: PaymentField[]; expected: PaymentBody }>([
  {
    name: 'splits the typed expiry date',
    values: { expiration_date: '2027/05' },
    expected: { expiration_date_year: '2027', expiration_date_month: '05' },
  },
  {
    name: 'reads an expiry date as printed on the card',
    values: { expiration_date: '05 / 27 ' },
    expected: { expiration_date_year: '2027', expiration_date_month: '05' },
  },
  {
    name: 'sends codes and amounts as the server compares them',
    values: { blik_code: ' 123 456', street: 'ul 5 ', credit_card: 41, amount: '1 234,50' },
    expected: { blik_code: '123456', street: 'ul 5', credit_card: 41, amount: '1234.50' },
  },
  {
    name: 'fills an empty expiry date',
    values: { expiration_date: '' },
    expected: { expiration_date_year: '2017', expiration_date_month: '1' },
  },
  {
    name: 'fills an empty year and month',
    values: { expiration_date_year: '', expiration_date_month: '' },
    expected: { expiration_date_year: '2018', expiration_date_month: '1' },
  },
  {
    name: 'fills an expiry date that was never typed',
    values: {},
    fields: [expiry],
    expected: { expiration_date_year: '2018', expiration_date_month: '1' },
  },
  { name: 'leaves out an empty amount', values: { amount: '' }, expected: { amount: undefined } },
])('a deposit $name', ({ values, fields = [], expected }) => {
  const body = depositBody(values, 12, fields, { bonus });
  expect(body).toEqual({
    ...{ dry_run: '', bonus_id: '501', freespin_code: '', payment_id: 12, code_id: '', amount: undefined },
    ...expected,
  });
});

it('a withdrawal carries only the choices that were made', () => {
  expect(withdrawalBody({ iban: 'PL61 1090 1014', amount: '20,50' }, 31, { account: 51 })).toEqual({
    ...{ iban: 'PL6110901014', amount: '20.50', dry_run: '', payment_id: 31, code_id: '' },
    ...{ country: undefined, credit_card: undefined, used_account: 51 },
  });
});

it.each([
  { body: { payment_link: 'https://bank.test/1' }, isTaken: true },
  { body: { payment_link: ' JavaScript:alert(1)' }, isTaken: false },
  { body: { payment_link: 'data:text/html,1' }, isTaken: false },
  { body: { run_action: 'terminal.payment', options: { iframe_src: 'https://cash.test/' } }, isTaken: true },
  { body: { run_action: 'terminal.payment', options: { iframe_src: '/page' } }, isTaken: false },
  { body: { run_action: 'terminal.payment' }, isTaken: false },
  { body: {}, isTaken: true },
  { body: null, isTaken: false },
])('the answer $body means a payment under way: $isTaken', ({ body, isTaken }) =>
  expect(isPaymentAnswer(body)).toBe(isTaken),
);

import type { FastifyInstance, FastifyRequest } from 'fastify';
import { PaymentAction, type PaymentMethod, type PaymentSubmitResponse } from '../../src/records/payments.model.ts';
import { type Account, AccountKind } from '../accounts/account.ts';
import { type Fields, fields, paged, refuse, text } from '../accounts/requests.ts';
import { onceAKey } from '../first-answers.ts';
import type { Office, Service } from '../office.ts';
import { type Grosz, moneyText, toGrosz } from '../wallet/money.ts';
import { addressesOf, returnAddress } from './addresses.ts';
import {
  bankAccountFields,
  CASH_PROVIDER,
  CASHIERS_CASH_PROVIDER,
  depositDetails,
  depositMethods,
  withdrawalDetails,
  withdrawalMethods,
} from './methods.ts';
import { type Deposit, type Payments, paymentsOf, purseOf, Result } from './payments.ts';
import { hasStatementDue } from './statement-routes.ts';

const BLIK_TAKES = 10_000;
/** Amounts by which a test or a demo reaches an answer on purpose. */
const REFUSED = 13_00;
const EXPIRES = 14_00;
const STAYS_UNPAID = 15_00;

const applications = [
  { applicationCode: 'brzoza', applicationName: 'Bank Brzozowy' },
  { applicationCode: 'jesion', applicationName: 'Bank Jesionowy' },
];

export const payment: Service = { base: '/payment-api', register: registerPayments };

function registerPayments(app: FastifyInstance, office: Office): void {
  const { sessions } = office;
  const payments = paymentsOf(office);
  const accountOf = (request: FastifyRequest) => sessions.loggedIn(request).account;
  const once = onceAKey(office);

  app.get('/api/payment/', (request) => accountOf(request) && depositMethods);
  app.get('/api/payment/:id', (request) =>
    depositDetails(accountOf(request), methodOf(request, depositMethods), addressesOf(request).site),
  );
  app.post(
    '/api/payment/:id',
    once((request, { account }) => {
      const sent = fields(request);
      const { id } = request.params as { id: string };
      const isPayCode = Number(id) === CASHIERS_CASH_PROVIDER || text(sent, 'pay_code') !== '';
      if (isPayCode) return payCode(payments, account, Number(id), sent, request);
      if (hasStatementDue(account)) throw refuse.request('Przed wpłatą złóż oświadczenie.', 403);
      const method = methodOf(request, depositMethods);
      const amount = amountOf(sent, method);
      payments.checkDeposit(account, amount);
      const start = (ends?: Deposit['ends']) =>
        payments.deposit({
          ...{ account, method: method.name, amount, ends, returnTo: returnAddress(request) },
          bonusId: Number(text(sent, 'bonus_id')) || undefined,
        });
      return depositAnswers[method.name]!({ account, sent, amount, start, now: office.clock.now(), request });
    }),
  );

  // A reference holds a "/".
  app.get('/tpay/verify-deposit-status/*', (request) => {
    const { '*': reference } = request.params as { '*': string };
    const { state } = payments.find(reference.replace(/\/$/, '').replace(/^.*\//, ''), accountOf(request));
    if (state === Result.Fail) throw refuse.form('Kod BLIK wygasł. Wygeneruj nowy i spróbuj ponownie.');
    return { status: state === Result.Ok };
  });
  for (const result of Object.values(Result)) {
    app.get(`/rest/user-transaction-message/${result.toUpperCase()}/`, (request) => ({
      message: purseOf(accountOf(request)).messages[result] ?? '',
    }));
  }

  app.get('/api/withdraw/', (request) => accountOf(request) && withdrawalMethods);
  app.get('/api/withdraw/:id', (request) =>
    withdrawalDetails(accountOf(request), methodOf(request, withdrawalMethods)),
  );
  app.post(
    '/api/withdraw/:id',
    once((request, { account }): PaymentSubmitResponse => {
      const method = methodOf(request, withdrawalMethods);
      const sent = fields(request);
      const errors = method.name === 'BANK_TRANSFER' ? wrongTarget(account, sent) : wrongCard(account, sent);
      if (Object.keys(errors).length) throw refuse.fields(errors);
      payments.withdraw(account, method.name, amountOf(sent, method));
      if (method.name === 'BANK_TRANSFER' && !text(sent, 'used_account')) keepAccount(account, text(sent, 'iban'));
      return { message: 'Wypłata została przyjęta do realizacji.' };
    }),
  );

  app.get('/api/add_bank_account/', (request) => accountOf(request) && { fields: bankAccountFields });
  app.post(
    '/api/add_bank_account/',
    once((request, { account }) => {
      const sent = fields(request);
      const errors = wrongAccount(text(sent, 'iban'));
      if (!text(sent, 'country')) errors['country'] = ['Wybierz kraj.'];
      if (text(sent, 'iban_account_number_confirm') !== 'true') errors['confirm_ownership'] = ['Potwierdź własność.'];
      if (Object.keys(errors).length) throw refuse.fields(errors);
      keepAccount(account, text(sent, 'iban'));
      return {};
    }),
  );

  app.get('/rest/usertransactions/', (request) =>
    paged(purseOf(accountOf(request)).transactions, request, '/payment-api/rest/usertransactions/'),
  );
  app.get('/rest/userwithdrawals/', (request) => {
    const rows = purseOf(accountOf(request)).withdrawals.map(
      ({ row: _row, amount: _amount, doneAt: _doneAt, ...shown }) => shown,
    );
    return paged(rows, request, '/payment-api/rest/userwithdrawals/');
  });
  app.post('/rest/userwithdrawals/cancel/:id/', (request) => {
    payments.cancelWithdrawal(accountOf(request), Number((request.params as { id: string }).id));
    return {};
  });
}

function methodOf(request: FastifyRequest, methods: readonly PaymentMethod[]): PaymentMethod {
  const { id } = request.params as { id: string };
  const method = methods.find((one) => String(one.id) === id);
  if (!method) throw refuse.request('Nie ma takiej metody płatności', 404);
  return method;
}

/** Typed by hand: a comma is a decimal point, anything else is no amount. */
function amountOf(sent: Fields, { limits }: PaymentMethod): Grosz {
  const typed = text(sent, 'amount').trim();
  if (!/^\d{1,7}([.,]\d{1,2})?$/.test(typed)) throw refuse.field('amount', 'Podaj prawidłową kwotę.');
  const amount = toGrosz(Number(typed.replace(',', '.')));
  const [least, most] = [toGrosz(Number(limits.minimum)), toGrosz(Number(limits.maximum))];
  if (amount < least) throw refuse.field('amount', `Minimalna kwota to ${moneyText(least)}`);
  if (amount > most) throw refuse.field('amount', `Maksymalna kwota to ${moneyText(most)}`);
  if (amount === REFUSED) throw refuse.field('amount', 'Tej kwoty nie możemy przyjąć.');
  return amount;
}

interface Wanted {
  account: Account;
  sent: Fields;
  amount: Grosz;
  start: (ends?: Deposit['ends']) => Deposit;
  now: number;
  request: FastifyRequest;
}

const bankPage = ({ start, request }: Wanted): PaymentSubmitResponse => ({
  payment_link: `${addressesOf(request).site}bank/${start().key}`,
});

/** Confirmed on the player's phone: by itself, after a while. */
function blik({ start, amount, now }: Wanted): PaymentSubmitResponse {
  const as = amount === EXPIRES ? Result.Fail : Result.Ok;
  const deposit = start(amount === STAYS_UNPAID ? undefined : { at: now + BLIK_TAKES, as });
  return { run_action: PaymentAction.BlikMessage, options: { reference_no: `BLIK/${deposit.key}` } };
}

const depositAnswers: Record<string, (wanted: Wanted) => PaymentSubmitResponse> = {
  PRZELEWY24: bankPage,
  BLIK(wanted) {
    if (!/^\d{6}$/.test(text(wanted.sent, 'blik_code').trim())) {
      throw refuse.field('blik_code', 'Kod BLIK ma 6 cyfr.');
    }
    return blik(wanted);
  },
  TPAY(wanted) {
    const chosen = text(wanted.sent, 'application');
    if (applications.some(({ applicationCode }) => applicationCode === chosen)) return blik(wanted);
    return { run_action: PaymentAction.BlikApplications, options: { applications } };
  },
  CREDIT_DEBIT_CARD(wanted) {
    const errors = wrongCard(wanted.account, wanted.sent);
    if (Object.keys(errors).length) throw refuse.fields(errors);
    return bankPage(wanted);
  },
  MUCHBETTER(wanted) {
    if (!/^\+?[\d ]{9,15}$/.test(text(wanted.sent, 'telephone').trim())) {
      throw refuse.field('telephone', 'Podaj numer telefonu.');
    }
    return bankPage(wanted);
  },
  CASHVIO: ({ start, request }) => ({
    run_action: PaymentAction.Provider,
    options: { iframe_src: `${addressesOf(request).provider}payment/${start().key}` },
  }),
  BANK_TRANSFER(wanted) {
    const { account, sent } = wanted;
    const errors: Record<string, string[]> = {};
    if (!text(sent, 'bank')) errors['bank'] = ['Wybierz bank.'];
    if (text(sent, 'payment_terms') !== 'true') errors['payment_terms'] = ['Zaakceptuj zasady przelewu.'];
    if (Object.keys(errors).length) throw refuse.fields(errors);
    const isKnown = purseOf(account).bankAccounts.length > 0;
    if (!isKnown) throw refuse.field('bank_account', 'Najpierw dodaj swoje konto bankowe.');
    return bankPage(wanted);
  },
};

/** Opened by a code that the player has from the cash provider; its page knows the amount. */
function payCode(payments: Payments, account: Account, id: number, sent: Fields, request: FastifyRequest) {
  const isCashier = account.kind === AccountKind.Cashier;
  if (id !== (isCashier ? CASHIERS_CASH_PROVIDER : CASH_PROVIDER)) {
    throw refuse.action('Tym kodem nie można tu wpłacić.');
  }
  if (!/^[A-Z0-9]{24}$/i.test(text(sent, 'pay_code'))) throw refuse.action('Ten kod Cashvio jest nieprawidłowy.');
  const { key } = payments.deposit({ account, method: 'CASHVIO', amount: 0 });
  return { options: { iframe_src: `${addressesOf(request).provider}payment/${key}` } } satisfies PaymentSubmitResponse;
}

function wrongCard(account: Account, sent: Fields): Record<string, string[]> {
  const saved = text(sent, 'credit_card');
  if (purseOf(account).cards.some(({ id }) => String(id) === saved)) return {};
  const errors: Record<string, string[]> = {};
  if (!/^\d{16}$/.test(text(sent, 'card_number').replaceAll(' ', '')))
    errors['card_number'] = ['Numer karty ma 16 cyfr.'];
  // The clients fill an empty expiry with a year that is long over.
  const [year, month] = [Number(text(sent, 'expiration_date_year')), Number(text(sent, 'expiration_date_month'))];
  if (!(year > 2020 && month >= 1 && month <= 12)) errors['expiration_date'] = ['Podaj datę ważności, np. 2029/05.'];
  return errors;
}

function wrongTarget(account: Account, sent: Fields): Record<string, string[]> {
  const saved = text(sent, 'used_account');
  if (purseOf(account).bankAccounts.some(({ id }) => String(id) === saved)) return {};
  const errors = wrongAccount(text(sent, 'iban'));
  if (text(sent, 'iban_account_number_confirm') !== 'true') {
    errors['iban_account_number_confirm'] = ['Potwierdź, że konto należy do Ciebie.'];
  }
  return errors;
}

const digitsOf = (iban: string): string => iban.replaceAll(' ', '').replace(/^PL/i, '');

const wrongAccount = (iban: string): Record<string, string[]> =>
  /^\d{26}$/.test(digitsOf(iban)) ? {} : { iban: ['Numer konta ma 26 cyfr.'] };

function keepAccount(account: Account, iban: string): void {
  const digits = digitsOf(iban);
  const name = `PL${digits.slice(0, 2)} **** ${digits.slice(-4)}`;
  const { bankAccounts } = purseOf(account);
  if (!bankAccounts.some((one) => one.name === name)) bankAccounts.push({ id: 52 + bankAccounts.length, name });
}

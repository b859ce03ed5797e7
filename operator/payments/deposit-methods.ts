import type { FastifyRequest } from 'fastify';
import {
  PaymentAction,
  type PaymentField,
  type PaymentMethod,
  type PaymentMethodDetails,
  type PaymentSubmitResponse,
} from '../../src/records/payments.model.ts';
import type { Account } from '../accounts/account.ts';
import { type Fields, refuse, text } from '../accounts/requests.ts';
import type { Grosz } from '../wallet/money.ts';
import { addressesOf } from './addresses.ts';
import { cardFields, type FieldErrors, method, wrongCard } from './methods.ts';
import { type Deposit, paymentProfileOf, Result } from './payments.ts';

/** The cash provider's payment method. Terminals and cashier stations also use it for voucher codes. */
export const CASH_PROVIDER = 25;
/**
 * Cashiers can redeem vouchers on a phone or at a cashier station. This payment method is for the phone, and
 * `CASH_PROVIDER` is for the station.
 */
export const CASHIERS_CASH_PROVIDER = 58;

const BLIK_TAKES = 10_000;
/** A BLIK payment of this amount always expires, for tests and demos. */
const EXPIRES = 14_00;
/** A BLIK payment of this amount is never confirmed, for tests and demos. */
const STAYS_UNPAID = 15_00;

interface Wanted {
  account: Account;
  sent: Fields;
  amount: Grosz;
  start: (ends?: Deposit['ends']) => Deposit;
  now: number;
  request: FastifyRequest;
}

interface DepositMethod {
  method: PaymentMethod;
  fields: (account: Account) => PaymentField[];
  /** Starts the payment, or throws an error if the form has mistakes. */
  pay: (wanted: Wanted) => PaymentSubmitResponse;
  hasBonuses?: boolean;
  /** Whether the player pays on a bank's page, which replaces the app. A terminal would be stuck there. */
  leavesApp?: boolean;
  /** Path of the page where the player can open an account for this payment method. */
  signUp?: string;
}

const AMOUNT: PaymentField = { name: 'amount', label: 'Kwota', type: 'text' };

const applications = [
  { applicationCode: 'brzoza', applicationName: 'Bank Brzozowy' },
  { applicationCode: 'jesion', applicationName: 'Bank Jesionowy' },
];

const bankPage = ({ start, request }: Wanted): PaymentSubmitResponse => ({
  payment_link: `${addressesOf(request).site}bank/${start().key}`,
});

/** A payment that a player would confirm on his phone. In the demo it is confirmed automatically after ten seconds. */
function blik({ start, amount, now }: Wanted): PaymentSubmitResponse {
  const as = amount === EXPIRES ? Result.Fail : Result.Ok;
  const deposit = start(amount === STAYS_UNPAID ? undefined : { at: now + BLIK_TAKES, as });
  return { run_action: PaymentAction.BlikMessage, options: { reference_no: `BLIK/${deposit.key}` } };
}

/**
 * The deposit methods. After the deposit form, a player may have to go to a bank's page, confirm the payment on his
 * phone, choose a banking app or use the cash provider's page. Each of these steps occurs with at least one method.
 */
export const depositMethods: readonly DepositMethod[] = [
  {
    method: method(11, 'BLIK', 10, 1000),
    hasBonuses: true,
    fields: () => [{ name: 'blik_code', label: 'Kod BLIK', type: 'text' }, AMOUNT],
    pay(wanted) {
      if (!/^\d{6}$/.test(text(wanted.sent, 'blik_code'))) {
        throw refuse.field('blik_code', 'Kod BLIK ma 6 cyfr.');
      }
      return blik(wanted);
    },
  },
  {
    method: method(12, 'PRZELEWY24', 10, 5000),
    leavesApp: true,
    hasBonuses: true,
    fields: () => [AMOUNT],
    pay: bankPage,
  },
  {
    method: method(13, 'CREDIT_DEBIT_CARD', 10, 5000),
    leavesApp: true,
    hasBonuses: true,
    fields: (account) => [...cardFields(account), AMOUNT],
    pay(wanted) {
      const errors = wrongCard(wanted.account, wanted.sent);
      if (Object.keys(errors).length) throw refuse.fields(errors);
      return bankPage(wanted);
    },
  },
  {
    method: method(14, 'TPAY', 10, 1000),
    fields: () => [{ name: 'application', label: 'Aplikacja', type: 'select', hidden: true }, AMOUNT],
    pay(wanted) {
      const chosen = text(wanted.sent, 'application');
      if (applications.some(({ applicationCode }) => applicationCode === chosen)) return blik(wanted);
      return { run_action: PaymentAction.BlikApplications, options: { applications } };
    },
  },
  {
    method: method(CASH_PROVIDER, 'CASHVIO', 20, 2000),
    fields: () => [AMOUNT],
    pay: ({ start, request }) => ({
      run_action: PaymentAction.Provider,
      options: { iframe_src: `${addressesOf(request).provider}payment/${start().key}` },
    }),
  },
  {
    method: method(16, 'MUCHBETTER', 10, 2000),
    leavesApp: true,
    signUp: 'muchbetter',
    fields: () => [{ name: 'telephone', label: 'Numer telefonu', type: 'text' }, AMOUNT],
    pay(wanted) {
      if (!/^\+?[\d ]{9,15}$/.test(text(wanted.sent, 'telephone').trim())) {
        throw refuse.field('telephone', 'Podaj numer telefonu.');
      }
      return bankPage(wanted);
    },
  },
  {
    method: method(17, 'BANK_TRANSFER', 50, 20_000),
    leavesApp: true,
    fields: () => [
      {
        name: 'bank',
        label: 'Bank',
        type: 'select',
        choices: applications.map(({ applicationName }, index) => ({
          value: index + 1,
          display_name: applicationName,
        })),
      },
      { name: 'payment_terms', label: 'Akceptuję zasady przelewu', type: 'checkbox' },
      AMOUNT,
    ],
    pay(wanted) {
      const { account, sent } = wanted;
      const errors: FieldErrors = {};
      if (!text(sent, 'bank')) errors['bank'] = ['Wybierz bank.'];
      if (text(sent, 'payment_terms') !== 'true') errors['payment_terms'] = ['Zaakceptuj zasady przelewu.'];
      if (Object.keys(errors).length) throw refuse.fields(errors);
      const isKnown = paymentProfileOf(account).bankAccounts.length > 0;
      if (!isKnown) throw refuse.field('bank_account', 'Najpierw dodaj swoje konto bankowe.');
      return bankPage(wanted);
    },
  },
];

export const depositDetails = (
  { method: { name, limits }, fields, hasBonuses, signUp }: DepositMethod,
  account: Account,
  site: string,
): PaymentMethodDetails => ({
  ...{ name, limits },
  fields: fields(account),
  bonuses: hasBonuses ? [{ pk: 1 }, { pk: 2 }] : [],
  ...(signUp && { deposit_extra_description: { url: { href: site + signUp } } }),
});

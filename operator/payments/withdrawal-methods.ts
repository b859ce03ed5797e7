import type { PaymentField, PaymentMethod } from '../../src/records/payments.model.ts';
import type { Account } from '../accounts/account.ts';
import { type Fields, text } from '../accounts/requests.ts';
import { cardFields, choices, type FieldErrors, method, wrongCard } from './methods.ts';
import { paymentProfileOf } from './payments.ts';

const countries: PaymentField = {
  name: 'country',
  label: 'Kraj',
  type: 'select',
  choices: [
    { value: 'PL', display_name: 'Polska' },
    { value: 'DE', display_name: 'Niemcy' },
    { value: 'CZ', display_name: 'Czechy', visible_fields: ['iban', 'used_account'] },
  ],
};
const ownAccount: PaymentField = {
  name: 'iban_account_number_confirm',
  label: 'Potwierdzam, że konto należy do mnie',
  type: 'checkbox',
};

interface WithdrawalMethod {
  method: PaymentMethod;
  fields: (account: Account) => PaymentField[];
  wrong: (account: Account, sent: Fields) => FieldErrors;
}

export const withdrawalMethods: readonly WithdrawalMethod[] = [
  {
    method: method(31, 'BANK_TRANSFER', 20, 20_000),
    fields: (account) => [
      countries,
      {
        name: 'used_account',
        label: 'Konto',
        type: 'select',
        choices: choices(paymentProfileOf(account).bankAccounts),
      },
      { name: 'iban', label: 'Numer konta bankowego', type: 'text', hide_when_select: true },
      { ...ownAccount, hide_when_select: true },
    ],
    wrong(account, sent) {
      const saved = text(sent, 'used_account');
      if (paymentProfileOf(account).bankAccounts.some(({ id }) => String(id) === saved)) return {};
      const errors = wrongAccount(text(sent, 'iban'));
      if (text(sent, 'iban_account_number_confirm') !== 'true') {
        errors['iban_account_number_confirm'] = ['Potwierdź, że konto należy do Ciebie.'];
      }
      return errors;
    },
  },
  { method: method(32, 'CREDIT_DEBIT_CARD', 50, 5000), fields: cardFields, wrong: wrongCard },
];

export const bankAccountFields: readonly PaymentField[] = [
  {
    ...countries,
    choices: [
      { value: 'PL', display_name: 'Polska', visible_fields: ['country', 'iban', ownAccount.name] },
      { value: 'DE', display_name: 'Niemcy' },
    ],
  },
  { name: 'iban', label: 'Numer konta (IBAN)', type: 'text', tooltip: '26 cyfr' },
  { name: 'swift', label: 'Kod SWIFT banku', type: 'text' },
  ownAccount,
];

const digitsOf = (iban: string): string => iban.replace(/^PL/i, '');

export const wrongAccount = (iban: string): FieldErrors =>
  /^\d{26}$/.test(digitsOf(iban)) ? {} : { iban: ['Numer konta ma 26 cyfr.'] };

export function keepAccount(account: Account, iban: string): void {
  const digits = digitsOf(iban);
  const name = `PL${digits.slice(0, 2)} **** ${digits.slice(-4)}`;
  const { bankAccounts } = paymentProfileOf(account);
  if (!bankAccounts.some((one) => one.name === name)) bankAccounts.push({ id: 52 + bankAccounts.length, name });
}

import type { PaymentField, PaymentMethod, PaymentMethodDetails } from '../../src/records/payments.model.ts';
import type { Account } from '../accounts/account.ts';
import { purseOf, type SavedChoice } from './payments.ts';

/** Method of the cash provider's pay codes at shop terminals, and at cashiers' phones. */
export const CASH_PROVIDER = 25;
export const CASHIERS_CASH_PROVIDER = 58;

const method = (id: number, name: string, minimum: number, maximum: number): PaymentMethod => ({
  ...{ id, pk: id, name },
  limits: { minimum, maximum, currency_name: 'PLN' },
});

/** One for each way in which a payment can go on. */
export const depositMethods: readonly PaymentMethod[] = [
  method(11, 'BLIK', 10, 1000),
  method(12, 'PRZELEWY24', 10, 5000),
  method(13, 'CREDIT_DEBIT_CARD', 10, 5000),
  method(14, 'TPAY', 10, 1000),
  method(CASH_PROVIDER, 'CASHVIO', 20, 2000),
  method(16, 'MUCHBETTER', 10, 2000),
  method(17, 'BANK_TRANSFER', 50, 20_000),
];

export const withdrawalMethods: readonly PaymentMethod[] = [
  method(31, 'BANK_TRANSFER', 20, 20_000),
  method(32, 'CREDIT_DEBIT_CARD', 50, 5000),
];

const AMOUNT: PaymentField = { name: 'amount', label: 'Kwota', type: 'text' };
const choices = (saved: readonly SavedChoice[]) => saved.map(({ id, name }) => ({ value: id, display_name: name }));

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

const depositFields: Record<string, (account: Account) => PaymentField[]> = {
  BLIK: () => [{ name: 'blik_code', label: 'Kod BLIK', type: 'text' }, AMOUNT],
  PRZELEWY24: () => [AMOUNT],
  CREDIT_DEBIT_CARD: (account) => [
    { name: 'credit_card', label: 'Karta', type: 'select', choices: choices(purseOf(account).cards) },
    { name: 'card_number', label: 'Numer karty', type: 'text', hide_when_select: true },
    { name: 'expiration_date', label: 'Ważna do (rok/miesiąc)', type: 'text', hide_when_select: true },
    AMOUNT,
  ],
  TPAY: () => [{ name: 'application', label: 'Aplikacja', type: 'select', hidden: true }, AMOUNT],
  CASHVIO: () => [AMOUNT],
  MUCHBETTER: () => [{ name: 'telephone', label: 'Numer telefonu', type: 'text' }, AMOUNT],
  BANK_TRANSFER: () => [
    {
      name: 'bank',
      label: 'Bank',
      type: 'select',
      choices: ['Bank Brzozowy', 'Bank Jesionowy'].map((name, index) => ({ value: index + 1, display_name: name })),
    },
    { name: 'payment_terms', label: 'Akceptuję zasady przelewu', type: 'checkbox' },
    AMOUNT,
  ],
};

export function depositDetails(account: Account, { name, limits }: PaymentMethod, site: string): PaymentMethodDetails {
  const hasBonuses = name === 'CREDIT_DEBIT_CARD' || name === 'PRZELEWY24' || name === 'BLIK';
  return {
    ...{ name, limits },
    fields: depositFields[name]!(account),
    bonuses: hasBonuses ? [{ pk: 1 }, { pk: 2 }] : [],
    ...(name === 'MUCHBETTER' && { deposit_extra_description: { url: { href: `${site}muchbetter` } } }),
  };
}

export function withdrawalDetails(account: Account, { name, limits }: PaymentMethod): PaymentMethodDetails {
  const { cards, bankAccounts } = purseOf(account);
  const fields: PaymentField[] =
    name === 'BANK_TRANSFER'
      ? [
          countries,
          { name: 'used_account', label: 'Konto', type: 'select', choices: choices(bankAccounts) },
          { name: 'iban', label: 'Numer konta bankowego', type: 'text', hide_when_select: true },
          { ...ownAccount, hide_when_select: true },
        ]
      : [
          { name: 'credit_card', label: 'Karta', type: 'select', choices: choices(cards) },
          { name: 'card_number', label: 'Numer karty', type: 'text', hide_when_select: true },
          { name: 'expiration_date', label: 'Ważna do (rok/miesiąc)', type: 'text', hide_when_select: true },
        ];
  return { name, limits, fields };
}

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

import type { PaymentField, PaymentMethod } from '../../src/records/payments.model.ts';
import type { Account } from '../accounts/account.ts';
import { type Fields, text } from '../accounts/requests.ts';
import { paymentProfileOf, type SavedChoice } from './payments.ts';

export type FieldErrors = Record<string, string[]>;

export const method = (id: number, name: string, minimum: number, maximum: number): PaymentMethod => ({
  ...{ id, pk: id, name },
  limits: { minimum, maximum, currency_name: 'PLN' },
});

export const choices = (saved: readonly SavedChoice[]) =>
  saved.map(({ id, name }) => ({ value: id, display_name: name }));

export const cardFields = (account: Account): PaymentField[] => [
  { name: 'credit_card', label: 'Karta', type: 'select', choices: choices(paymentProfileOf(account).cards) },
  { name: 'card_number', label: 'Numer karty', type: 'text', hide_when_select: true },
  { name: 'expiration_date', label: 'Ważna do (rok/miesiąc)', type: 'text', hide_when_select: true },
];

export function wrongCard(account: Account, sent: Fields): FieldErrors {
  const saved = text(sent, 'credit_card');
  if (paymentProfileOf(account).cards.some(({ id }) => String(id) === saved)) return {};
  const errors: FieldErrors = {};
  if (!/^\d{16}$/.test(text(sent, 'card_number'))) errors['card_number'] = ['Numer karty ma 16 cyfr.'];
  // If the player hasn't entered an expiry date, the app sends a year that is in the distant past. Such a year counts
  // as a missing date.
  const [year, month] = [Number(text(sent, 'expiration_date_year')), Number(text(sent, 'expiration_date_month'))];
  if (!(year > 2020 && month >= 1 && month <= 12)) errors['expiration_date'] = ['Podaj datę ważności, np. 2029/05.'];
  return errors;
}

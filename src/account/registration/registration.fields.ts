import { withPoint } from '../../core/money/money';
import { environment } from '../../environments/environment';
import { RegistrationGender } from '../../records/registration.model';
import type { FormField, SelectField, TextField } from '../../ui/forms/form-fields.component';

const LIMIT = /^(wager|game_session_time)_/;
const words = { autocapitalize: 'words' } as const;

/**
 * Tidies a pasted telephone number. If it has its own calling code, the code that was already in the field is removed.
 */
const tidyTelephone = (text: string): string =>
  text.replace(/[^\d+-]+/g, ' ').replace(/^ ?\+\d{1,3}(\s*(?=\+)|\s+(?=00))/, '');
const tidyIban = (text: string): string => text.replace(/^\s*[a-z]{2}\s*(?=[a-z]{2}\s*\d)/i, '');

/** Settings such as keyboard and autofill for the text fields, shared by all registration forms. */
const typing: Partial<Record<string, Partial<TextField>>> = {
  first_name: { autocomplete: 'given-name', ...words },
  last_name: { autocomplete: 'family-name', ...words },
  address_1: { autocomplete: 'address-line1', ...words },
  address_2: { autocomplete: 'address-line2', isOptional: true, ...words },
  postal_code: { autocomplete: 'postal-code' },
  city: { autocomplete: 'address-level2', ...words },
  national_id_number: { inputMode: 'numeric' },
  telephone: { type: 'tel', autocomplete: 'tel', tidy: tidyTelephone },
  iban: { tidy: tidyIban },
  login: { autocomplete: 'username' },
  // Not of the type "email", because such fields don't report the cursor position. The on-screen keyboard of a terminal
  // needs that position to type in the middle of a text.
  email: { inputMode: 'email', autocomplete: 'email' },
  email_repeat: { inputMode: 'email', autocomplete: 'email' },
  password: { type: 'password', autocomplete: 'new-password' },
  password_repeat: { type: 'password', autocomplete: 'new-password' },
  promocode: { isOptional: true, autocapitalize: 'characters' },
  wager_D: { inputMode: 'decimal', unit: 'PLN' },
  wager_M: { inputMode: 'decimal', unit: 'PLN' },
  game_session_time_D: { inputMode: 'decimal', unit: 'h' },
  game_session_time_M: { inputMode: 'decimal', unit: 'h' },
};

export const textField = (name: string, label: string, more?: Partial<TextField>): FormField => ({
  name,
  label,
  ...typing[name],
  ...more,
});

/** Tidies the typed values for the server. Passwords are left unchanged. */
export function typedValues<T extends object>(values: T): T {
  const tidy = (name: string, value: unknown) => {
    if (typeof value !== 'string' || name.startsWith('password')) return value;
    if (name === 'iban') {
      // The player may type his bank account number with hyphens or small letters, or without the country code.
      const bare = value.replace(/[^a-z0-9]/gi, '').toUpperCase();
      return /^\d/.test(bare) ? environment.registrationAccountPrefix + bare : bare;
    }
    return LIMIT.test(name) ? withPoint(value) : value.trim();
  };
  return Object.fromEntries(Object.entries(values).map(([name, value]) => [name, tidy(name, value)])) as T;
}

export const selectField = (
  name: string,
  label: string,
  title: string,
  options: SelectField['options'],
  value?: string,
): FormField => ({ kind: 'select', name, label, title, placeholder: title, options, value });

export const genders = [
  { id: RegistrationGender.male, name: 'Mężczyzna' },
  { id: RegistrationGender.female, name: 'Kobieta' },
];

/** Fixed values for forms that don't ask for them. */
export const sameForAll = { currency: 'PLN', language: 'pl', not_other_accounts: true };

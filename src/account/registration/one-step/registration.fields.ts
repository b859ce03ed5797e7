/*
 * Describes a whole registration form on one page as data, including the hints that help browsers
 * fill it in and choose a keyboard. The server's answer is used with its own key names, and its
 * countries, promotional code and limits flow into the matching fields. Parts of the answer that
 * are missing leave a field empty or, for the countries, leave it out. The constants that
 * accompany every form are kept apart from the fields, as the player doesn't enter them.
 */
import { RegistrationDocuments } from '../../../records/account.enums';
import {
  RegistrationGender,
  RegistrationNationality,
  type RegistrationOptionsAnswer,
} from '../../../records/registration.model';
import type { FormField } from '../../../ui/forms/form-fields.component';

export interface Section {
  title: string;
  fields: FormField[];
}

/** Sent with the form, and the same for everybody. */
export const FIXED = { currency: 'PLN', language: 'pl', not_other_accounts: true };

/**
 * Accepts text containing "image", such as "image/jpeg", and the exact text "application/pdf". The
 * anchors apply to the second alternative only.
 */
const PICTURES = /image|^application\/pdf$/;

/**
 * Creates a field without a kind, unlike the selects and file fields below, which name theirs. The
 * extra settings come last and so override the first three if they repeat a key.
 */
const text = (name: string, label: string, placeholder: string, more: object = {}): FormField => ({
  name,
  label,
  placeholder,
  ...more,
});
/**
 * Asks touch keyboards to start each word with a capital letter. It is spread into the names and
 * address fields, but not into the login or e-mail address, where capitals would get in the way.
 */
const words = { autocapitalize: 'words' };

/**
 * Needs no complete answer: with an empty object it still returns all four sections, without a
 * country field and with empty limits.
 */
export function registrationSections({
  countries,
  promocode,
  default_limits: limits,
}: Partial<RegistrationOptionsAnswer>): Section[] {
  // One name serves as the key in the server's limits and as the field's name, and its type lets
  // the compiler reject a misspelt one. With limits of { wager_D: 200, wager_M: 0 }, the daily
  // field starts with 200 and the monthly one is empty, because 0 counts as no limit here.
  const limit = (name: keyof NonNullable<typeof limits>, label: string): FormField =>
    text(name, label, 'Podaj wartość limitu', { value: limits?.[name] || '', inputMode: 'decimal' });
  // An empty array spreads to nothing, so without a country list the form gets no select that
  // would have no choices. With a list, Poland is chosen beforehand.
  const country: FormField[] = countries
    ? [
        {
          kind: 'select',
          name: 'country',
          label: 'Kraj',
          title: 'Wybierz kraj',
          placeholder: 'Wybierz kraj',
          value: 'PL',
          options: countries,
        },
      ]
    : [];
  // Nationality starts with a value, whereas gender and document type start with none and show a
  // placeholder. The second address line, the PESEL and the promotional code are marked as
  // optional.
  return [
    {
      title: 'Podstawowe informacje',
      fields: [
        text('first_name', 'Imię', 'Podaj swoje imię', { autocomplete: 'given-name', ...words }),
        text('last_name', 'Nazwisko', 'Podaj swoje nazwisko', { autocomplete: 'family-name', ...words }),
        {
          kind: 'select',
          name: 'gender',
          label: 'Płeć',
          title: 'Wybierz płeć',
          placeholder: 'Wybierz płeć',
          options: [
            { id: RegistrationGender.male, name: 'Mężczyzna' },
            { id: RegistrationGender.female, name: 'Kobieta' },
          ],
        },
        text('birth_date', 'Data urodzenia', 'DD.MM.RRRR'),
        text('address_1', 'Adres', 'Podaj swój adres', { autocomplete: 'address-line1', ...words }),
        text('address_2', 'Adres 2', 'Podaj swój adres', { autocomplete: 'address-line2', isOptional: true, ...words }),
        text('postal_code', 'Kod pocztowy', 'Podaj kod pocztowy', { autocomplete: 'postal-code' }),
        text('city', 'Miasto', 'Podaj swoje miasto', { autocomplete: 'address-level2', ...words }),
        ...country,
      ],
    },
    {
      title: 'Dodatkowe informacje',
      fields: [
        {
          kind: 'select',
          name: 'nationality',
          label: 'Narodowość',
          title: 'Wybierz swoją narodowość',
          value: RegistrationNationality.polish,
          options: [
            { id: RegistrationNationality.polish, name: 'Polska' },
            { id: RegistrationNationality.other, name: 'Inna' },
          ],
        },
        text('national_id_number', 'PESEL', 'Podaj swój PESEL', { inputMode: 'numeric', isOptional: true }),
        text('telephone', 'Telefon', 'Podaj swój telefon', { type: 'tel', autocomplete: 'tel' }),
        text('email', 'E-mail', 'Podaj adres  e-mail', { type: 'email', autocomplete: 'email' }),
        {
          kind: 'select',
          name: 'proof_of_identity_type',
          label: 'Typ dokumentu',
          title: 'Wybierz typ dokumentu',
          placeholder: 'Wybierz typ dokumentu',
          options: [
            { id: RegistrationDocuments.passport, name: 'Paszport' },
            { id: RegistrationDocuments.nationalId, name: 'Dowód Osobisty' },
          ],
        },
        { kind: 'file', name: 'proof_of_identity_front', label: 'Przednia strona dokumentu', accepted: PICTURES },
        { kind: 'file', name: 'proof_of_identity_back', label: 'Tylna strona dokumentu', accepted: PICTURES },
        text('iban', 'Numer konta', 'Podaj numer swojego konta bankowego'),
        text('promocode', 'Kod Promocyjny', 'Podaj swój kod promocyjny', { value: promocode, isOptional: true }),
      ],
    },
    {
      title: 'Dane logowania',
      fields: [
        text('login', 'Login', 'Podaj login', { autocomplete: 'username' }),
        text('password', 'Hasło', 'Podaj hasło', { type: 'password', autocomplete: 'new-password' }),
        text('password_repeat', 'Potwierdź hasło', 'Podaj hasło', { type: 'password', autocomplete: 'new-password' }),
      ],
    },
    {
      title: 'Odpowiedzialna gra - limity',
      fields: [
        limit('wager_D', 'Dzienny Obrót'),
        limit('wager_M', 'Miesięczny Obrót'),
        limit('game_session_time_D', 'Dzienny czas sesji gry'),
        limit('game_session_time_M', 'Miesięczny czas sesji gry'),
      ],
    },
  ];
}

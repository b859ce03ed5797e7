/*
 * Describes the one-page registration form as plain data: four titled sections with the fields of
 * each, but no form controls or markup. The loaded options supply the country list, the
 * promotional code and the starting limits. Since the argument is partial, an empty object also
 * gives a usable form, so the caller can compute the sections before the options arrive and again
 * afterwards. The field names double as control names and as names in the request, so renaming one
 * here changes what is sent.
 */
import { RegistrationDocuments } from '../../../records/account.enums';
import { RegistrationNationality, type RegistrationOptions } from '../../../records/registration.model';
import type { FormField } from '../../../ui/forms/form-fields.component';
import { genders, selectField, textField } from '../registration.fields';

export interface Section {
  title: string;
  fields: FormField[];
}

/**
 * Matches text that contains "image" or is exactly "application/pdf", so "image/png" and
 * "application/pdf" pass, but "text/plain" doesn't.
 */
const PICTURES = /image|^application\/pdf$/;

export function registrationSections({
  countries,
  promocode,
  defaultLimits: limits,
}: Partial<RegistrationOptions>): Section[] {
  // The extra settings are spread last, so they win over the placeholder if both name it.
  const text = (name: string, label: string, placeholder: string, more: object = {}) =>
    textField(name, label, { placeholder, ...more });
  // A limit that is missing or 0 becomes an empty string, so the placeholder shows instead of a
  // zero: 500 stays 500, while 0 and undefined give ''.
  const limit = (name: string, label: string, value?: number) =>
    text(name, label, 'Podaj wartość limitu', { value: value || '' });
  // The country field is spread in from an array of one or none. Without a country list the form
  // has no such field, and so no control of that name and no value to send.
  return [
    {
      title: 'Podstawowe informacje',
      fields: [
        text('first_name', 'Imię', 'Podaj swoje imię'),
        text('last_name', 'Nazwisko', 'Podaj swoje nazwisko'),
        selectField('gender', 'Płeć', 'Wybierz płeć', genders),
        text('birth_date', 'Data urodzenia', 'DD.MM.RRRR'),
        text('address_1', 'Adres', 'Podaj swój adres'),
        text('address_2', 'Adres 2', 'Podaj swój adres'),
        text('postal_code', 'Kod pocztowy', 'Podaj kod pocztowy'),
        text('city', 'Miasto', 'Podaj swoje miasto'),
        ...(countries ? [selectField('country', 'Kraj', 'Wybierz kraj', countries, 'PL')] : []),
      ],
    },
    {
      title: 'Dodatkowe informacje',
      fields: [
        selectField(
          'nationality',
          'Narodowość',
          'Wybierz swoją narodowość',
          [
            { id: RegistrationNationality.polish, name: 'Polska' },
            { id: RegistrationNationality.other, name: 'Inna' },
          ],
          RegistrationNationality.polish,
        ),
        text('national_id_number', 'PESEL', 'Podaj swój PESEL', { isOptional: true }),
        text('telephone', 'Telefon', 'Podaj swój telefon'),
        text('email', 'E-mail', 'Podaj adres  e-mail'),
        selectField('proof_of_identity_type', 'Typ dokumentu', 'Wybierz typ dokumentu', [
          { id: RegistrationDocuments.passport, name: 'Paszport' },
          { id: RegistrationDocuments.nationalId, name: 'Dowód Osobisty' },
        ]),
        { kind: 'file', name: 'proof_of_identity_front', label: 'Przednia strona dokumentu', accepted: PICTURES },
        { kind: 'file', name: 'proof_of_identity_back', label: 'Tylna strona dokumentu', accepted: PICTURES },
        text('iban', 'Numer konta', 'Podaj numer swojego konta bankowego'),
        text('promocode', 'Kod Promocyjny', 'Podaj swój kod promocyjny', { value: promocode }),
      ],
    },
    {
      title: 'Dane logowania',
      fields: [
        text('login', 'Login', 'Podaj login'),
        text('password', 'Hasło', 'Podaj hasło'),
        text('password_repeat', 'Potwierdź hasło', 'Podaj hasło'),
      ],
    },
    {
      title: 'Odpowiedzialna gra - limity',
      fields: [
        limit('wager_D', 'Dzienny Obrót', limits?.wagerD),
        limit('wager_M', 'Miesięczny Obrót', limits?.wagerM),
        limit('game_session_time_D', 'Dzienny czas sesji gry', limits?.gameSessionTimeD),
        limit('game_session_time_M', 'Miesięczny czas sesji gry', limits?.gameSessionTimeM),
      ],
    },
  ];
}

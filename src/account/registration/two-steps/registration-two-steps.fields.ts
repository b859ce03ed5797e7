import type { RegistrationOptions } from '../../../records/registration.model';
import { environment } from '../../../environments/environment';
import type { FormField } from '../../../ui/forms/form-fields.component';
import { genders, selectField, textField } from '../registration.fields';

export const accountFields: FormField[] = [
  textField('login', 'Nazwa użytkownika'),
  textField('password', 'Hasło'),
  textField('password_repeat', 'Powtórz hasło'),
  textField('email', 'E-mail'),
  textField('email_repeat', 'Powtórz adres email'),
  textField('promocode', 'Kod Promocyjny'),
];

export const nameFields: FormField[] = [textField('first_name', 'Imię'), textField('last_name', 'Nazwisko')];

/** The fields for personal data. Returns undefined if the server hasn't sent all lists that the form needs. */
export function personFields({
  countries,
  languages,
  currencies,
}: Partial<RegistrationOptions>): FormField[] | undefined {
  if (!Array.isArray(countries) || !Array.isArray(languages) || !Array.isArray(currencies)) return undefined;
  return [
    { kind: 'radio', name: 'gender', label: 'Płeć', options: genders },
    textField('address_1', 'Adres 1'),
    textField('address_2', 'Adres 2'),
    textField('postal_code', 'Kod pocztowy'),
    textField('city', 'Miasto'),
    selectField('country', 'Kraj', 'Kraj', countries),
    selectField('language', 'Język', 'Język', languages),
    selectField(
      'currency',
      'Waluta',
      'Waluta',
      currencies.map((code) => ({ id: code, name: code })),
    ),
    textField('telephone', 'Telefon', {
      placeholder: '555-555-555',
      isOptional: !environment.registrationSmsVerification,
    }),
  ];
}

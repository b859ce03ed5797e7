import type { CamelCased, RegistrationOptionsAnswer } from '../../../records/registration.model';
import { RegistrationGender } from '../../../records/registration.model';
import { environment } from '../../../environments/environment';
import type { FormField } from '../../../ui/forms/form-fields.component';

export const accountFields: FormField[] = [
  { name: 'login', label: 'Nazwa użytkownika', autocomplete: 'username' },
  { name: 'password', label: 'Hasło', type: 'password', autocomplete: 'new-password' },
  { name: 'password_repeat', label: 'Powtórz hasło', type: 'password', autocomplete: 'new-password' },
  { name: 'email', label: 'E-mail', type: 'email', autocomplete: 'email' },
  { name: 'email_repeat', label: 'Powtórz adres email', type: 'email', autocomplete: 'email' },
  { name: 'promocode', label: 'Kod Promocyjny', isOptional: true },
];

type Lists = Required<Pick<CamelCased<RegistrationOptionsAnswer>, 'countries' | 'languages' | 'currencies'>>;

export const nameFields: FormField[] = [
  { name: 'first_name', label: 'Imię', autocomplete: 'given-name', autocapitalize: 'words' },
  { name: 'last_name', label: 'Nazwisko', autocomplete: 'family-name', autocapitalize: 'words' },
];

export const personFields = ({ countries, languages, currencies }: Lists): FormField[] => {
  const select = (name: string, title: string, options: Lists['countries']): FormField => ({
    kind: 'select',
    name,
    label: title,
    title,
    placeholder: title,
    options,
  });
  return [
    {
      kind: 'radio',
      name: 'gender',
      label: 'Płeć',
      options: [
        { id: RegistrationGender.male, name: 'Mężczyzna' },
        { id: RegistrationGender.female, name: 'Kobieta' },
      ],
    },
    { name: 'address_1', label: 'Adres 1', autocomplete: 'address-line1', autocapitalize: 'words' },
    { name: 'address_2', label: 'Adres 2', autocomplete: 'address-line2', autocapitalize: 'words', isOptional: true },
    { name: 'postal_code', label: 'Kod pocztowy', autocomplete: 'postal-code' },
    { name: 'city', label: 'Miasto', autocomplete: 'address-level2', autocapitalize: 'words' },
    select('country', 'Kraj', countries),
    select('language', 'Język', languages),
    select(
      'currency',
      'Waluta',
      currencies.map((code) => ({ id: code, name: code })),
    ),
    {
      name: 'telephone',
      label: 'Telefon',
      type: 'tel',
      placeholder: '555-555-555',
      autocomplete: 'tel',
      isOptional: !environment.registrationSmsVerification,
    },
  ];
};

/** The lists that the personal form can't do without. */
export function listsOf({ countries, languages, currencies }: Partial<Lists>): Lists | undefined {
  const areThere = [countries, languages, currencies].every(Array.isArray);
  return areThere ? ({ countries, languages, currencies } as Lists) : undefined;
}

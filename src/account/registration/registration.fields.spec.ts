import { withHyphen } from './five-steps/inputs/registration-five-steps-inputs-address.component';
import { formOf } from '../../ui/forms/form-fields.component';
import { textField, typedValues } from './registration.fields';

const fields = [textField('telephone', ''), textField('iban', ''), textField('postal_code', '', { tidy: withHyphen })];

it.each([
  { field: 'telephone', texts: ['+48 ', '+48 +48500600701'], gives: '+48500600701' },
  { field: 'telephone', texts: ['+48 ', '+48 0049 170 1234567'], gives: '0049 170 1234567' },
  { field: 'telephone', texts: ['+1 800 500 1234'], gives: '+1 800 500 1234' },
  { field: 'telephone', texts: ['+48 ', '+48 (42) 123-45-67'], gives: '+48 42 123-45-67' },
  { field: 'telephone', texts: ['+48 ', '+48 \u202a+48\u00a0500.600.701\u202c'], gives: '+48 500 600 701 ' },
  { field: 'iban', texts: ['PL', 'PLPL61 1090'], gives: 'PL61 1090' },
  { field: 'iban', texts: ['PL', 'PLDE89 3704'], gives: 'DE89 3704' },
  { field: 'iban', texts: ['PL61 1090'], gives: 'PL61 1090' },
  { field: 'postal_code', texts: ['9', '90'], gives: '90-' },
  { field: 'postal_code', texts: ['90-', '90'], gives: '90' },
  { field: 'postal_code', texts: ['90', '900'], gives: '90-0' },
  { field: 'postal_code', texts: [' 90001'], gives: '90-001' },
  { field: 'postal_code', texts: ['90-001'], gives: '90-001' },
])('typing $texts one after the other into $field leaves "$gives"', ({ field, texts, gives }) => {
  const control = formOf(fields).controls[field]!;
  for (const text of texts) control.setValue(text);
  expect(control.value).toBe(gives);
});

it('sends what was typed without stray blanks and commas, and passwords untouched', () => {
  const typed = {
    login: 'gracz ',
    wager_D: '1 500,50',
    password: ' a 1 ',
    password_repeat: ' a',
  };
  const sent = { login: 'gracz', wager_D: '1500.50', password: ' a 1 ', password_repeat: ' a' };
  expect(typedValues(typed)).toEqual(sent);
});

it.each([
  ['GB29 NWBK 6016', 'GB29NWBK6016'],
  ['pl61 1090', 'PL611090'],
  ['61-1090', 'PL611090'],
  // If the player leaves the account number empty, the registration with five tabs sends only the country code.
  ['PL', 'PL'],
  ['', ''],
])('sends the account number "%s" as "%s"', (iban, sent) => {
  expect(typedValues({ iban })).toEqual({ iban: sent });
});

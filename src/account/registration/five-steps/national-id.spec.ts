import { getBirthDateFromNationalId, ibanWithPrefix, isNationalIdValid } from './national-id';

it.each([
  ['85120312343', '1985-12-03'],
  ['05230112343', '2005-03-01'],
  ['99920112343', '1899-12-01'],
  ['20451512343', '2120-05-15'],
  ['80133212343', '1980-13-32'],
])('the PESEL %s holds the date of birth %s', (number, date) => expect(getBirthDateFromNationalId(number)).toBe(date));

it.each(['', '8512031234', '851203123431', '8512031234a', '85120312 43'])('"%s" is no PESEL', (text) =>
  expect(isNationalIdValid(text)).toBe(false),
);

it.each([
  ['61109010140000071219812874', 'PL61109010140000071219812874'],
  ['PL61 1090', 'PL61 1090'],
  ['DE12', 'DE12'],
  ['', 'PL'],
])('sends the account number "%s" as "%s"', (iban, sent) => expect(ibanWithPrefix(iban, 'PL')).toBe(sent));

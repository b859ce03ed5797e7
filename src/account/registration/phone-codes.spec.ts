import { PhoneCodes, withCallingCode } from './phone-codes';

it.each([
  { text: '', before: '', country: 'PL', gives: '+48' },
  { text: '555-555-555', before: '', country: 'PL', gives: '+48 555-555-555' },
  { text: '+48 555-555-555', before: 'PL', country: 'DE', gives: '+49 555-555-555' },
  { text: '+48 555-555-555', before: 'PL', country: 'JE', gives: '+44-1534 555-555-555' },
  { text: '+49 555-555-555', before: 'DE', country: 'AQ', gives: '555-555-555' },
  { text: '555-555-555', before: 'AQ', country: 'BB', gives: '+1-246 555-555-555' },
  { text: '+48 555-555-555', before: '', country: 'PL', gives: '+48 555-555-555' },
  { text: '+44 555-555-555', before: 'PL', country: 'DE', gives: '+44 555-555-555' },
])('"$text" becomes "$gives" when country "$before" changes to "$country"', ({ text, before, country, gives }) =>
  expect(withCallingCode(text, before, country)).toBe(gives),
);

it('every country has its calling code', () => {
  expect(Object.keys(PhoneCodes)).toHaveLength(250);
  expect(PhoneCodes).toMatchObject({ LV: '371', PN: '870', VA: '379', SX: '599', XK: '', HM: ' ' });
});

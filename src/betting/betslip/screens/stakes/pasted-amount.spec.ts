import { pastedAmount } from './pasted-amount';

it.each([
  [' 25\n', '25'],
  ['12,50 zł', '12.50'],
  ['1\u00a0234.5 PLN', '1234.5'],
  ['1,234', undefined],
  ['1.234,50', undefined],
  ['10 20', undefined],
  ['10\n200', undefined],
  ['5\t100', undefined],
  ['-5', undefined],
  ['20 EUR', undefined],
  ['5k', undefined],
])('reads the pasted %j as %j', (text, amount) => {
  expect(pastedAmount(text, 'PLN')).toBe(amount);
});

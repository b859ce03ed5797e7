import { Fraction } from './fraction';
import {
  type Taxes,
  amountText,
  floorStake,
  isNumeric,
  percentage,
  readAmount,
  roundStake,
  shareOf,
  stakeAfterTax,
  stakeBeforeTax,
  sumOfStakes,
  winAfterTax,
  winBeforeTax,
  withPoint,
} from './money';

const taxes: Taxes = { stake: 0.12, payout: 0.1, payoutThreshold: 2280 };
const untaxed: Taxes = { stake: 0, payout: 0, payoutThreshold: 0 };

describe('money', () => {
  it.each<[string, number, number]>([
    ['half a cent is rounded up, although double precision stores less', roundStake(1.005), 1.01],
    ['half a cent is rounded up at 2.675', roundStake(2.675), 2.68],
    ['an amount just within the tolerance is rounded up', roundStake(1.23499), 1.24],
    ['an amount just outside the tolerance is rounded down', roundStake(1.234989), 1.23],
    ['zero stays zero', roundStake(0), 0],
    ['rounding down uses no tolerance', floorStake(0.29), 0.28],
    ['floor of 1.15', floorStake(1.15), 1.14],
    ['floor of a third', floorStake(10 / 3), 3.33],
    ['a typed total over one bet stays whole', shareOf(1.15, 1), 1.15],
    ['typed totals of 0.29 and 2.05 over one bet stay whole', shareOf(0.29, 1) + shareOf(2.05, 1), 2.34],
    ['a total over three', shareOf(10, 3), 3.33],
    ['a total over no bets', shareOf(10, 0), 0],
    ['sum of stakes without a binary error', sumOfStakes([0.1, 0.2]), 0.3],
    ['stake after tax', stakeAfterTax(10, taxes), 8.8],
    ['stake after tax, rounded', stakeAfterTax(1.01, taxes), 0.89],
    ['stake after tax, rounded down', stakeAfterTax(1.01, taxes, floorStake), 0.88],
    ['stake before tax, rounded down', stakeBeforeTax(10, taxes), 11.36],
    ['stake before tax, from the one after tax', stakeBeforeTax(8.8, taxes), 10],
    ['win at the threshold', winAfterTax(2280, taxes), 2280],
    [
      'win at the threshold, as double precision adds it up',
      winAfterTax(2280.0000000000005, taxes),
      2280.0000000000005,
    ],
    ['win a cent above the threshold', winAfterTax(2280.01, taxes), 2052.01],
    ['win far above the threshold', winAfterTax(3000, taxes), 2700],
    ['wanted win above the threshold', winBeforeTax(2700, taxes), 3000],
    ['wanted win below the threshold', winBeforeTax(2052.01, taxes), 2052.01],
    ['win without payout tax', winAfterTax(5.555, untaxed), 5.56],
    ['wanted win without payout tax', winBeforeTax(5.555, untaxed), 5.55],
    ['tax rate for the screen', percentage(0.07), 7],
    ['typed text with its currency', readAmount('12.50 PLN'), 12.5],
    ['typed text that is no amount', readAmount('-') + readAmount('') + readAmount('.'), 0],
  ])('%s', (_, amount, expected) => expect(amount).toBe(expected));

  it.each([
    ['1 234,50', 1234.5],
    ['12,5', 12.5],
    ['1.000', NaN],
    ['1,000', NaN],
    // A time limit of 100 minutes. The server sends time limits in hours.
    ['1.6666666666666667', 100 / 60],
  ])('reads the typed text "%s" as %d', (typed, amount) => expect(Number(withPoint(typed))).toBe(amount));

  it('writes amounts with two decimals', () => expect(amountText(1.005)).toBe('1.01'));

  it.each<[unknown, boolean]>([
    [12, true],
    [' 12.5 ', true],
    ['12abc', false],
    ['', false],
    [null, false],
    [true, false],
    [Infinity, false],
  ])('%j is numeric: %s', (value, expected) => expect(isNumeric(value)).toBe(expected));

  it('calculates with fractional odds', () => {
    expect(new Fraction('5/2').add('1').toString()).toBe('7/2');
    expect(new Fraction('5/2').add('1').toDecimal()).toBe(3.5);
    expect(new Fraction('7/2').multiple('2').toString()).toBe('14/2');
    expect(new Fraction('14/4').reduce().toString()).toBe('7/2');
    const equal = [new Fraction('1/2'), new Fraction('2/4')];
    expect([Fraction.max(equal), Fraction.min(equal)]).toEqual([equal[1], equal[1]]);
  });
});

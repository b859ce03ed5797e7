/*
 * Checks that `quote` builds in a margin on markets of different shapes, and that `rateOf` reduces
 * fractions to lowest terms.
 */
import { expect, it } from 'vitest';
import { quote, rateOf } from './odds.ts';

// The chances of each market add up to 1; in the last, 1 to 16 sum to 136.
it.each([
  { name: 'even', chances: [0.5, 0.5] },
  { name: 'three-way', chances: [0.45, 0.28, 0.27] },
  { name: 'one-sided', chances: [0.93, 0.07] },
  { name: 'many', chances: Array.from({ length: 16 }, (_, index) => (index + 1) / 136) },
])('earns its margin on a market that is $name', ({ chances }) => {
  const odds = quote(chances);
  const book = odds.reduce((sum, one) => sum + 1 / one, 0);
  // These bounds leave room for odds rounded to steps.
  expect(book).toBeGreaterThan(1.04);
  expect(book).toBeLessThan(1.08);
  odds.forEach((one, index) => expect(one * chances[index]!).toBeLessThan(1));
});

it.each([
  [1.85, '17/20'],
  [2, '1/1'],
  [1.01, '1/100'],
  [13.5, '25/2'],
])('writes odds of %d as the fraction %s', (decimal, fractional) => {
  expect(rateOf(decimal)).toEqual({ decimal, fractional });
});

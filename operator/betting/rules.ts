import { toGrosz, type Grosz } from '../wallet/money.ts';

/** Betting rules, which clients read from the server settings. */
export const rules = {
  currency: 'PLN',
  minimumStake: 2,
  tax: { stake: 0.12, country: 'pl', payout: { value: 0.1, threshold: 2280 } },
} as const;

/** Odds times 100: 2.50 is 250. Whole numbers avoid rounding errors. */
type Hundredths = number;

/** Total odds of a combination, rounded to two decimals before money is multiplied by them. */
export const totalOdds = (decimals: readonly number[]): Hundredths =>
  toGrosz(decimals.reduce((product, decimal) => product * decimal, 1));

/** The stake minus the stake tax. Winnings are calculated from this amount. */
export const taxedStake = (stake: Grosz): Grosz => Math.round(stake * (1 - rules.tax.stake) + 0.001);

export interface Winnings {
  gross: Grosz;
  net: Grosz;
  tax: Grosz;
}

/**
 * Rounds a coupon's winnings to whole grosz and deducts the payout tax. `exact` must be unrounded, because the tax is
 * calculated from the exact sum over all combinations.
 */
export function afterPayoutTax(exact: number): Winnings {
  const gross = Math.round(exact + 0.001);
  const { value, threshold } = rules.tax.payout;
  const net = exact / 100 > threshold + 1e-9 ? Math.round(exact * (1 - value) + 0.001) : gross;
  return { gross, net, tax: gross - net };
}

/** Unrounded winnings of a single or of one combination, in grosz. */
export const entryWinnings = (stake: Grosz, odds: Hundredths, multiplier = 1): number =>
  (taxedStake(stake) * odds * multiplier) / 100;

/** Odds as the ratio of profit to stake: 3.50 is "5/2". */
export function fractionalOdds(odds: Hundredths): string {
  const divisor = (a: number, b: number): number => (b === 0 ? a : divisor(b, a % b));
  const profit = odds - 100;
  const common = divisor(Math.abs(profit), 100);
  return `${profit / common}/${100 / common}`;
}

export function combinationsCount(n: number, k: number): number {
  let count = 1;
  for (let taken = 1; taken <= k; taken++) count = (count * (n - taken + 1)) / taken;
  return Math.round(count);
}

export function combinations<T>(items: readonly T[], k: number): T[][] {
  if (k === 0) return [[]];
  // A combination can't begin with one of the last k - 1 items, because too few items follow. Without this limit, large
  // systems would take far too long.
  const starts = items.slice(0, Math.max(0, items.length - k + 1));
  return starts.flatMap((item, index) => combinations(items.slice(index + 1), k - 1).map((rest) => [item, ...rest]));
}

import { toGrosz, type Grosz } from '../wallet/money.ts';

/** The rules of betting: clients read them from the server settings, and every coupon follows them. */
export const rules = {
  currency: 'PLN',
  minimumStake: 2,
  tax: { stake: 0.12, country: 'pl', payout: { value: 0.1, threshold: 2280 } },
} as const;

/** Odds in hundredths: sums and products of them with grosz stay whole numbers. */
type Hundredths = number;

/** Total odds of a combination, rounded to two decimals before money is multiplied by them. */
export const totalOdds = (decimals: readonly number[]): Hundredths =>
  toGrosz(decimals.reduce((product, decimal) => product * decimal, 1));

/** The part of a stake that plays after the stake tax. */
export const taxedStake = (stake: Grosz): Grosz => Math.round(stake * (1 - rules.tax.stake) + 0.001);

export interface Winnings {
  gross: Grosz;
  net: Grosz;
  tax: Grosz;
}

/**
 * Rounds the winnings of a coupon to whole grosz and deducts the payout tax. The amount comes in unrounded, because the
 * tax is worked out from the exact sum over all combinations.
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

/** Odds as a fraction, which leaves the stake out: 3.50 is "5/2". */
export function fractionalOdds(odds: Hundredths): string {
  const divisor = (a: number, b: number): number => (b === 0 ? a : divisor(b, a % b));
  const profit = odds - 100;
  const common = divisor(Math.abs(profit), 100);
  return `${profit / common}/${100 / common}`;
}

/** How many of n things can be chosen k at a time. */
export function combinationsCount(n: number, k: number): number {
  let count = 1;
  for (let taken = 1; taken <= k; taken++) count = (count * (n - taken + 1)) / taken;
  return Math.round(count);
}

/** Every choice of k items, in the order of the list. */
export function combinations<T>(items: readonly T[], k: number): T[][] {
  if (k === 0) return [[]];
  // A choice can't begin where too few items follow. Without this limit, large systems would take forever.
  const starts = items.slice(0, Math.max(0, items.length - k + 1));
  return starts.flatMap((item, index) => combinations(items.slice(index + 1), k - 1).map((rest) => [item, ...rest]));
}

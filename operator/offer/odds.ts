import type { Rate } from '../../src/records/market.model.ts';

export const LOWEST = 1.01;
const HIGHEST = 50;

/** The chances behind a market's odds add up to this: what is above 1, the operator earns. */
const MARGIN = 1.06;

/** Steps in which odds are offered: nobody quotes 23.47. */
const STEPS: [below: number, perUnit: number][] = [
  [3, 100],
  [6, 20],
  [12, 10],
  [25, 2],
  [Infinity, 1],
];

function toStep(odds: number): number {
  const perUnit = STEPS.find(([below]) => odds < below)![1];
  return Math.min(HIGHEST, Math.max(LOWEST, Math.round(odds * perUnit) / perUnit));
}

/**
 * Turns chances into odds, with the operator's margin in them. All chances are raised to one power: so outsiders carry
 * more of the margin, and a favourite's odds stay above 1.
 */
export function quote(chances: readonly number[]): number[] {
  const fair = chances.reduce((sum, one) => sum + one, 0);
  const wanted = fair * MARGIN;
  let low = 0.3;
  let high = 1;
  for (let round = 0; round < 18; round++) {
    const power = (low + high) / 2;
    const sum = chances.reduce((total, one) => total + (one > 0 ? one ** power : 0), 0);
    if (sum > wanted) low = power;
    else high = power;
  }
  const power = (low + high) / 2;
  return chances.map((one) => (one > 0 ? toStep(1 / one ** power) : HIGHEST));
}

export function rateOf(decimal: number): Rate {
  const profit = Math.round((decimal - 1) * 100);
  const divisor = greatestDivisor(profit, 100);
  return { decimal, fractional: `${profit / divisor}/${100 / divisor}` };
}

const greatestDivisor = (one: number, other: number): number =>
  other === 0 ? one : greatestDivisor(other, one % other);

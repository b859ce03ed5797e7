import type { Rate } from '../../src/records/market.model.ts';

export const LOWEST = 1.01;
const HIGHEST = 50;

/** Sum of the probabilities that a market's odds imply. The part above 1 is the operator's margin. */
const MARGIN = 1.06;

/** The higher the odds, the larger the steps between them: 23.5 is offered, but not 23.47. */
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
 * Converts probabilities into odds that include the operator's margin. Outsiders get more of the margin, so that a
 * favourite's odds stay above 1.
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

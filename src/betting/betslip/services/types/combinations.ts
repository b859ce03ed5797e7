import type { BetslipBet } from '../bets/betslip-bet';

export type Combination = readonly BetslipBet[];

/**
 * Returns all combinations of `size` bets that include every banker. Returns none if a banker is missing from `bets`.
 */
export function generateCombinations(
  bets: readonly BetslipBet[],
  size: number,
  bankers: readonly BetslipBet[] = [],
): Combination[] {
  const bankerIds = new Set(bankers.map(({ selection }) => selection.id));
  const found: Combination[] = [];
  const chosen: BetslipBet[] = [];
  const choose = (from: number): void => {
    if (chosen.length === size) {
      const held = chosen.filter(({ selection }) => bankerIds.has(selection.id)).length;
      if (held === bankerIds.size) found.push([...chosen]);
      return;
    }
    for (let index = from; index <= bets.length - (size - chosen.length); index++) {
      chosen.push(bets[index] as BetslipBet);
      choose(index + 1);
      chosen.pop();
    }
  };
  if (size > 0) choose(0);
  return found;
}

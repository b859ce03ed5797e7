import { roundStake, sumOfStakes } from '../../core/money/money';
import type { MyBet, PlacedBet } from '../../records/my-bet.model';
import { uniqueBetItems } from './coupon';

/** The combinations of one size in a system. */
export interface CombinationItem {
  /**
   * Place of this size among the sizes of the system, smallest first. The page that lists the combinations of this size
   * has the number in its address.
   */
  index: number;
  bets: readonly PlacedBet[];
  numberOfWinSelections: number;
  numberOfUniqueSelections: number;
  numberOfCombinations: number;
  /** Such as "2/3": two out of three selections. */
  description: string;
  stakePerCombination: number;
  stake: number;
  minRate: number;
  maxRate: number;
  /** What the combination with the smallest win pays. */
  minPayout: number;
  /** What is paid when all combinations win. */
  maxPayout: number;
  /** What the combinations that have won pay, before the tax on the whole coupon. */
  winnings: number;
}

export function combinationItems({ bets }: Pick<MyBet, 'bets'>): CombinationItem[] {
  const numberOfUniqueSelections = uniqueBetItems(bets).length;
  const sizes = [...new Set(bets.map(({ betItems }) => betItems.length))].sort((one, other) => one - other);
  return sizes.map((size, index) => {
    const own = bets.filter(({ betItems }) => betItems.length === size);
    const rates = own.map(({ totalRate }) => totalRate?.decimal ?? 0);
    const least = own.map(({ possibleWinnings }) => possibleWinnings?.min ?? 0).filter((amount) => amount > 0);
    const stakePerCombination = own[0]!.stake.gross;
    return {
      index,
      bets: own,
      numberOfWinSelections: size,
      numberOfUniqueSelections,
      numberOfCombinations: own.length,
      description: `${size}/${numberOfUniqueSelections}`,
      stakePerCombination,
      stake: roundStake(stakePerCombination * own.length),
      minRate: Math.min(...rates),
      maxRate: Math.max(...rates),
      minPayout: least.length > 0 ? Math.min(...least) : 0,
      maxPayout: sumOfStakes(own.map(({ possibleWinnings }) => possibleWinnings?.max ?? 0)),
      winnings: sumOfStakes(own.map(({ payout }) => payout?.gross ?? 0)),
    };
  });
}

import { roundStake, sumOfStakes } from '../../core/money/money';
import type { MyBet, PlacedBet } from '../../records/my-bet.model';
import { uniqueBetItems } from './coupon';

/** All combinations of the same size in a placed system. */
export interface CombinationItem {
  /**
   * If a coupon has pairs and triples of selections, the pairs have index 0 and the triples index 1. The index is also
   * part of the URL of the page that lists the pairs or triples.
   */
  index: number;
  bets: readonly PlacedBet[];
  numberOfWinSelections: number;
  numberOfUniqueSelections: number;
  numberOfCombinations: number;
  /** For example "2/3": two of three selections. */
  description: string;
  stakePerCombination: number;
  stake: number;
  minRate: number;
  maxRate: number;
  /** Lowest possible payout of a single combination. */
  minPayout: number;
  /** Payout if all combinations win. */
  maxPayout: number;
  /** Payout of the combinations that have won, before tax. */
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

import type { MyBet, SystemData, SystemDataRow } from '../../records/my-bet.model';
import { combinationItems } from './combination-item';
import { uniqueBetItems } from './coupon';

/**
 * Describes a placed system. Its field `types` lists the sizes of the combinations, such as "2/3, 3/3". With `asList`,
 * a size is repeated for each of its combinations: `['2/3', '2/3', '2/3', '3/3']`.
 */
export const prepareSystemData = ({ bets }: Pick<MyBet, 'bets'>, asList = false): SystemData => {
  const items = uniqueBetItems(bets);
  const labels = bets.map(({ betItems }) => `${betItems.length}/${items.length}`).sort();
  return {
    types: asList ? labels : [...new Set(labels)].join(', '),
    numberOfBets: bets.reduce((total, { betItems }) => total + betItems.length, 0),
    betItems: items.map(({ item, bet }) => ({ ...item, parentBet: bet })),
  };
};

/** Returns one row for each size of combination in a placed system. */
export const getSystemDataTypes = (coupon: Pick<MyBet, 'bets'>): SystemDataRow[] =>
  combinationItems(coupon).map(({ description, numberOfCombinations, stakePerCombination }) => ({
    label: description,
    numberOfBets: numberOfCombinations,
    stakePerBet: stakePerCombination,
  }));

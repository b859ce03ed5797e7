import type { MyBet, SystemData, SystemDataRow } from '../../records/my-bet.model';
import { combinationItems } from './combination-item';
import { uniqueBetItems } from './coupon';

/**
 * The system part of a placed coupon: its distinct selections, and its sizes as a text such as "2/3, 3/3". With
 * `asList` the sizes are a list with one entry per bet.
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

/** The chosen options of a placed system, one row per size. */
export const getSystemDataTypes = (coupon: Pick<MyBet, 'bets'>): SystemDataRow[] =>
  combinationItems(coupon).map(({ description, numberOfCombinations, stakePerCombination }) => ({
    label: description,
    numberOfBets: numberOfCombinations,
    stakePerBet: stakePerCombination,
  }));

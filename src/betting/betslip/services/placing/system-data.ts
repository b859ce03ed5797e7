import type { MyBet, SystemData, SystemDataRow } from '../../../../records/my-bet.model';
import { combinationItems } from '../../../coupon/combination-item';
import { uniqueBetItems } from '../../../coupon/coupon';
import type { BetslipSystem } from '../types/type-system.service';

/** System part of a betslip that is not placed yet. */
export const systemDataOf = (systems: readonly BetslipSystem[], numberOfActiveBets: number): SystemData => {
  const types = systems.map<SystemDataRow>(({ numberOfWinBets, combinations, stakePerBet }) => ({
    label: `${numberOfWinBets}/${numberOfActiveBets}`,
    numberOfBets: combinations.length,
    stakePerBet,
  }));
  return { types, numberOfBets: types.reduce((total, { numberOfBets }) => total + numberOfBets, 0) };
};

/** System part of a placed coupon: its distinct items, and its kinds such as "2/3, 3/3" or a list with one per bet. */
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

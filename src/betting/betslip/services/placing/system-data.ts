import type { MyBet, MyBetItem, SystemData, SystemDataRow } from '../../../../records/my-bet.model';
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
  const items = new Map<number, MyBetItem>();
  for (const parentBet of bets)
    for (const item of parentBet.betItems)
      if (!items.has(item.selection.id)) items.set(item.selection.id, { ...item, parentBet });
  const labels = bets.map(({ betItems }) => `${betItems.length}/${items.size}`).sort();
  return {
    types: asList ? labels : [...new Set(labels)].join(', '),
    numberOfBets: bets.reduce((total, { betItems }) => total + betItems.length, 0),
    betItems: [...items.values()],
  };
};

/** The chosen options of a placed system, one row per size. */
export const getSystemDataTypes = ({ bets }: Pick<MyBet, 'bets'>): SystemDataRow[] => {
  const selections = new Set(bets.flatMap(({ betItems }) => betItems.map(({ selection }) => selection.id)));
  const sizes = [...new Set(bets.map(({ betItems }) => betItems.length))].sort();
  return sizes.map((size) => {
    const own = bets.filter(({ betItems }) => betItems.length === size);
    return {
      label: `${size}/${selections.size}`,
      numberOfBets: own.length,
      stakePerBet: Number(own[0]?.stake.gross),
    };
  });
};

import { Type } from '../../../../records/betslip.enums';
import type { Rate } from '../../../../records/market.model';
import { roundStake } from '../../../../core/money/money';
import type { BetslipBet } from '../bets/betslip-bet';
import type { BetslipSystem } from '../types/type-system.service';

interface PlaceBetItem {
  /** Optional, because `ComboWidgetService` doesn't send this field. */
  is_banker?: boolean;
  id: number;
  rate: Rate;
  stake: number;
}

interface PlaceBetEntry {
  bet_items: PlaceBetItem[];
  total_stake: number;
  type: 'single' | 'combi';
}

export interface PlaceBetRequest {
  /** "bonus" means that the stake is bonus money and the winnings are multiplied. */
  bet_mode: 'real' | 'bonus';
  bets: PlaceBetEntry[];
  currency: string | null;
  rate_type: 'decimal' | 'fraction' | null;
  type: 'single' | 'combi' | 'system';
  tax?: number | null;
}

interface StakedBets {
  bets: readonly BetslipBet[];
  combiStake: number;
  systems: readonly BetslipSystem[];
}

/**
 * Returns the entries of a request: one for each single bet, one for a whole combination bet, or one for each
 * combination of a system.
 */
export const prepareEntries = (type: Type, { bets, combiStake, systems }: StakedBets): PlaceBetEntry[] => {
  if (type === Type.Single) return bets.map((bet) => prepareEntry([bet], bet.stake));
  if (type === Type.Combi) return [prepareEntry(bets, combiStake)];
  return systems.flatMap(({ combinations, stakePerBet }) =>
    combinations.map((combination) => prepareEntry(combination, stakePerBet)),
  );
};

/** Returns the odds without the app's own marks for risen and fallen odds, which the sportsbook doesn't know. */
export const withoutMarks = ({ decimal, fractional }: Rate): Rate => ({ decimal, fractional });

const prepareEntry = (bets: readonly BetslipBet[], stake: number): PlaceBetEntry => ({
  bet_items: bets.map(({ isBanker, selection }) => ({
    is_banker: isBanker,
    id: selection.id,
    rate: selection.rate,
    stake: bets.length === 1 ? roundStake(stake) : 0,
  })),
  total_stake: roundStake(stake),
  type: bets.length === 1 ? 'single' : 'combi',
});

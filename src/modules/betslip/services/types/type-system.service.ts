import { Service, computed, signal } from '@angular/core';
import { notBuilt } from '../../../core/not-built';
import type { BetslipBet } from '../bets/betslip-bet';

/** One k-of-n option. A new record after every change. */
export interface BetslipSystem {
  /** k */
  readonly numberOfWinBets: number;
  readonly selected: boolean;
  /** Stake on each combination. */
  readonly stakePerBet: number;
  readonly totalStake: number;
  readonly combinations: readonly (readonly BetslipBet[])[];
  /** Most that a combination may stake; 0 or below: no limit. */
  readonly limit: number;
  /** The sportsbook refuses one of its combinations. */
  readonly conflict: boolean;
  /** Smallest win of a combination before the stake tax. */
  readonly minPossWin: number;
}

/** Money of the System type: one option per k. `index` counts the options from 0. */
@Service()
export class TypeSystemService {
  readonly systems = computed<readonly BetslipSystem[]>(() => notBuilt());
  readonly totalStake = computed<number>(() => notBuilt());
  readonly totalStakeWithTax = computed<number>(() => notBuilt());
  /** Common stake per combination that the player typed; 0 ("-"): none. */
  readonly stakePerBet = signal(0).asReadonly();
  readonly possMaxWinnings = computed<number>(() => notBuilt());
  readonly possMinWinnings = computed<number>(() => notBuilt());

  /** A row's check box. */
  selectSystem(index: number, selected: boolean): void {
    notBuilt(index, selected);
  }
  selectAll(selected: boolean): void {
    notBuilt(selected);
  }
  /** A row's stake per combination; above 0 it ticks the row. */
  enterSystemStake(typed: string | number, index: number): void {
    notBuilt(typed, index);
  }
  /** A row's total, split over its combinations; above 0 it ticks the row. */
  enterSystemTotal(typed: string | number, index: number): void {
    notBuilt(typed, index);
  }
  /** The summary's stake per combination of all ticked rows. */
  enterStakePerBet(typed: string | number): void {
    notBuilt(typed);
  }
  /** The summary's total, split over the combinations of all ticked rows. */
  enterTotalStake(typed: string | number): void {
    notBuilt(typed);
  }
  onBetMax(): void {
    notBuilt();
  }
  isPossibleWinBelowStake(system: BetslipSystem): boolean {
    return notBuilt(system);
  }
  isUnderMinimumStake(system: BetslipSystem): boolean {
    return notBuilt(system);
  }
  isLimitExceed(system: BetslipSystem): boolean {
    return notBuilt(system);
  }
}

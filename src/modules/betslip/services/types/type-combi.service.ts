import { Service, computed } from '@angular/core';
import { notBuilt } from '../../../core/not-built';

/** Money of the combination. Every sum follows bets, odds, taxes and the bonus by itself. */
@Service()
export class TypeCombiService {
  /** The bonus money while a win multiplier is active. */
  readonly totalStake = computed<number>(() => notBuilt());
  readonly totalStakeWithTax = computed<number>(() => notBuilt());
  readonly totalOdds = computed<{ decimal: number; fractional: string }>(() => notBuilt());
  /** After both taxes, with the win multiplier. */
  readonly possWinning = computed<number>(() => notBuilt());
  /** Most that the combination may stake; 0 or below: no limit. */
  readonly limit = computed<number>(() => notBuilt());

  enterTotalStake(typed: string | number): void {
    notBuilt(typed);
  }
  /** Works the stake out from wanted winnings; it goes on following the odds. */
  enterPossWinning(typed: string | number): void {
    notBuilt(typed);
  }
  /** The limit becomes the stake. */
  onBetMax(): void {
    notBuilt();
  }
  isPossibleWinBelowStake(): boolean {
    return notBuilt();
  }
  isUnderMinimumStake(): boolean {
    return notBuilt();
  }
  isLimitExceed(): boolean {
    return notBuilt();
  }
}

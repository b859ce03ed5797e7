import { Service, computed, signal } from '@angular/core';
import { notBuilt } from '../../../core/not-built';

/**
 * Money of the Single type. Every sum follows bets, odds and taxes by itself. The `enter…` operations are the player's
 * own entries: they take the typed text or number and remember it as the last change.
 */
@Service()
export class TypeSingleService {
  /** Sum of the valid bets' stakes. */
  readonly totalStake = computed<number>(() => notBuilt());
  readonly totalStakeWithTax = computed<number>(() => notBuilt());
  /** The common stake that the player typed; 0 ("-") once stakes were set any other way. New bets take it. */
  readonly stakePerBet = signal(0).asReadonly();
  readonly possMaxWinnings = computed<number>(() => notBuilt());
  readonly possMinWinnings = computed<number>(() => notBuilt());

  /** Splits a total over all bets. */
  enterTotalStake(typed: string | number): void {
    notBuilt(typed);
  }
  enterStakePerBet(typed: string | number): void {
    notBuilt(typed);
  }
  /** Works the stakes out from wanted winnings. */
  enterPossWinning(typed: string | number): void {
    notBuilt(typed);
  }
  enterBetStake(typed: string | number, selectionId: number): void {
    notBuilt(typed, selectionId);
  }
  /** Every bet with a limit takes it as its stake. */
  onBetMax(): void {
    notBuilt();
  }
}

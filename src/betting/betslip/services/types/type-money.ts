import type { Signal } from '@angular/core';

/** The stakes and possible winnings that every bet type provides. */
export interface TypeMoney {
  /**
   * Whether the bets and stakes of this type are complete and allowed. Other conditions, such as enough money, are
   * checked elsewhere.
   */
  readonly canBePlaced: Signal<boolean>;
  readonly totalStake: Signal<number>;
  /** Total stake minus the stake tax, despite the name. */
  readonly totalStakeWithTax: Signal<number>;
  readonly possMaxWinnings: Signal<number>;
  readonly possMinWinnings: Signal<number>;
  /** Possible winnings before tax. The banner about the payout tax depends on this amount. */
  readonly possWinningWithoutTax: Signal<number>;
  /** When the player changes the bet type, the new type gets the total stake of the previous one. */
  copyTotalStake(total: number): void;
}

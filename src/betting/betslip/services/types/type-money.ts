import type { Signal } from '@angular/core';

/**
 * What every bet type provides about its stakes and winnings: for placing, the payout-tax banner, the keypad and the
 * cashier.
 */
export interface TypeMoney {
  /**
   * The bets and stakes of this bet type are complete and allowed; whether anything may be placed at all is decided
   * elsewhere.
   */
  readonly canBePlaced: Signal<boolean>;
  readonly totalStake: Signal<number>;
  /** What is left of the total stake after the stake tax. */
  readonly totalStakeWithTax: Signal<number>;
  readonly possMaxWinnings: Signal<number>;
  readonly possMinWinnings: Signal<number>;
  /** Possible winnings before any tax. They decide whether the payout-tax banner is shown. */
  readonly possWinningWithoutTax: Signal<number>;
  /** Takes the total stake over when the player comes from another bet type. */
  copyTotalStake(total: number): void;
}

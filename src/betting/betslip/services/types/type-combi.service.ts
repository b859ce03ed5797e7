import { Service, computed, effect, inject, signal, untracked } from '@angular/core';
import { debounceTime, filter } from 'rxjs';
import { LocalStorageNamespace, LocalStorageService } from '../../../../core/device/local-storage.service';
import { Type, rateFormat } from '../../../../records/betslip.enums';
import { finite, floorStake, readAmount, roundStake } from '../../../../core/money/money';
import { BetsService } from '../bets/bets.service';
import { PlayerEntriesService } from '../bets/player-entries.service';
import { BetslipSettingsService } from '../money/betslip-settings.service';
import { calculateTotalOdds, productOfOdds } from '../money/odds';
import { TaxService } from '../money/tax.service';
import { UserService } from '../user.service';
import type { TypeMoney } from './type-money';
import { TypeStateService } from './type-state.service';

const { BETSLIP } = LocalStorageNamespace;
const KEY = 'type-combi';
const NO_LIMIT = -1;

@Service()
export class TypeCombiService implements TypeMoney {
  private readonly bets = inject(BetsService);
  private readonly taxService = inject(TaxService);
  private readonly settingsService = inject(BetslipSettingsService);
  private readonly userService = inject(UserService);
  private readonly store = inject(LocalStorageService);
  private readonly entries = inject(PlayerEntriesService);
  private readonly typeStates = inject(TypeStateService);
  /**
   * The player's stake in real money. Bonus money must not be stored here, because it would become a real stake when
   * the bonus ends.
   */
  private readonly ownStake = signal(0);

  /** The bonus money if a win multiplier is active. Otherwise, the player's own stake. */
  readonly totalStake = computed(() =>
    this.userService.isActivMultiplier() ? (this.userService.bonusMoney() ?? 0) : this.ownStake(),
  );
  readonly totalStakeWithTax = computed(() => finite(this.taxService.adjustTax(this.totalStake())));
  readonly totalOdds = computed(() => calculateTotalOdds(this.bets.bets()));
  /** Possible winnings after both taxes, including the win multiplier. */
  readonly possWinning = computed(() => {
    const win = this.totalOdds().decimal * this.userService.multiplier() * this.totalStakeWithTax();
    return finite(this.taxService.adjustExtraTax(win));
  });
  readonly possMaxWinnings = this.possWinning;
  /** Always 0, because a combination can't win partially. */
  readonly possMinWinnings = signal(0).asReadonly();
  readonly possWinningWithoutTax = computed(() => finite(this.totalOdds().decimal * this.totalStake()));
  /** Highest allowed stake, set by the validation. 0 or less means no limit. */
  readonly limit = signal(NO_LIMIT);
  readonly canBePlaced = computed(
    () =>
      this.totalStake() > 0 &&
      !this.isPossibleWinBelowStake() &&
      !this.isUnderMinimumStake() &&
      !this.isLimitExceed() &&
      this.bets.areAllBetsCombinable(),
  );

  constructor() {
    effect(() => {
      if (this.userService.isActivMultiplier())
        untracked(() => {
          this.setNewTotalStake(0);
          // Also clears the amount that the player typed last. Otherwise, it would become a stake of real money after
          // the bonus was used.
          this.entries.registerUserInputInLocalStorage(KEY, 'totalStake', 0);
        });
    });
    this.bets.betsChanged
      .pipe(
        debounceTime(this.settingsService.delayTime.calculations),
        // Only the browser's visible tab adjusts the stake, because all tabs share it and hidden tabs may have old
        // odds.
        filter(() => !document.hidden),
      )
      .subscribe(() => this.followPossWinning());
  }

  enterTotalStake(typed: string | number): void {
    if (this.userService.isActivMultiplier()) return;
    this.setNewTotalStake(readAmount(typed));
    this.entries.registerUserInputInLocalStorage(KEY, 'totalStake', typed);
  }
  /** Calculates the stake for the winnings that the player wants. The stake is adjusted whenever the odds change. */
  enterPossWinning(typed: string | number): void {
    if (this.userService.isActivMultiplier()) return;
    this.entries.registerUserInputInLocalStorage(KEY, 'possWinning', typed);
    this.copyPossWinning(readAmount(typed));
  }
  /** Called by the button "maks". Sets the stake to the limit. */
  onBetMax(): void {
    if (this.limit() > 0) this.enterTotalStake(this.limit());
  }

  /**
   * Keeps the current stake, even if the odds change later. Without this call, a stake that the app has calculated from
   * the desired winnings would change with the odds.
   */
  fixStake(): void {
    if (this.isFollowingWinnings) this.entries.registerUserInputInLocalStorage(KEY, 'totalStake', this.ownStake());
  }

  /** Sets the stake, but doesn't remember it as an amount that the player has typed. */
  setNewTotalStake(stake: number): void {
    this.ownStake.set(stake);
    this.store.setValue(BETSLIP, KEY, { totalStake: stake });
  }

  copyTotalStake(total: number): void {
    if (!this.userService.isActivMultiplier()) this.setNewTotalStake(total);
  }

  copyPossWinning(winnings: number): void {
    // While a bonus is active, the player stakes bonus money. The stored 0 prevents a stake of real money from
    // appearing on the betslip after the bonus has ended.
    if (this.userService.isActivMultiplier()) this.entries.registerUserInputInLocalStorage(KEY, 'totalStake', 0);
    else this.setNewTotalStake(this.stakeFor(winnings));
  }

  refreshFromLocalStorage(): void {
    const stored = this.store.getValue<{ totalStake?: number }>(BETSLIP, KEY);
    this.ownStake.set(this.userService.isActivMultiplier() ? 0 : readAmount(stored?.totalStake));
  }

  isPossibleWinBelowStake(): boolean {
    return this.totalStake() > 0 && this.possWinning() > 0 && this.possWinning() < this.totalStake();
  }
  isUnderMinimumStake(): boolean {
    return this.totalStake() > 0 && this.totalStake() < (this.settingsService.getMinimumStake() ?? 0);
  }
  isLimitExceed(): boolean {
    return this.userService.logged() && this.limit() > 0 && this.limit() < this.totalStake();
  }

  /** When the odds change, adjusts the stake so that the player still gets the winnings that he typed. */
  private followPossWinning(): void {
    if (this.isFollowingWinnings) this.copyPossWinning(this.entries.lastValue('possWinning'));
  }
  private get isFollowingWinnings(): boolean {
    return this.typeStates.activeType() === Type.Combi && this.entries.lastChanged === 'possWinning';
  }

  /** Calculates the stake that is needed for these winnings. The order of the steps affects the rounding. */
  private stakeFor(winnings: number): number {
    // These odds include suspended bets, because a combination can only be placed with all its bets.
    const odds = roundStake(productOfOdds(this.bets.bets(), rateFormat.decimal));
    const netStake = floorStake(this.taxService.subtractExtraTax(winnings) / odds);
    return finite(this.taxService.subtractTax(netStake));
  }
}

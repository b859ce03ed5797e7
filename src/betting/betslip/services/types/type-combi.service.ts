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

/** Stake and winnings of the combination. All sums update by themselves with the bets, odds, taxes and the bonus. */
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
   * The player's stake in real money. Bonus money is never written here: it would become a real stake when the bonus
   * ends.
   */
  private readonly ownStake = signal(0);

  /** The bonus money while a win multiplier is active, else the player's own stake. */
  readonly totalStake = computed(() =>
    this.userService.isActivMultiplier() ? (this.userService.bonusMoney() ?? 0) : this.ownStake(),
  );
  readonly totalStakeWithTax = computed(() => finite(this.taxService.adjustTax(this.totalStake())));
  readonly totalOdds = computed(() => calculateTotalOdds(this.bets.bets()));
  /** What the combination pays after both taxes, with the win multiplier. */
  readonly possWinning = computed(() => {
    const win = this.totalOdds().decimal * this.userService.multiplier() * this.totalStakeWithTax();
    return finite(this.taxService.adjustExtraTax(win));
  });
  readonly possMaxWinnings = this.possWinning;
  /** A combination wins all or nothing. */
  readonly possMinWinnings = signal(0).asReadonly();
  readonly possWinningWithoutTax = computed(() => finite(this.totalOdds().decimal * this.totalStake()));
  /** Highest allowed stake; 0 or below: no limit. Set by validation. */
  readonly limit = signal(NO_LIMIT);
  readonly canBePlaced = computed(
    () =>
      this.totalStake() > 0 &&
      !this.isPossibleWinBelowStake() &&
      !this.isUnderMinimumStake() &&
      !this.isLimitExceed() &&
      this.bets.isEveryBetFree(),
  );

  constructor() {
    effect(() => {
      if (this.userService.isActivMultiplier())
        untracked(() => {
          this.setNewTotalStake(0);
          // An amount typed earlier must not become a real stake once the bonus is used.
          this.entries.registerUserInputInLocalStorage(KEY, 'totalStake', 0);
        });
    });
    this.bets.betsChanged
      .pipe(
        debounceTime(this.settingsService.delayTime.calculations),
        // Tabs share the stake: one worked out from the old odds of a hidden tab would reach the tab in which the
        // player bets.
        filter(() => !document.hidden),
      )
      .subscribe(() => this.followPossWinning());
  }

  enterTotalStake(typed: string | number): void {
    if (this.userService.isActivMultiplier()) return;
    this.setNewTotalStake(readAmount(typed));
    this.entries.registerUserInputInLocalStorage(KEY, 'totalStake', typed);
  }
  /** Works the stake out from wanted winnings, now and whenever the odds change. */
  enterPossWinning(typed: string | number): void {
    if (this.userService.isActivMultiplier()) return;
    this.entries.registerUserInputInLocalStorage(KEY, 'possWinning', typed);
    this.copyPossWinning(readAmount(typed));
  }
  /** The button "maks": the stake limit becomes the stake. */
  onBetMax(): void {
    if (this.limit() > 0) this.enterTotalStake(this.limit());
  }

  /** Makes the current stake the player's total, which no longer follows wanted winnings. */
  settleStake(): void {
    if (this.isFollowingWinnings) this.entries.registerUserInputInLocalStorage(KEY, 'totalStake', this.ownStake());
  }

  /** Sets the stake without remembering it as the player's entry. */
  setNewTotalStake(stake: number): void {
    this.ownStake.set(stake);
    this.store.setValue(BETSLIP, KEY, { totalStake: stake });
  }

  copyTotalStake(total: number): void {
    if (!this.userService.isActivMultiplier()) this.setNewTotalStake(total);
  }

  copyPossWinning(winnings: number): void {
    // Wanted winnings are forgotten while bonus money is staked: else they would turn into a stake in real money once
    // the bonus has ended.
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

  /** Winnings that the player has typed stay as they are when the odds change: the stake is adapted. */
  private followPossWinning(): void {
    if (this.isFollowingWinnings) this.copyPossWinning(this.entries.lastValue('possWinning'));
  }
  private get isFollowingWinnings(): boolean {
    return this.typeStates.activeType() === Type.Combi && this.entries.lastChanged === 'possWinning';
  }

  /** Turns winnings into a stake. Payout tax first, then the odds, then the stake tax; whole cents at each step. */
  private stakeFor(winnings: number): number {
    // Suspended bets count, too: once they are open again, the stake must bring the wanted winnings.
    const odds = roundStake(productOfOdds(this.bets.bets(), rateFormat.decimal));
    const playing = floorStake(this.taxService.subtractExtraTax(winnings) / odds);
    return finite(this.taxService.subtractTax(playing));
  }
}

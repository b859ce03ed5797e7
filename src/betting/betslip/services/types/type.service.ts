import { Service, computed, effect, inject, untracked } from '@angular/core';
import { merge } from 'rxjs';
import { ERROR_TIME, ErrorsService } from '../../errors/errors.service';
import { LocalStorageNamespace, LocalStorageService } from '../../../../core/device/local-storage.service';
import { isTaxedWin } from '../../../../core/money/money';
import { Type, eError } from '../../../../records/betslip.enums';
import { BetsService } from '../bets/bets.service';
import type { RestoredBets } from '../bets/betslip-bet';
import { PlayerEntriesService } from '../bets/player-entries.service';
import { StoredBetsService } from '../bets/stored-bets.service';
import { BetslipSettingsService } from '../money/betslip-settings.service';
import { UserService } from '../user.service';
import { TypeCombiService } from './type-combi.service';
import type { TypeMoney } from './type-money';
import { TypeSingleService } from './type-single.service';
import { type TypeState, TypeStateService } from './type-state.service';
import { TypeSystemService } from './type-system.service';
import { ValidationService } from './validation.service';

const { BETSLIP } = LocalStorageNamespace;

/** Decides which bet type is active. If the player can't choose a bet type, this service shows the reason. */
@Service()
export class TypeService {
  private readonly states = inject(TypeStateService);
  private readonly bets = inject(BetsService);
  private readonly errorsService = inject(ErrorsService);
  private readonly validation = inject(ValidationService);
  private readonly userService = inject(UserService);
  private readonly settingsService = inject(BetslipSettingsService);
  private readonly store = inject(LocalStorageService);
  private readonly stored = inject(StoredBetsService);
  private readonly entries = inject(PlayerEntriesService);
  private readonly single = inject(TypeSingleService);
  private readonly combi = inject(TypeCombiService);
  private readonly system = inject(TypeSystemService);
  private conflictMarks?: ReturnType<typeof setTimeout>;
  /** True while the sportsbook is checking whether two picked bets can be combined. */
  private isCombiCheckPending = false;
  /**
   * True if the app couldn't find out whether the picked bets can be combined. The app tries again only when the player
   * picks another bet, so that the bet type doesn't change while he types stakes.
   */
  private hasCombiCheckFailed = false;
  /** The bet type that the player chose while the stored bets were being restored. It replaces the stored bet type. */
  private chosenType?: Type;

  readonly activeType = this.states.activeType.asReadonly();
  readonly typeStates = this.states.typeStates;
  /** Stakes and possible winnings of the active bet type. */
  readonly activeMoney = computed(() => this.getMoney(this.activeType()));
  /** True if the bet can't be placed, because the active win multiplier is valid only for combinations. */
  readonly isBonusRestricted = computed(
    () => this.activeType() !== Type.Combi && this.userService.isActivMultiplier() && this.bets.getNumberOfBets() > 0,
  );
  private readonly isWinThresholdExceeded = computed(() => {
    const threshold = this.settingsService.getTaxFromWinThreshold() ?? 0;
    return threshold > 0 && isTaxedWin(this.activeMoney().possWinningWithoutTax(), threshold);
  });

  constructor() {
    this.showWhile(eError.BonusRestrict, this.isBonusRestricted);
    this.showWhile(eError.WinThresholdExceeded, this.isWinThresholdExceeded);
    this.showWhile(eError.LiveBetsSystem, () => this.activeType() === Type.System && this.bets.hasLiveBet());
    this.showWhile(eError.Suspended, () => this.bets.bets().some(({ isSuspended }) => isSuspended));
    this.bets.betsChanged.subscribe(({ restored }) => {
      if (restored) this.takeStoredTypes(restored);
      else this.refresh();
    });
    this.bets.newBetSubject.subscribe((count) => void this.onNewBet(count));
    this.bets.removeBetSubject.subscribe(() => {
      this.isCombiCheckPending = this.hasCombiCheckFailed = false;
      if (this.bets.getNumberOfBets() === 0) {
        this.chosenType = undefined;
        if (!this.bets.isRestorePending()) this.forgetAmounts();
      }
      this.showNumberErrors(this.activeType());
      void this.validateSelections();
    });
    this.bets.toggleBankerSubject.subscribe(() => void this.validateSelections());
    // New settings overwrite the tax from the last validation, so the betslip has to be validated again.
    merge(this.userService.userLoggedChanged, this.settingsService.settingsRead).subscribe(
      () => void this.validateSelections(),
    );
  }

  getTypeState(type: Type): TypeState {
    return this.states.getTypeState(type);
  }
  getActiveTypeState(): TypeState {
    return this.getTypeState(this.activeType());
  }
  getMoney(type: Type): TypeMoney {
    return { [Type.Single]: this.single, [Type.Combi]: this.combi, [Type.System]: this.system }[type];
  }

  /**
   * Called when the player chooses a bet type. Transfers the stake and changes the type, or shows why the type isn't
   * available.
   */
  onChangeActiveType(type: Type): void {
    this.setTotalStakeFromPreviousType(type);
    this.setActiveType(type);
  }

  setActiveType(type: Type): boolean {
    // The bet type that is already active stays active, even if it could no longer be chosen.
    if (type !== Type.Single && type !== this.activeType() && this.getTypeState(type).disabled) {
      this.explainRefusal(type);
      return false;
    }
    this.states.activeType.set(type);
    if (this.bets.isRestorePending()) this.chosenType = type;
    this.isCombiCheckPending = this.hasCombiCheckFailed = false;
    void this.validateSelections();
    this.refresh();
    return true;
  }

  /** Asks the sportsbook to check the bets for the active bet type. Resolves to true after the response was applied. */
  validateSelections(): Promise<boolean> {
    return this.validation.validate();
  }

  /** Whether there are fewer bets than the bet type needs. */
  checkMinNumberOfBetsExceed(type: Type): boolean {
    return this.bets.getNumberOfBets() < this.getTypeState(type).minNumberOfBets;
  }
  checkMaxNumberOfBetsExceed(type: Type): boolean {
    return this.bets.getNumberOfBets() > this.getTypeState(type).maxNumberOfBets;
  }

  /** Clears all typed amounts, so that they don't apply to the next betslip. */
  forgetAmounts(): void {
    this.single.resetStakePerBet();
    this.combi.setNewTotalStake(0);
    this.system.clearSystems();
    this.stored.forgetStakes();
    // Must come last, because the calls above write to the store.
    this.store.clearLocalStorage(BETSLIP);
    if (this.bets.getNumberOfBets() > 0 || this.bets.isRestorePending()) this.bets.saveBetsToLocalStorage();
  }

  private refresh(): void {
    this.errorsService.hideErrorImmediately(eError.MinimumSelectionsNumber);
    if (this.bets.getNumberOfBets() <= 1 && this.activeType() !== Type.Single) this.returnToSingle();
    // The stored bet type must not be overwritten before it has been restored.
    if (this.bets.isRestorePending()) return;
    if (this.store.getValue(BETSLIP, 'activeType') !== (this.activeType() || null))
      this.store.setValue(BETSLIP, 'activeType', this.activeType());
  }

  /** If only one bet is left, it gets the total stake that was last shown. */
  private returnToSingle(): void {
    const total = this.isBonusStaked() ? 0 : this.activeMoney().totalStake();
    this.states.activeType.set(Type.Single);
    if (this.bets.getNumberOfBets() === 1 && !this.bets.isRestorePending()) this.single.enterTotalStake(total);
  }

  /** Restores the stored bet type and stakes. Called when the stored bets are back on the betslip. */
  private takeStoredTypes({ back, gone }: RestoredBets): void {
    // If there are no stored amounts, there is nothing to clear. Clearing the store anyway could delete a bet that
    // another tab has just added.
    const hasAmounts = Object.keys(this.store.getLocalStorage(BETSLIP)).some((field) => field !== 'bets');
    if (back === 0 && hasAmounts) this.forgetAmounts();
    this.single.refreshFromLocalStorage();
    this.combi.refreshFromLocalStorage();
    const count = this.bets.getNumberOfBets();
    this.system.refreshFromLocalStorage(gone === 0 && count === back);
    // The player may have added bets and typed a total while the stored bets were being restored. His total then
    // replaces the stored one.
    if (count > back && this.entries.lastChanged === 'totalStake')
      this.combi.copyTotalStake(this.entries.lastValue('totalStake'));
    const { chosenType } = this;
    this.chosenType = undefined;
    const stored = chosenType ?? this.store.getValue<Type>(BETSLIP, 'activeType') ?? Type.Single;
    const type = Object.values(Type).includes(stored) ? stored : Type.Single;
    // The player may have picked two bets while the app was still starting. These must become a combination, too.
    const isCombiCheckPending =
      this.isCombiCheckPending ||
      (chosenType === undefined && type === Type.Single && back < 2 && count > Math.max(back, 1));
    if (type === Type.System && count > 1 && !this.setActiveType(type)) {
      this.states.activeType.set(Type.Combi);
      // The remaining bets can't be placed as a system. They become a combination without a stake, because the old
      // stake was meant for the system.
      this.combi.enterTotalStake(0);
    } else this.states.activeType.set(type);
    if (gone > 0) this.validation.settleLoss();
    this.setActiveType(this.activeType());
    this.isCombiCheckPending = isCombiCheckPending;
    if (isCombiCheckPending) void this.combineWhenValidated();
  }

  private async onNewBet(count: number): Promise<void> {
    this.showNumberErrors(this.activeType());
    // The second bet turns the betslip into a combination if both bets can be combined. Bets that are being restored
    // don't do this, because they keep their stored bet type.
    if (count === 2 || this.hasCombiCheckFailed) this.isCombiCheckPending = !this.bets.isRestorePending();
    await this.combineWhenValidated();
  }

  private async combineWhenValidated(): Promise<void> {
    const isApplied = await this.validateSelections();
    if (!this.isCombiCheckPending) return;
    this.isCombiCheckPending = false;
    this.hasCombiCheckFailed = !isApplied;
    if (!isApplied || this.activeType() === Type.Combi || this.bets.isConflict()) return;
    // Without this line, the new combination could have the stake of an earlier combination.
    this.combi.setNewTotalStake(0);
    this.onChangeActiveType(Type.Combi);
  }

  /** Whether the player stakes bonus money. It must not become a stake of real money when he changes the bet type. */
  private isBonusStaked(): boolean {
    return this.activeType() === Type.Combi && this.userService.isActivMultiplier();
  }

  private setTotalStakeFromPreviousType(target: Type): void {
    const entry = this.entries.lastChanged;
    // Uses the total that the player typed. After splitting and rounding, the sum of the stakes may be lower.
    const total = entry === 'totalStake' ? this.entries.lastValue('totalStake') : this.activeMoney().totalStake();
    if (target === this.activeType() || this.isBonusStaked()) return;
    if (target === Type.System) this.system.copyTotalStake(total);
    else if (entry === 'totalStake') this.getMoney(target).copyTotalStake(total);
    else if (entry === 'possWinning')
      (target === Type.Single ? this.single : this.combi).copyPossWinning(this.entries.lastValue('possWinning'));
  }

  private showNumberErrors(type: Type): void {
    this.showOrHide(eError.MinimumSelectionsNumber, this.checkMinNumberOfBetsExceed(type));
    this.showOrHide(eError.MaximumSelectionsNumber, this.checkMaxNumberOfBetsExceed(type));
  }

  private showOrHide(error: eError, isShown: boolean): void {
    if (isShown) this.errorsService.showError(error, true);
    else this.errorsService.hideError(error);
  }

  private explainRefusal(type: Type): void {
    const explain = (error: eError): void => this.errorsService.showError(error, true);
    if (this.bets.getNumberOfBets() > 0 && this.checkMinNumberOfBetsExceed(type))
      explain(eError.MinimumSelectionsNumber);
    if (this.checkMaxNumberOfBetsExceed(type)) explain(eError.MaximumSelectionsNumber);
    if (this.bets.isConflict() && this.activeType() === Type.Single) {
      explain(eError.Conflict);
      this.markConflicts();
    }
    if (this.bets.hasLiveBet() && type === Type.System) explain(eError.LiveBetsSystem);
  }

  private markConflicts(): void {
    this.validation.setErrors();
    clearTimeout(this.conflictMarks);
    this.conflictMarks = setTimeout(() => {
      // In a combination or a system, conflicting bets stay highlighted, because the player must resolve the conflict
      // before he can place the bet.
      if (this.activeType() === Type.Single) this.validation.clearBetsErrors();
    }, ERROR_TIME);
  }

  private showWhile(error: eError, isShown: () => boolean): void {
    effect(() => {
      const shown = isShown();
      // Reading `visible` makes this effect run again when other code shows or hides the banner.
      const { visible } = this.errorsService.getError(error);
      if (shown !== visible)
        untracked(() => (shown ? this.errorsService.showError(error) : this.errorsService.hideError(error)));
    });
  }
}

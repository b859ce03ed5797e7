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

/** Decides which bet type is active, and shows the player why another one can't be chosen. */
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
  /** A second bet was picked, and the sportsbook is still being asked whether the two can be combined. */
  private isCombinationDue = false;
  /**
   * The request whether two bets can be combined got no answer. It is repeated only with the player's next pick: else
   * the bet type would change while he enters stakes for single bets.
   */
  private isCombinationMissed = false;
  /** Bet type that the player chose while stored bets were still being restored. It replaces the stored bet type. */
  private chosenType?: Type;

  readonly activeType = this.states.activeType.asReadonly();
  readonly typeStates = this.states.typeStates;
  /** Stakes and winnings of the active bet type. */
  readonly activeMoney = computed(() => this.getMoney(this.activeType()));
  /** A win multiplier holds for combinations only: nothing else can be placed with it. */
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
      this.isCombinationDue = this.isCombinationMissed = false;
      if (this.bets.getNumberOfBets() === 0) {
        this.chosenType = undefined;
        if (!this.bets.isRestorePending()) this.forgetAmounts();
      }
      this.showNumberErrors(this.activeType());
      void this.validateSelections();
    });
    this.bets.toggleBankerSubject.subscribe(() => void this.validateSelections());
    // New settings replace the tax that a validation has set: the betslip has to be validated again.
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
   * Called when the player chooses the tab of a bet type: takes the stake over, then activates the type or shows why it
   * can't be chosen.
   */
  onChangeActiveType(type: Type): void {
    this.setTotalStakeFromPreviousType(type);
    this.setActiveType(type);
  }

  setActiveType(type: Type): boolean {
    // A bet type that gets disabled while it is active stays active.
    if (type !== Type.Single && type !== this.activeType() && this.getTypeState(type).disabled) {
      this.explainRefusal(type);
      return false;
    }
    this.states.activeType.set(type);
    if (this.bets.isRestorePending()) this.chosenType = type;
    this.isCombinationDue = this.isCombinationMissed = false;
    void this.validateSelections();
    this.refresh();
    return true;
  }

  /**
   * Asks the sportsbook to check the bets for the active bet type; true once an answer was applied, false when none
   * came.
   */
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

  /** Clears the typed amounts of all bet types: the next betslip has nothing to do with this one. */
  forgetAmounts(): void {
    this.single.resetStakePerBet();
    this.combi.setNewTotalStake(0);
    this.system.clearSystems();
    this.stored.forgetStakes();
    // The store is cleared last, for each of the steps above writes to it.
    this.store.clearLocalStorage(BETSLIP);
    if (this.bets.getNumberOfBets() > 0 || this.bets.isRestorePending()) this.bets.saveBetsToLocalStorage();
  }

  private refresh(): void {
    this.errorsService.hideErrorImmediately(eError.MinimumSelectionsNumber);
    if (this.bets.getNumberOfBets() <= 1 && this.activeType() !== Type.Single) this.returnToSingle();
    // The stored bet type hasn't been restored yet, and must not be overwritten before.
    if (this.bets.isRestorePending()) return;
    if (this.store.getValue(BETSLIP, 'activeType') !== (this.activeType() || null))
      this.store.setValue(BETSLIP, 'activeType', this.activeType());
  }

  /** When one bet is left, its stake is the total that was shown before, not its share of a total typed earlier. */
  private returnToSingle(): void {
    const total = this.isBonusStaked() ? 0 : this.activeMoney().totalStake();
    this.states.activeType.set(Type.Single);
    if (this.bets.getNumberOfBets() === 1 && !this.bets.isRestorePending()) this.single.enterTotalStake(total);
  }

  /** The stored bets are back: now their bet type and stakes can be taken up too. */
  private takeStoredTypes({ back, gone }: RestoredBets): void {
    // An empty store isn't written to: another tab may just have picked its first bet.
    const hasAmounts = Object.keys(this.store.getLocalStorage(BETSLIP)).some((field) => field !== 'bets');
    if (back === 0 && hasAmounts) this.forgetAmounts();
    this.single.refreshFromLocalStorage();
    this.combi.refreshFromLocalStorage();
    const count = this.bets.getNumberOfBets();
    this.system.refreshFromLocalStorage(gone === 0 && count === back);
    // While the stored bets were still being restored, the player may have typed a total for new picks. It replaces the
    // stored total.
    if (count > back && this.entries.lastChanged === 'totalStake')
      this.combi.copyTotalStake(this.entries.lastValue('totalStake'));
    const { chosenType } = this;
    this.chosenType = undefined;
    const stored = chosenType ?? this.store.getValue<Type>(BETSLIP, 'activeType') ?? Type.Single;
    const type = Object.values(Type).includes(stored) ? stored : Type.Single;
    // Odds may have been tapped while the betslip was still starting: two such picks are combined, too.
    const isCombinationDue =
      this.isCombinationDue ||
      (chosenType === undefined && type === Type.Single && back < 2 && count > Math.max(back, 1));
    if (type === Type.System && count > 1 && !this.setActiveType(type)) {
      this.states.activeType.set(Type.Combi);
      // What was staked on the stored system isn't meant for a combination.
      this.combi.enterTotalStake(0);
    } else this.states.activeType.set(type);
    if (gone > 0) this.validation.settleLoss();
    this.setActiveType(this.activeType());
    this.isCombinationDue = isCombinationDue;
    if (isCombinationDue) void this.combineWhenValidated();
  }

  private async onNewBet(count: number): Promise<void> {
    this.showNumberErrors(this.activeType());
    // Restored bets keep their stored bet type.
    if (count === 2 || this.isCombinationMissed) this.isCombinationDue = !this.bets.isRestorePending();
    await this.combineWhenValidated();
  }

  private async combineWhenValidated(): Promise<void> {
    const isApplied = await this.validateSelections();
    if (!this.isCombinationDue) return;
    this.isCombinationDue = false;
    this.isCombinationMissed = !isApplied;
    if (!isApplied || this.activeType() === Type.Combi || this.bets.isConflict()) return;
    // The combination starts without its earlier stake: it takes over only a total that was typed for these bets.
    this.combi.setNewTotalStake(0);
    this.onChangeActiveType(Type.Combi);
  }

  /** Whether the combination is staked with bonus money, which must not turn into a real stake of another bet type. */
  private isBonusStaked(): boolean {
    return this.activeType() === Type.Combi && this.userService.isActivMultiplier();
  }

  private setTotalStakeFromPreviousType(target: Type): void {
    const entry = this.entries.lastChanged;
    // The total as it was typed, not what splitting over the bets has left of it.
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
      // Only single bets can be placed in spite of a conflict. With the other bet types, conflicting bets stay
      // highlighted.
      if (this.activeType() === Type.Single) this.validation.clearBetsErrors();
    }, ERROR_TIME);
  }

  private showWhile(error: eError, isShown: () => boolean): void {
    effect(() => {
      const shown = isShown();
      // Reading the banner's visibility makes this effect run again when other code shows or hides the banner.
      const { visible } = this.errorsService.getError(error);
      if (shown !== visible)
        untracked(() => (shown ? this.errorsService.showError(error) : this.errorsService.hideError(error)));
    });
  }
}

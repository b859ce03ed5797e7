import { Service, computed, inject, signal } from '@angular/core';
import { debounceTime, filter } from 'rxjs';
import { LocalStorageNamespace, LocalStorageService } from '../../../../core/device/local-storage.service';
import { BetsReason } from '../../../../records/betslip.enums';
import { finite, floorStake, readAmount, shareOf, sum, sumOfStakes } from '../../../../core/money/money';
import { BetsService } from '../bets/bets.service';
import { PlayerEntriesService } from '../bets/player-entries.service';
import { BetslipSettingsService } from '../money/betslip-settings.service';
import { TaxService } from '../money/tax.service';
import type { TypeMoney } from './type-money';

const { BETSLIP } = LocalStorageNamespace;
const KEY = 'type-single';
/**
 * Events that change which bets are on the betslip. Only these can trigger or cancel a new calculation of the stakes.
 */
const LIST_CHANGES: readonly BetsReason[] = [
  BetsReason.AddBet,
  BetsReason.RemoveBet,
  BetsReason.ClearBets,
  BetsReason.LocalStorage,
];

/**
 * Stakes and possible winnings of single bets. The `enter…` methods are for amounts that the player types, and also
 * remember these amounts.
 */
@Service()
export class TypeSingleService implements TypeMoney {
  private readonly bets = inject(BetsService);
  private readonly taxService = inject(TaxService);
  private readonly store = inject(LocalStorageService);
  private readonly entries = inject(PlayerEntriesService);
  private readonly commonStake = signal(0);

  private readonly validBets = computed(() => this.bets.bets().filter((bet) => this.bets.isBetValid(bet)));
  private readonly possibleWins = computed(() => this.validBets().map((bet) => this.bets.getPossibleWin(bet)));

  /** Sum of all stakes before tax, including those of suspended bets. */
  readonly totalStake = computed(() => sumOfStakes(this.bets.bets().map(({ stake }) => stake)));
  readonly totalStakeWithTax = computed(() => finite(this.taxService.adjustTax(this.totalStake())));
  /**
   * The stake that the player typed for all bets, which also applies to new bets. It is 0 (shown as "-") if he set the
   * stakes in another way.
   */
  readonly stakePerBet = this.commonStake.asReadonly();
  /** Winnings after tax if all bets win. */
  readonly possMaxWinnings = computed(() => finite(this.taxService.adjustExtraTax(sum(this.possibleWins()))));
  /** Winnings after tax if only one bet wins: the one that pays least. */
  readonly possMinWinnings = computed(() => finite(this.taxService.adjustExtraTax(Math.min(...this.possibleWins()))));
  readonly possWinningWithoutTax = computed(() =>
    finite(sum(this.validBets().map((bet) => bet.stake * this.bets.getMultiplier(bet)))),
  );
  readonly canBePlaced = computed(() => this.bets.bets().every((bet) => this.bets.isBetPlaceable(bet)));

  constructor() {
    this.bets.betsChanged
      .pipe(
        filter(({ reason }) => LIST_CHANGES.includes(reason)),
        debounceTime(inject(BetslipSettingsService).delayTime.calculations),
        filter(({ reason }) => reason === BetsReason.AddBet || reason === BetsReason.RemoveBet),
      )
      .subscribe(() => this.recalculateStakes());
  }

  /** Splits the typed total equally between all bets. */
  enterTotalStake(typed: string | number): void {
    this.onTotalStakeSingleChanged(readAmount(typed));
    this.entries.registerUserInputInLocalStorage(KEY, 'totalStake', typed);
  }
  enterStakePerBet(typed: string | number): void {
    this.onStakePerBetChanged(readAmount(typed));
    this.entries.registerUserInputInLocalStorage(KEY, 'stakePerBet', typed);
  }
  /** Calculates the stakes that are needed for the typed winnings. */
  enterPossWinning(typed: string | number): void {
    this.entries.registerUserInputInLocalStorage(KEY, 'possWinning', typed);
    this.copyPossWinning(readAmount(typed));
  }
  enterBetStake(typed: string | number, selectionId: number): void {
    this.bets.setStakeToBet(readAmount(typed), selectionId);
    this.resetStakePerBet();
    this.entries.registerUserInputInLocalStorage(KEY, 'stake', typed);
  }

  /** Called by the button "maks". Sets the stake of each bet to its limit, if it has one. */
  onBetMax(): void {
    this.fixStakes();
    for (const { selection } of this.bets.bets())
      if (selection.limit && selection.limit > 0) this.bets.updateBet(selection.id, { stake: selection.limit });
    this.resetStakePerBet();
  }

  /** Makes sure that the bets keep their stakes when other bets are removed. */
  fixStakes(): void {
    this.entries.registerUserInputInLocalStorage(KEY, 'stake');
  }

  /** Splits a total between all bets, but doesn't remember it as an amount that the player has typed. */
  onTotalStakeSingleChanged(total: number): void {
    const stake = shareOf(total, this.bets.getNumberOfBets());
    this.bets.updateSilently(() => ({ stake }));
    this.resetStakePerBet();
    this.setTotalStakeToLocalStorage(total);
  }

  copyTotalStake(total: number): void {
    this.onTotalStakeSingleChanged(total);
  }

  copyPossWinning(winnings: number): void {
    this.setStakes(this.stakeFor(winnings));
    this.bets.announce(BetsReason.PossWinning);
    this.resetStakePerBet();
    this.setTotalStakeToLocalStorage(this.totalStake());
  }

  resetStakePerBet(): void {
    this.setStakePerBet(0);
  }

  refreshFromLocalStorage(): void {
    const stored = this.store.getValue<{ stakePerBet?: number }>(BETSLIP, KEY);
    this.commonStake.set(readAmount(stored?.stakePerBet));
  }

  private onStakePerBetChanged(stake: number): void {
    this.setStakePerBet(stake);
    this.setStakes(stake);
  }

  /**
   * Called after bets were added or removed. Keeps the total stake or the winnings, depending on what the player typed
   * last.
   */
  private recalculateStakes(): void {
    const isStaked = this.bets.bets().some(({ stake }) => stake > 0);
    // If no bet has a stake, adding or removing a bet must not create stakes from an amount typed earlier.
    if (!isStaked) return;
    const entry = this.entries.lastChanged;
    const value = this.entries.lastValue(entry ?? 'clear');
    if (entry === 'totalStake' && value > 0) this.setStakes(shareOf(value, this.bets.getNumberOfBets()));
    if (entry === 'possWinning') this.setStakes(this.stakeFor(value));
  }

  /** Calculates the stake per bet that is needed for these winnings. The order of the steps affects the rounding. */
  private stakeFor(winnings: number): number {
    const gross = this.taxService.subtractTax(this.taxService.subtractExtraTax(winnings));
    return finite(floorStake(gross / this.bets.getSumOdds()));
  }

  private setStakes(stake: number): void {
    for (const { selection } of this.bets.bets()) this.bets.updateBet(selection.id, { stake });
  }

  private setStakePerBet(stakePerBet: number): void {
    this.commonStake.set(stakePerBet);
    this.storeRecord({ stakePerBet });
  }

  private setTotalStakeToLocalStorage(totalStake: number): void {
    this.storeRecord({ totalStake });
  }

  private storeRecord(change: { stakePerBet?: number; totalStake?: number }): void {
    this.store.setValue(BETSLIP, KEY, { ...this.store.getValue<object>(BETSLIP, KEY), ...change });
  }
}

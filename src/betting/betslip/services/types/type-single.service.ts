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
/** Changes of the list of bets itself. Other changes say nothing about how a typed total is to be split. */
const LIST_CHANGES: readonly BetsReason[] = [
  BetsReason.AddBet,
  BetsReason.RemoveBet,
  BetsReason.ClearBets,
  BetsReason.LocalStorage,
];

/**
 * Stakes and winnings of single bets. All sums update by themselves with the bets, odds and taxes. The `enter…` methods
 * are for what the player types himself: they also remember it as his last entry.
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

  /** The sum of all stakes as they were typed, those of suspended bets included. */
  readonly totalStake = computed(() => sumOfStakes(this.bets.bets().map(({ stake }) => stake)));
  readonly totalStakeWithTax = computed(() => finite(this.taxService.adjustTax(this.totalStake())));
  /**
   * The stake that the player typed for each bet. New bets get it, too. 0 (shown as "-") once stakes were set in
   * another way.
   */
  readonly stakePerBet = this.commonStake.asReadonly();
  /** What the coupon pays when all bets win, after both taxes. */
  readonly possMaxWinnings = computed(() => finite(this.taxService.adjustExtraTax(sum(this.possibleWins()))));
  /** What the coupon pays when only the bet with the smallest win comes in. */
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

  /** Splits a total over all bets. */
  enterTotalStake(typed: string | number): void {
    this.onTotalStakeSingleChanged(readAmount(typed));
    this.entries.registerUserInputInLocalStorage(KEY, 'totalStake', typed);
  }
  enterStakePerBet(typed: string | number): void {
    this.onStakePerBetChanged(readAmount(typed));
    this.entries.registerUserInputInLocalStorage(KEY, 'stakePerBet', typed);
  }
  /** Works the stakes out from wanted winnings. */
  enterPossWinning(typed: string | number): void {
    this.entries.registerUserInputInLocalStorage(KEY, 'possWinning', typed);
    this.copyPossWinning(readAmount(typed));
  }
  enterBetStake(typed: string | number, selectionId: number): void {
    this.bets.setStakeToBet(readAmount(typed), selectionId);
    this.resetStakePerBet();
    this.entries.registerUserInputInLocalStorage(KEY, 'stake', typed);
  }

  /** The button "maks": every bet with a stake limit takes it as its stake. */
  onBetMax(): void {
    this.settleStakes();
    for (const { selection } of this.bets.bets())
      if (selection.limit && selection.limit > 0) this.bets.updateBet(selection.id, { stake: selection.limit });
    this.resetStakePerBet();
  }

  /** From now on each bet keeps its stake when other bets are removed. */
  settleStakes(): void {
    this.entries.registerUserInputInLocalStorage(KEY, 'stake');
  }

  /** Splits a total over all bets without remembering it as the player's entry. */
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

  /** Called after bets were added or removed: the player's last entry decides what the stakes have to add up to. */
  private recalculateStakes(): void {
    const isStaked = this.bets.bets().some(({ stake }) => stake > 0);
    // While no bet has a stake, an amount typed for earlier bets doesn't come back.
    if (!isStaked) return;
    const entry = this.entries.lastChanged;
    const value = this.entries.lastValue(entry ?? 'clear');
    if (entry === 'totalStake' && value > 0) this.setStakes(shareOf(value, this.bets.getNumberOfBets()));
    if (entry === 'possWinning') this.setStakes(this.stakeFor(value));
  }

  /** Turns winnings into a stake. Payout tax first, then the stake tax, then the odds; whole cents at each step. */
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

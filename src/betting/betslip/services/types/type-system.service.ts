import { Service, computed, inject, signal } from '@angular/core';
import { filter } from 'rxjs';
import { LocalStorageNamespace, LocalStorageService } from '../../../../core/device/local-storage.service';
import { BetsReason, Type, rateFormat } from '../../../../records/betslip.enums';
import { finite, readAmount, roundStake, shareOf, sum, sumOfStakes } from '../../../../core/money/money';
import { BetsService } from '../bets/bets.service';
import { type EntryField, PlayerEntriesService } from '../bets/player-entries.service';
import { BetslipSettingsService } from '../money/betslip-settings.service';
import { productOfOdds } from '../money/odds';
import { TaxService } from '../money/tax.service';
import { UserService } from '../user.service';
import { type Combination, generateCombinations } from './combinations';
import type { TypeMoney } from './type-money';
import { TypeStateService } from './type-state.service';

const { BETSLIP } = LocalStorageNamespace;
const KEY = 'type-system';
const NO_LIMIT = -1;

/** The player's choices for one system option, and the result of its validation. */
interface SystemChoice {
  readonly selected: boolean;
  readonly stakePerBet: number;
  /** Highest allowed stake per combination. 0 or less means no limit. */
  readonly limit: number;
  /** Whether the sportsbook refuses at least one combination of this option. */
  readonly conflict: boolean;
}

/** One option of a system, such as "2 of 3": all combinations of the same size. */
export interface BetslipSystem extends SystemChoice {
  /** Number of selections in each combination, such as 2 for "2 of 3". */
  readonly numberOfWinBets: number;
  readonly totalStake: number;
  readonly combinations: readonly Combination[];
  /** Lowest possible win of a combination, before tax. */
  readonly minPossWin: number;
}

interface StoredSystems {
  stakePerBet?: number;
  totalStake?: number;
  systems?: ({ numberOfWinBets: number; selected: boolean; stakePerBet: number } | null)[];
}

/** Stakes and possible winnings of a system, which has one option for each size of combination, such as "2 of 3". */
@Service()
export class TypeSystemService implements TypeMoney {
  private readonly bets = inject(BetsService);
  private readonly taxService = inject(TaxService);
  private readonly settingsService = inject(BetslipSettingsService);
  private readonly userService = inject(UserService);
  private readonly typeStates = inject(TypeStateService);
  private readonly store = inject(LocalStorageService);
  private readonly entries = inject(PlayerEntriesService);
  /** Choices and validation results for each system option. An option may have no entry yet. */
  private readonly choices = signal<readonly SystemChoice[]>([]);
  private readonly commonStake = signal(0);
  /**
   * Total stake that the player typed, to be split between the combinations. It is 0 if he last typed a stake per
   * combination.
   */
  private readonly typedTotal = signal(0);

  /**
   * The stake that the player wants to place on every combination. If he typed a total stake instead, the value is 0.
   */
  readonly stakePerBet = this.commonStake.asReadonly();

  /**
   * The combinations of each system option, including those with suspended bets, which may open again. Calculated only
   * while the system is the active bet type, because there may be many.
   */
  private readonly combinations = computed(() => {
    const isActive = this.typeStates.activeType() === Type.System;
    const bets = this.bets.bets();
    const bankers = bets.filter(({ isBanker }) => isBanker);
    const format = this.settingsService.getRateFormat();
    return bets.map((_, index) => {
      const combinations = isActive ? generateCombinations(bets, index + 1, bankers) : [];
      return { combinations, odds: combinations.map((bets) => productOfOdds(bets, format)) };
    });
  });

  private readonly shareOfTotal = computed(() => {
    const chosen = this.combinations().filter((_, index) => this.choices()[index]?.selected);
    return shareOf(this.typedTotal(), sum(chosen.map(({ combinations }) => combinations.length)));
  });

  /**
   * One option for each size of combination, starting with 1. If two bets are bankers, the option for size 1 has no
   * combinations, because every combination must contain both bankers.
   */
  readonly systems = computed<readonly BetslipSystem[]>(() =>
    this.combinations().map(({ combinations, odds }, index) => {
      const choice = this.choices()[index] ?? this.untouched();
      const stakePerBet = choice.selected && this.typedTotal() > 0 ? this.shareOfTotal() : choice.stakePerBet;
      return {
        ...choice,
        numberOfWinBets: index + 1,
        stakePerBet,
        totalStake: roundStake(combinations.length * stakePerBet),
        combinations,
        minPossWin: Math.min(...odds) * stakePerBet,
      };
    }),
  );

  readonly playedSystems = computed(() =>
    this.systems().filter(({ selected, combinations }) => selected && combinations.length > 0),
  );

  readonly totalStake = computed(() =>
    this.playedSystems().length > 0
      ? sumOfStakes(this.playedSystems().map(({ totalStake }) => totalStake))
      : this.typedTotal(),
  );
  readonly totalStakeWithTax = computed(() => finite(this.taxService.adjustTax(this.totalStake())));

  private readonly possibleWins = computed(() =>
    this.calculatePossibleWins((stake) => this.taxService.adjustTax(stake)),
  );
  /** Winnings after tax if all combinations win. */
  readonly possMaxWinnings = computed(() => finite(this.taxService.adjustExtraTax(sum(this.possibleWins()))));
  /** Winnings after tax if only one combination wins: the one that pays least. */
  readonly possMinWinnings = computed(() => finite(this.taxService.adjustExtraTax(Math.min(...this.possibleWins()))));
  readonly possWinningWithoutTax = computed(() => finite(sum(this.calculatePossibleWins((stake) => stake))));
  readonly canBePlaced = computed(() => {
    const systems = this.playedSystems();
    return (
      systems.length > 0 &&
      systems.every((system) => this.isPlaceable(system)) &&
      // A system can't be placed if any of its bets is suspended or in conflict.
      this.bets.areAllBetsCombinable() &&
      !this.typeStates.getTypeState(Type.System).disabled
    );
  });

  constructor() {
    // When bets are removed, system options that no longer exist, such as "3 of 3", are deleted from the storage. When
    // stored bets have just been restored, nothing is deleted, because the app hasn't read their stored options yet.
    this.bets.betsChanged
      .pipe(filter(({ reason }) => reason !== BetsReason.LocalStorage))
      .subscribe(() => this.dropSurplus());
  }

  /** Called when the player selects or deselects an option. */
  selectSystem(index: number, selected: boolean): void {
    const common = this.stakePerBet();
    this.choose(index, selected && common > 0 ? { selected, stakePerBet: common } : { selected });
  }
  selectAll(selected: boolean): void {
    this.systems().forEach((_, index) => this.selectSystem(index, selected));
  }
  /**
   * Sets the stake for each combination of a system option, such as "2 of 3". A stake above 0 selects the option, and 0
   * deselects it.
   */
  enterSystemStake(typed: string | number, index: number): void {
    this.enterRow(index, readAmount(typed), 'systemStakePerBet', typed);
  }
  /**
   * Sets the total stake of one system option, such as "2 of 3". The stake is split equally between the option's
   * combinations.
   */
  enterSystemTotal(typed: string | number, index: number): void {
    const stake = shareOf(readAmount(typed), this.systems()[index]?.combinations.length ?? 0);
    this.enterRow(index, stake, 'systemTotalStake', typed);
  }
  /** Sets the stake per combination for all chosen options. */
  enterStakePerBet(typed: string | number): void {
    const stakePerBet = readAmount(typed);
    this.fixTotal();
    this.commonStake.set(stakePerBet);
    this.choices.update((choices) => choices.map((choice) => (choice.selected ? { ...choice, stakePerBet } : choice)));
    this.remember('stakePerBet', typed);
  }
  enterTotalStake(typed: string | number): void {
    this.setTypedTotal(readAmount(typed));
    this.remember('totalStake', typed);
  }
  /**
   * Called by the button "maks". For each chosen option, sets the stake per combination to the limit, if there is one.
   */
  onBetMax(): void {
    this.fixTotal();
    this.choices.update((choices) =>
      choices.map((choice) =>
        choice.selected && choice.limit > 0 ? { ...choice, stakePerBet: choice.limit } : choice,
      ),
    );
    this.remember('betMax', 0);
  }

  /**
   * Takes over the total stake of the previous bet type. This doesn't replace stakes that the player has set per
   * combination or per option, or that came from an e-coupon.
   */
  copyTotalStake(total: number): void {
    if (!this.entries.wasSystemTotalLast()) return;
    this.setTypedTotal(total);
    this.storeSystems();
  }

  /**
   * Applies the result of a validation to one option. Without `limit`, the option keeps its previous limit. A limit of
   * 0 or less removes it.
   */
  setVerdict(index: number, { conflict, limit }: { conflict: boolean; limit?: number }): void {
    this.update(index, limit === undefined ? { conflict } : { conflict, limit });
  }

  clearSystems(): void {
    this.choices.set([]);
    this.typedTotal.set(0);
    this.commonStake.set(0);
  }

  /**
   * Restores the stored stakes and options. `isWhole` is false if the bets have changed since they were stored. The
   * player then has to choose the options again.
   */
  refreshFromLocalStorage(isWhole = true): void {
    const stored = this.store.getValue<StoredSystems>(BETSLIP, KEY) ?? {};
    this.clearSystems();
    this.commonStake.set(readAmount(stored.stakePerBet));
    // The options may come from an e-coupon, which anybody can write. Only options that fit the current bets are used.
    const systems = Array.isArray(stored.systems) ? stored.systems : [];
    this.bets.bets().forEach((_, index) => {
      const own = systems.find((system) => system?.numberOfWinBets === index + 1);
      if (own) this.update(index, { selected: isWhole && !!own.selected, stakePerBet: readAmount(own.stakePerBet) });
    });
    if (this.entries.wasSystemTotalLast()) this.typedTotal.set(readAmount(stored.totalStake));
    if (!isWhole) this.storeSystems();
  }

  isPossibleWinBelowStake({ minPossWin, stakePerBet }: BetslipSystem): boolean {
    return minPossWin > 0 && stakePerBet > this.taxService.adjustTax(minPossWin);
  }
  isUnderMinimumStake({ selected, stakePerBet }: BetslipSystem): boolean {
    return selected && stakePerBet > 0 && stakePerBet < (this.settingsService.getMinimumStake() ?? 0);
  }
  isLimitExceed({ selected, stakePerBet, limit }: BetslipSystem): boolean {
    return this.userService.logged() && selected && limit > 0 && limit < stakePerBet;
  }

  private isPlaceable(system: BetslipSystem): boolean {
    return (
      system.stakePerBet > 0 &&
      !system.conflict &&
      !this.isPossibleWinBelowStake(system) &&
      !this.isUnderMinimumStake(system) &&
      !this.isLimitExceed(system)
    );
  }

  /**
   * Calculates the possible win of each combination. Like the sportsbook, this rounds decimal odds to two places first.
   */
  private calculatePossibleWins(netStakeOf: (stake: number) => number): number[] {
    const toCents = this.settingsService.getRateFormat() === rateFormat.decimal ? roundStake : (odds: number) => odds;
    return this.playedSystems()
      .flatMap(({ numberOfWinBets, stakePerBet }) => {
        const stake = netStakeOf(stakePerBet);
        return (this.combinations()[numberOfWinBets - 1]?.odds ?? []).map((odds) => toCents(odds) * stake);
      })
      .filter((win) => win > 0);
  }

  private enterRow(index: number, stakePerBet: number, field: EntryField, typed: string | number): void {
    this.fixTotal();
    this.commonStake.set(0);
    this.update(index, { stakePerBet, selected: stakePerBet > 0 });
    this.remember(field, typed);
  }

  private choose(index: number, change: Partial<SystemChoice>): void {
    this.update(index, change);
    this.storeSystems();
  }

  private update(index: number, change: Partial<SystemChoice>): void {
    this.choices.update((choices) => {
      const longer = Array.from(
        { length: Math.max(choices.length, index + 1) },
        (_, at) => choices[at] ?? this.untouched(),
      );
      return longer.map((choice, at) => (at === index ? { ...choice, ...change } : choice));
    });
  }

  private untouched(): SystemChoice {
    return { selected: false, stakePerBet: this.stakePerBet(), limit: NO_LIMIT, conflict: false };
  }

  private setTypedTotal(total: number): void {
    this.commonStake.set(0);
    this.fixTotal();
    this.typedTotal.set(total);
    if (total === 0)
      this.choices.update((choices) =>
        choices.map((choice) => (choice.selected ? { ...choice, stakePerBet: 0 } : choice)),
      );
  }

  /** Splits the typed total stake into stakes per combination, stores these, and forgets the total. */
  private fixTotal(): void {
    if (this.typedTotal() === 0) return;
    const shares = this.systems().map(({ selected, stakePerBet, limit, conflict }) => ({
      selected,
      stakePerBet,
      limit,
      conflict,
    }));
    this.choices.set(shares);
    this.typedTotal.set(0);
  }

  /**
   * Forgets the choices for options that no longer exist after bets were removed. If such an option comes back, it
   * isn't selected.
   */
  private dropSurplus(): void {
    const count = this.bets.getNumberOfBets();
    if (this.choices().length <= count || this.bets.isRestorePending()) return;
    this.choices.update((choices) => choices.slice(0, count));
    this.storeSystems();
  }

  private remember(field: EntryField, typed: string | number): void {
    this.entries.registerUserInputInLocalStorage(KEY, field, typed);
    this.storeSystems();
  }

  /**
   * Stores all options and their stakes. Also called before an e-coupon is created, because the stakes may have changed
   * since they were last stored.
   */
  storeSystems(): void {
    this.store.setValue(BETSLIP, KEY, {
      stakePerBet: this.stakePerBet(),
      totalStake: this.typedTotal() || this.totalStake(),
      systems: this.systems().map(({ numberOfWinBets, selected, stakePerBet }) => ({
        numberOfWinBets,
        selected,
        stakePerBet,
      })),
    } satisfies StoredSystems);
  }
}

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

/** What the player chose for one k-of-n option, and what validation said of it. */
interface SystemChoice {
  readonly selected: boolean;
  readonly stakePerBet: number;
  /** Highest allowed stake per combination; 0 or below: no limit. */
  readonly limit: number;
  /** The sportsbook refuses one of the option's combinations. */
  readonly conflict: boolean;
}

/** One k-of-n option of a system. Every change makes a new record. */
export interface BetslipSystem extends SystemChoice {
  /** The k of a k-of-n option. */
  readonly numberOfWinBets: number;
  readonly totalStake: number;
  readonly combinations: readonly Combination[];
  /** Smallest win of a combination before the stake tax. */
  readonly minPossWin: number;
}

interface StoredSystems {
  stakePerBet?: number;
  totalStake?: number;
  systems?: ({ numberOfWinBets: number; selected: boolean; stakePerBet: number } | null)[];
}

/**
 * Stakes and winnings of a system: one k-of-n option per k. `index` counts the options from 0. A total that the player
 * typed stays the target: it is split over whatever combinations the chosen options have at the moment.
 */
@Service()
export class TypeSystemService implements TypeMoney {
  private readonly bets = inject(BetsService);
  private readonly taxService = inject(TaxService);
  private readonly settingsService = inject(BetslipSettingsService);
  private readonly userService = inject(UserService);
  private readonly typeStates = inject(TypeStateService);
  private readonly store = inject(LocalStorageService);
  private readonly entries = inject(PlayerEntriesService);
  /** What the player has chosen for each k-of-n option, by its index; an option without an entry is untouched. */
  private readonly choices = signal<readonly SystemChoice[]>([]);
  private readonly commonStake = signal(0);
  /**
   * The total stake that the player typed, to be split over the combinations; 0 when he last typed a stake per
   * combination.
   */
  private readonly typedTotal = signal(0);

  /** The stake that the player typed for each combination; 0 (shown as "-") if there is none. */
  readonly stakePerBet = this.commonStake.asReadonly();

  /**
   * Combinations of each option, worked out only while System is the active bet type, and not again when a stake
   * changes. Suspended bets count, too: else a stake typed meanwhile would be put on more combinations once these bets
   * are open again.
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
   * One option for each size of combination, from 1 to the number of bets. Options without combinations are not to be
   * shown.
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

  /** The chosen system options that have at least one combination. */
  readonly playedSystems = computed(() =>
    this.systems().filter(({ selected, combinations }) => selected && combinations.length > 0),
  );

  /** The total stake; while no option is chosen, the typed total that waits to be split. */
  readonly totalStake = computed(() =>
    this.playedSystems().length > 0
      ? sumOfStakes(this.playedSystems().map(({ totalStake }) => totalStake))
      : this.typedTotal(),
  );
  readonly totalStakeWithTax = computed(() => finite(this.taxService.adjustTax(this.totalStake())));

  private readonly possibleWins = computed(() =>
    this.calculatePossibleWins((stake) => this.taxService.adjustTax(stake)),
  );
  /** What the coupon pays when all combinations win, after both taxes. */
  readonly possMaxWinnings = computed(() => finite(this.taxService.adjustExtraTax(sum(this.possibleWins()))));
  /** What the coupon pays when only the combination with the smallest win comes in. */
  readonly possMinWinnings = computed(() => finite(this.taxService.adjustExtraTax(Math.min(...this.possibleWins()))));
  readonly possWinningWithoutTax = computed(() => finite(sum(this.calculatePossibleWins((stake) => stake))));
  readonly canBePlaced = computed(() => {
    const systems = this.playedSystems();
    return (
      systems.length > 0 &&
      systems.every((system) => this.isPlaceable(system)) &&
      // A system needs all of its bets: a single suspended or conflicting one holds up the whole coupon.
      this.bets.isEveryBetFree() &&
      !this.typeStates.getTypeState(Type.System).disabled
    );
  });

  constructor() {
    // The stored system options are restored right after the stored bets, and must not be overwritten before.
    this.bets.betsChanged
      .pipe(filter(({ reason }) => reason !== BetsReason.LocalStorage))
      .subscribe(() => this.dropSurplus());
  }

  /** Called by the check box in an option's row. */
  selectSystem(index: number, selected: boolean): void {
    const common = this.stakePerBet();
    this.choose(index, selected && common > 0 ? { selected, stakePerBet: common } : { selected });
  }
  selectAll(selected: boolean): void {
    this.systems().forEach((_, index) => this.selectSystem(index, selected));
  }
  /** The stake per combination typed in an option's row; above 0 it ticks the row. */
  enterSystemStake(typed: string | number, index: number): void {
    this.enterRow(index, readAmount(typed), 'systemStakePerBet', typed);
  }
  /** The total typed in an option's row, split over its combinations; above 0 it ticks the row. */
  enterSystemTotal(typed: string | number, index: number): void {
    const stake = shareOf(readAmount(typed), this.systems()[index]?.combinations.length ?? 0);
    this.enterRow(index, stake, 'systemTotalStake', typed);
  }
  /** The stake typed in the summary, for each combination of all ticked rows. */
  enterStakePerBet(typed: string | number): void {
    const stakePerBet = readAmount(typed);
    this.settleTotal();
    this.commonStake.set(stakePerBet);
    this.choices.update((choices) => choices.map((choice) => (choice.selected ? { ...choice, stakePerBet } : choice)));
    this.remember('stakePerBet', typed);
  }
  /** The total typed in the summary, split over the combinations of all ticked rows. */
  enterTotalStake(typed: string | number): void {
    this.setTypedTotal(readAmount(typed));
    this.remember('totalStake', typed);
  }
  /** The button "maks": every ticked row with a stake limit takes it as its stake per combination. */
  onBetMax(): void {
    this.settleTotal();
    this.choices.update((choices) =>
      choices.map((choice) =>
        choice.selected && choice.limit > 0 ? { ...choice, stakePerBet: choice.limit } : choice,
      ),
    );
    this.remember('betMax', 0);
  }

  /**
   * The total stake of another bet type doesn't replace stakes that the player has typed for the system's combinations.
   */
  copyTotalStake(total: number): void {
    if (!this.entries.wasSystemTotalLast()) return;
    this.setTypedTotal(total);
    this.storeSystems();
  }

  /** What validation says of a k-of-n option; when it names no stake limit, the earlier one stays. */
  setVerdict(index: number, verdict: { conflict: boolean; limit?: number }): void {
    this.update(index, { conflict: verdict.conflict, ...(verdict.limit && { limit: verdict.limit }) });
  }

  clearSystems(): void {
    this.choices.set([]);
    this.typedTotal.set(0);
    this.commonStake.set(0);
  }

  /**
   * `isWhole`: all stored bets are back, and no others have joined them. Otherwise the k-of-n options have other
   * combinations than before, and none is chosen until the player has seen them.
   */
  refreshFromLocalStorage(isWhole = true): void {
    const stored = this.store.getValue<StoredSystems>(BETSLIP, KEY) ?? {};
    this.clearSystems();
    this.commonStake.set(readAmount(stored.stakePerBet));
    // Anybody may have written an e-coupon: k-of-n options that the bets don't allow are left out.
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

  /** The win of each combination, as the sportsbook counts it: decimal odds to the cent first, then the stake. */
  private calculatePossibleWins(playing: (stake: number) => number): number[] {
    const toCents = this.settingsService.getRateFormat() === rateFormat.decimal ? roundStake : (odds: number) => odds;
    return this.playedSystems()
      .flatMap(({ numberOfWinBets, stakePerBet }) => {
        const stake = playing(stakePerBet);
        return (this.combinations()[numberOfWinBets - 1]?.odds ?? []).map((odds) => toCents(odds) * stake);
      })
      .filter((win) => win > 0);
  }

  private enterRow(index: number, stakePerBet: number, field: EntryField, typed: string | number): void {
    this.settleTotal();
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
    this.settleTotal();
    this.typedTotal.set(total);
    if (total === 0)
      this.choices.update((choices) =>
        choices.map((choice) => (choice.selected ? { ...choice, stakePerBet: 0 } : choice)),
      );
  }

  /** When the typed total no longer counts, each option keeps its share of that total as a stake. */
  private settleTotal(): void {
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
   * With fewer bets there are fewer options. The surplus choices go, so that an option that comes back is not chosen.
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
   * Also called before an e-coupon is made of the stored options: when bets come or go, the options' shares of a typed
   * total change without being stored.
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

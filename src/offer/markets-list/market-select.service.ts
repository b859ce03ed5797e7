import { Service, type Signal, type WritableSignal, computed, inject, linkedSignal, signal } from '@angular/core';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { PrimaryMarketTypesService } from '../store/primary-market-types.service';
import type { PrimaryMarketType } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import { type MarketOption, marketColumns } from './market-options';

/**
 * Lets the player choose the market column of a list of matches: the market whose odds each row shows, such as the
 * match winner.
 */
export interface MarketChoice {
  /**
   * Key under which the player's choice is stored. Lists with the same id and the same market columns in the same order
   * share the key, so a choice applies to all of them.
   */
  readonly marketSelectId: Signal<string>;
  /** The market columns that can be chosen. Columns without a known name are left out. */
  readonly options: Signal<MarketOption[]>;
  /**
   * The market column that the list shows for every match, such as the match winner. The value is a market's
   * `primaryColumn`, not its `id`, because the `id` is different in every match.
   */
  readonly selectedValue: Signal<number | undefined>;
  readonly selectedType: Signal<PrimaryMarketType | undefined>;
  onChange(primaryColumn: number): void;
  /**
   * Stores the visible market column as if the player had chosen it. Does nothing if he has already chosen one of the
   * list's columns.
   */
  keep(): void;
}

/** Remembers the chosen market column for each kind of list, even after a restart of the app. */
@Service()
export class MarketSelectService {
  private readonly storage = inject(LocalStorageService);
  private readonly types = inject(PrimaryMarketTypesService).types;
  private readonly choices = new Map<string, WritableSignal<number>>();

  constructor() {
    this.storage.initialize(LocalStorageNamespace.MARKET_SELECTIONS);
  }

  /** The chosen market column, or 0 if no column has been chosen. `key` is the list's `marketSelectId`. */
  getSubjectStore(key: string): Signal<number> {
    let choice = this.choices.get(key);
    if (!choice) {
      const stored = this.storage.getValue<string>(LocalStorageNamespace.MARKET_SELECTIONS, key);
      this.choices.set(key, (choice = signal(Number(stored) || 0, { equal: () => false })));
    }
    return choice;
  }

  choose(key: string, primaryColumn: number): void {
    this.getSubjectStore(key);
    this.choices.get(key)!.set(primaryColumn);
    this.storage.setValue(LocalStorageNamespace.MARKET_SELECTIONS, key, String(primaryColumn));
  }

  /** Returns an object that tells which market a list of matches shows, and lets the player choose another market. */
  follow(
    id: number | string,
    matches: Signal<readonly Match[]>,
    /** Markets that the list already shows in other columns. The new column starts with a different market. */
    shownMarkets: readonly Pick<MarketChoice, 'selectedValue'>[] = [],
  ): MarketChoice {
    const columns = computed(() => marketColumns(matches()));
    const columnIds = computed(() => [...columns().keys()], { equal: sameList });
    const freeIds = computed(
      () => {
        const shown = shownMarkets.map(({ selectedValue }) => selectedValue());
        return columnIds().filter((column) => !shown.includes(column));
      },
      { equal: sameList },
    );
    const marketSelectId = computed(() => `mmarket-select/${id}_${columnIds().join('_')}`);
    const selectedValue = linkedSignal<ChoiceState, number | undefined>({
      source: () => ({ ids: columnIds(), free: freeIds(), chosen: this.getSubjectStore(marketSelectId())() }),
      computation: ({ ids, free, chosen }, before) => {
        // When a match is added or removed, other market columns may become available. The list keeps showing the same
        // column, so that the odds under the player's thumb don't change to another market's.
        const columnsChanged = before && (before.source.ids !== ids || before.source.free !== free);
        if (columnsChanged && before.value !== undefined && free.includes(before.value)) return before.value;
        const own = ids[Number(String(id).split('/').at(-1))];
        return [chosen, own].find((column) => column !== undefined && free.includes(column)) ?? free[0];
      },
    });
    const options = computed(() =>
      columnIds().flatMap((primaryColumn): MarketOption[] => {
        const type = this.types().get(primaryColumn);
        return type ? [{ id: columns().get(primaryColumn)?.marketTypeId, primaryColumn, name: type.name }] : [];
      }),
    );
    return {
      marketSelectId,
      options,
      selectedValue: selectedValue.asReadonly(),
      selectedType: computed(() => this.types().get(selectedValue() ?? NaN)),
      onChange: (primaryColumn) => {
        this.choose(marketSelectId(), primaryColumn);
        // Sets the new column immediately. Otherwise, the list would return to the old column if a match were added or
        // removed before the next rendering.
        selectedValue.set(primaryColumn);
      },
      keep: () => {
        const [key, column] = [marketSelectId(), selectedValue()];
        if (column !== undefined && !columnIds().includes(this.getSubjectStore(key)())) this.choose(key, column);
      },
    };
  }
}

interface ChoiceState {
  ids: readonly number[];
  free: readonly number[];
  chosen: number;
}

const sameList = (a: readonly unknown[], b: readonly unknown[]): boolean =>
  a.length === b.length && a.every((item, i) => item === b[i]);

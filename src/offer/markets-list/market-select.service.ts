import { Service, type Signal, type WritableSignal, computed, inject, linkedSignal, signal } from '@angular/core';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { PrimaryMarketTypesService } from '../store/primary-market-types.service';
import type { PrimaryMarketType } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import { type MarketOption, marketColumns } from './market-options';

/** The market column that one list of matches shows, and what may be chosen instead. */
export interface MarketChoice {
  /**
   * The key under which the chosen market column is stored. Lists of matches with the same id and the same columns in
   * the same order share the key, and so show the same column.
   */
  readonly marketSelectId: Signal<string>;
  /** The market columns that can be chosen: those whose name is known. */
  readonly options: Signal<MarketOption[]>;
  /** `primaryColumn` of the market column that is shown; known before the columns' names are. */
  readonly selectedValue: Signal<number | undefined>;
  readonly selectedType: Signal<PrimaryMarketType | undefined>;
  onChange(primaryColumn: number): void;
  /**
   * Stores the market column that is shown as the player's choice, unless one of the list's columns is stored already.
   */
  keep(): void;
}

/** Remembers the chosen market column of every kind of list, also after a restart of the app. */
@Service()
export class MarketSelectService {
  private readonly storage = inject(LocalStorageService);
  private readonly types = inject(PrimaryMarketTypesService).types;
  private readonly choices = new Map<string, WritableSignal<number>>();

  constructor() {
    this.storage.initialize(LocalStorageNamespace.MARKET_SELECTIONS);
  }

  /** The market column chosen under a `marketSelectId`; 0 when none was. */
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

  /**
   * Returns the choice of a market column for the list in `matches`. A list that shows several columns calls this for
   * each of them, with a different `id`. `beside` holds the choices of the list's other columns, so that no market
   * column is shown twice unless the player chooses it.
   */
  follow(
    id: number | string,
    matches: Signal<readonly Match[]>,
    beside: readonly Pick<MarketChoice, 'selectedValue'>[] = [],
  ): MarketChoice {
    const columns = computed(() => marketColumns(matches()));
    const columnIds = computed(() => [...columns().keys()], { equal: sameList });
    const freeIds = computed(
      () => {
        const shown = beside.map(({ selectedValue }) => selectedValue());
        return columnIds().filter((column) => !shown.includes(column));
      },
      { equal: sameList },
    );
    const marketSelectId = computed(() => `mmarket-select/${id}_${columnIds().join('_')}`);
    const selectedValue = linkedSignal<ChoiceState, number | undefined>({
      source: () => ({ ids: columnIds(), free: freeIds(), chosen: this.getSubjectStore(marketSelectId())() }),
      computation: ({ ids, free, chosen }, before) => {
        // When a match comes or goes, the list may have other market columns, and the player's choice is then stored
        // under another key. The list keeps showing the same column anyway: the odds under the player's thumb must not
        // change to those of another market.
        const isOtherList = before && (before.source.ids !== ids || before.source.free !== free);
        if (isOtherList && before.value !== undefined && free.includes(before.value)) return before.value;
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
        // The new column is set right away, not only when the list is rendered next: a match that comes or goes in
        // between would bring the old column back.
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

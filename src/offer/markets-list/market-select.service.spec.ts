/*
 * Tests how a list picks, stores and keeps its market column while matches come and go. Most tests
 * build matches from column numbers, follow them through a signal and then change that signal.
 * Storage is cleared and the market types are reset before each test, so a test that needs an
 * earlier choice writes it to storage before the service first reads that key.
 */
import { type Signal, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { LocalStorageService } from '../../core/device/local-storage.service';
import { PrimaryMarketTypesService } from '../store/primary-market-types.service';
import type { PrimaryMarketType } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import { MarketSelectService } from './market-select.service';

const matchWith = (...columns: number[]) =>
  ({ primaryMarkets: columns.map((primaryColumn) => ({ primaryColumn, marketTypeId: primaryColumn * 10 })) }) as Match;
const stored = () => TestBed.inject(LocalStorageService).getLocalStorage('market-selections');

describe('MarketSelectService', () => {
  const types = signal<ReadonlyMap<number, PrimaryMarketType>>(new Map());

  beforeEach(() => {
    localStorage.clear();
    // Only columns 1, 3 and 7 have names, so column 9 can stand for one that can't be offered.
    types.set(new Map([1, 3, 7].map((id) => [id, { id, name: `Type ${id}` } as PrimaryMarketType])));
    TestBed.configureTestingModule({ providers: [{ provide: PrimaryMarketTypesService, useValue: { types } }] });
  });
  const follow = (matches: Signal<Match[]>, id: number | string = 0) => {
    const choice = TestBed.inject(MarketSelectService).follow(id, matches);
    // Stores the column shown at the start, as the list's heading does through its effect.
    choice.keep();
    return choice;
  };

  it('offers each named column once, in order of appearance, under a storage key made of all column ids', () => {
    // Column 3 occurs twice but keeps its first place, which gives the order 1, 3, 7, 9. Column 9
    // is part of the key although it has no name and is missing from the options.
    const choice = follow(signal([matchWith(1, 3), matchWith(7, 9, 3)]));
    expect(choice.options()).toEqual([1, 3, 7].map((id) => ({ id: id * 10, primaryColumn: id, name: `Type ${id}` })));
    expect(choice.marketSelectId()).toBe('mmarket-select/0_1_3_7_9');
  });

  // The number after the last slash of the id is a position in the list of columns: "list/2"
  // points to the third one, 7. Position 5 doesn't exist, so the first free column is used.
  it.each([
    { id: 0, column: 1 },
    { id: 1, column: 3 },
    { id: 'list/2', column: 7 },
    { id: 5, column: 1 },
  ])('without a stored choice, shows the column that its id ($id) points to, and stores it', ({ id, column }) => {
    expect(follow(signal([matchWith(1, 3, 7)]), id).selectedValue()).toBe(column);
    expect(stored()[`mmarket-select/${id}_1_3_7`]).toBe(`${column}`);
  });

  it('changes every list with the same columns in the same order, and no other', () => {
    const [one, same, turned] = [
      [1, 3],
      [1, 3],
      [3, 1],
    ].map((columns) => follow(signal([matchWith(...columns)])));
    one!.onChange(3);
    expect([same!.selectedValue(), turned!.selectedValue()]).toEqual([3, 3]);
    // The turned list has its own key, ending in 3_1, so this choice doesn't reach the other two.
    turned!.onChange(1);
    expect(one!.selectedValue()).toBe(3);
    expect(stored()).toEqual({ 'mmarket-select/0_1_3': '3', 'mmarket-select/0_3_1': '1' });
  });

  it('restores the choice of an earlier run, unless its column is gone', () => {
    localStorage.setItem('market-selections', '{"mmarket-select/0_1_3":"3","mmarket-select/0_1_7":"3"}');
    expect(follow(signal([matchWith(1, 3)])).selectedValue()).toBe(3);
    expect(follow(signal([matchWith(1, 7)])).selectedValue()).toBe(1);
  });

  it('keeps the chosen column as long as any match has it, whatever other columns come and go', () => {
    localStorage.setItem('market-selections', '{"mmarket-select/0_3_1":"1"}');
    const matches = signal([matchWith(1, 3)]);
    const choice = follow(matches);
    choice.onChange(3);
    // The order 3, 1 has a stored choice of 1, yet 3 stays: when the columns change, a shown
    // column that is still free wins over a stored one.
    for (const columns of [[3, 1], [7, 1, 3], [3]]) {
      matches.set([matchWith(...columns)]);
      expect(choice.selectedValue()).toBe(3);
    }
    matches.set([matchWith(3, 1)]);
    // Nothing has read the value since the columns changed. If `onChange` only stored the choice,
    // the next read would see changed columns and keep 3.
    choice.onChange(1);
    expect(choice.selectedValue()).toBe(1);
    // Column 1 is gone and the new key has no stored choice, so the id 0 points to the first
    // column, 3.
    matches.set([matchWith(3, 7)]);
    expect(choice.selectedValue()).toBe(3);
  });

  it('never shows the same column twice side by side, whatever columns come and go or were stored', () => {
    localStorage.setItem('market-selections', '{"mmarket-select/1_3_7_1":"3"}');
    const matches = signal([matchWith(1, 3, 7)]);
    const service = TestBed.inject(MarketSelectService);
    const first = service.follow(0, matches);
    const choices = [first, service.follow(1, matches, [first])];
    const shown = () => choices.map(({ selectedValue }) => selectedValue());
    expect(shown()).toEqual([1, 3]);
    // The first list loses column 1 and falls back to 3. This takes 3 from the second list, which
    // has only 7 left.
    matches.set([matchWith(3, 7)]);
    expect(shown()).toEqual([3, 7]);
    matches.set([matchWith(3, 7), matchWith(1)]);
    expect(shown()).toEqual([3, 7]);
    // Column 7 is no longer free for the second list, so the 3 stored for its current key, which
    // ends in 3_7_1, now applies.
    first.onChange(7);
    expect(shown()).toEqual([7, 3]);
    // The first list holds the only column, so nothing is free for the second one and its value is
    // undefined.
    matches.set([matchWith(7)]);
    expect(shown()).toEqual([7, undefined]);
  });

  it('knows which column to show before the names have loaded', () => {
    types.set(new Map());
    const choice = follow(signal([matchWith(1, 3)]));
    expect([choice.selectedValue(), choice.options()]).toEqual([1, []]);
  });
});

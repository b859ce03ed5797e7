/*
 * Renders the heading of a list with a stub choice and compares the titles above the cells, joined
 * by "|". An empty title shows up as nothing before the first "|".
 */
import { TestBed } from '@angular/core/testing';
import type { PrimaryMarketType } from '../../records/market.model';
import { MarketSelectModalComponent } from './market-select-modal.component';

describe('MarketSelectModalComponent', () => {
  // With a line, the empty title in the third case is dropped first. That leaves two titles, fewer
  // than the three cells, so an empty one is put in front, just as in the fourth case.
  it.each([
    { columns: ['1', 'x', '2'], hasLine: false, titles: '1|x|2' },
    { columns: ['linia', 'powyżej', 'poniżej'], hasLine: true, titles: 'linia|powyżej|poniżej' },
    { columns: ['', 'powyżej', 'poniżej'], hasLine: true, titles: '|powyżej|poniżej' },
    { columns: ['powyżej', 'poniżej'], hasLine: true, titles: '|powyżej|poniżej' },
  ])('puts a title above each cell of $columns', async ({ columns, hasLine, titles }) => {
    const type = { id: 1, name: 'suma', columns, hasLine } as PrimaryMarketType;
    const fixture = TestBed.createComponent(MarketSelectModalComponent);
    const options = () => [{ primaryColumn: 1, name: 'suma' }];
    // The component only calls these members, so plain functions can replace the signals. `keep`
    // is needed because an effect calls it.
    fixture.componentRef.setInput('choice', { options, selectedType: () => type, keep: () => undefined });
    await fixture.whenStable();
    const heads = (fixture.nativeElement as HTMLElement).querySelectorAll('.qv-heads span');
    expect([...heads].map((head) => head.textContent).join('|')).toBe(titles);
  });
});

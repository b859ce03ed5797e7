/*
 * Checks the order of a match's markets and what the rendered list does with them. The table cases
 * call `orderMarkets` directly, while the component tests go through `setUp`, which renders the
 * list and collects the taps that reach `PickedSelections`. Ids are derived from positions, so
 * that an expected id tells which market and which odds were tapped.
 */
import { TestBed } from '@angular/core/testing';
import { NEVER, Subject } from 'rxjs';
import { market, match, selection } from '../store/offer.fixture';
import { PickedSelections } from '../odds/picked-selections';
import { MatchesService } from '../store/matches.service';
import type { BetslipSelection } from '../odds/betslip-selection.model';
import { MarketsListComponent } from './markets-list.component';
import { orderMarkets } from './markets-order';

// In the third case the difference of the lines is NaN, which counts as equal, so the stable sort
// keeps the order received.
it.each<{ name: string; markets: { id: number; order?: number; line?: number }[]; expected: number[] }>([
  { name: 'by order', markets: [{ id: 1, order: 3 }, { id: 2, order: 1 }], expected: [2, 1] }, // prettier-ignore
  { name: 'by line if the order is equal', markets: [{ id: 1, order: 1, line: 2.5 }, { id: 2, order: 1, line: -1.5 }], expected: [2, 1] }, // prettier-ignore
  { name: 'as received if one has no line', markets: [{ id: 2, order: 1, line: 2.5 }, { id: 1, order: 1 }], expected: [2, 1] }, // prettier-ignore
  { name: 'only those with an order', markets: [{ id: 1, order: 0 }, { id: 2 }, { id: 3, order: 9 }], expected: [3] }, // prettier-ignore
])('lists markets: $name', ({ markets, expected }) => {
  // Clears `order` before the case's own fields are applied, so that market 2 of the last case
  // really has none.
  const records = markets.map(({ id, ...more }) => market(id, [], { order: undefined, ...more }));
  expect(orderMarkets(records).map(({ id }) => id)).toEqual(expected);
});

describe('MarketsListComponent', () => {
  async function setUp(...counts: number[]) {
    TestBed.overrideProvider(MatchesService, {
      useFactory: () => ({ marketUpdater: new Subject(), getMatchSubject: () => NEVER }),
    });
    const fixture = TestBed.createComponent(MarketsListComponent);
    // With a count of 5, market 1 gets the selections 100 to 104, and 104, the one at index 4, is
    // suspended.
    const markets = counts.map((count, at) =>
      market(
        at + 1,
        Array.from({ length: count }, (_, i) => selection((at + 1) * 100 + i, 2, { isSuspended: i === 4 })),
      ),
    );
    fixture.componentRef.setInput('match', match(1));
    // Market 9 belongs to match 2, so the list must leave it out.
    fixture.componentRef.setInput('markets', [...markets, market(9, [selection(900)], { matchId: 2 })]);
    await fixture.whenStable();
    const taps: BetslipSelection[] = [];
    TestBed.inject(PickedSelections).addSelection.subscribe((tap) => taps.push(tap));
    const element = fixture.nativeElement as HTMLElement;
    return { markets, taps, items: [...element.querySelectorAll('market-item')] };
  }

  it("shows only the match's own markets, with two odds per row if a market has four or more", async () => {
    const { items } = await setUp(3, 4);
    expect(items.map((item) => [item.querySelectorAll('button').length, !!item.querySelector('.is-pairs')])).toEqual([
      [3, false],
      [4, true],
    ]);
  });

  it('sends a tapped selection to the betslip, unless it is suspended', async () => {
    const { items, markets, taps } = await setUp(5);
    const buttons = items[0]!.querySelectorAll<HTMLElement>('rate-button');
    buttons[3]!.click();
    buttons[4]!.click();
    expect(taps).toMatchObject([{ selection: { id: 103 }, market: { id: 1 }, match: { id: 1 } }]);
    // Compares by identity: the betslip must receive the record that was passed in, not a copy.
    expect(taps[0]!.market).toBe(markets[0]);
  });
});

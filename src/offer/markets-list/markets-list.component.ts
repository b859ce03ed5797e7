import { Component, computed, input, signal } from '@angular/core';
import { RowsInReachDirective } from '../../ui/lists/rows-in-reach.directive';
import type { Market } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import { MarketItemComponent, rowsOf } from './market-item.component';
import { orderMarkets } from './markets-order';

/** How many markets are rendered immediately: enough to fill the screen. */
const ITEMS_AT_ONCE = 4;
/** Height in pixels of a market with one row of odds. Hardly any market is lower. */
const ITEM_HEIGHT = 110;

/** The markets of a match. Each market is rendered when it first comes near the screen, and stays rendered. */
@Component({
  selector: 'markets-list',
  imports: [MarketItemComponent, RowsInReachDirective],
  template: `
    @for (market of drawn(); track market.id) {
      <market-item [market]="market" [match]="match()" />
    }
    @if (rest(); as rest) {
      <div class="rest" [style.--items]="rest.items" [style.--rows]="rest.rows" (rowsInReach)="drawMore($event)"></div>
    }
  `,
  styleUrl: './markets-list.component.css',
})
export class MarketsListComponent {
  readonly markets = input.required<readonly Market[]>();
  readonly match = input.required<Match>();

  private readonly listed = computed(() => {
    const { id } = this.match();
    return orderMarkets(this.markets().filter(({ matchId }) => matchId === id));
  });
  private readonly drawnCount = signal(ITEMS_AT_ONCE);
  protected readonly drawn = computed(() => this.listed().slice(0, this.drawnCount()));
  protected readonly rest = computed(() => {
    const rest = this.listed().slice(this.drawnCount());
    return rest.length
      ? { items: rest.length, rows: rest.reduce((sum, market) => sum + rowsOf(market), 0) }
      : undefined;
  });

  protected drawMore(pixels: number): void {
    this.drawnCount.update((count) => count + Math.ceil(pixels / ITEM_HEIGHT));
  }
}

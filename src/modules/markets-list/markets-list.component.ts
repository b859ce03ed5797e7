import { Component, DestroyRef, ElementRef, computed, inject, input, signal } from '@angular/core';
import { RowsInReachDirective } from '../matches-list/rows-in-reach.directive';
import type { Market } from '../shared/models/market.model';
import type { Match } from '../shared/models/match.model';
import { clearMarks } from '../shared/offer/flash-end';
import { MarketItemComponent, rowsOf } from './market-item.component';
import { orderMarkets } from './markets-order';

/** Enough for the first screen, so that it doesn't come up empty. */
const ITEMS_AT_ONCE = 4;
/** A market with one row of odds; few are lower. */
const ITEM_HEIGHT = 110;

/** A match's markets in their order. They are drawn when they come into reach, and then stay. */
@Component({
  selector: 'markets-list',
  imports: [MarketItemComponent, RowsInReachDirective],
  template: `
    @for (item of drawn(); track item.market.id) {
      <market-item [market]="item.market" [match]="match()" [style.--rows]="item.rows" />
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

  private readonly items = computed(() => {
    const { id } = this.match();
    return orderMarkets(this.markets().filter(({ matchId }) => matchId === id)).map((market) => ({
      market,
      rows: rowsOf(market),
    }));
  });
  private readonly drawnCount = signal(ITEMS_AT_ONCE);
  protected readonly drawn = computed(() => this.items().slice(0, this.drawnCount()));
  protected readonly rest = computed(() => {
    const rest = this.items().slice(this.drawnCount());
    return rest.length ? { items: rest.length, rows: rest.reduce((sum, { rows }) => sum + rows, 0) } : undefined;
  });

  constructor() {
    const element: HTMLElement = inject(ElementRef).nativeElement;
    // Odds that changed out of sight must not flash when the user comes to them. A listener in the template would have
    // the page checked for every market that the finger moves past.
    const onSeen = (event: Event) => {
      if ((event as ContentVisibilityAutoStateChangeEvent).skipped) return;
      (event.target as Element).querySelectorAll('.qv-odds').forEach(clearMarks);
    };
    element.addEventListener('contentvisibilityautostatechange', onSeen);
    inject(DestroyRef).onDestroy(() => element.removeEventListener('contentvisibilityautostatechange', onSeen));
  }

  protected drawMore(pixels: number): void {
    this.drawnCount.update((count) => count + Math.ceil(pixels / ITEM_HEIGHT));
  }
}

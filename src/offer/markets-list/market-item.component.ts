/*
 * Turns the selections of one market into odds buttons and passes taps on to the rate button
 * service. The buttons' data has one entry for each selection, in the same order, so a button's
 * index in the template is also the position of its selection. The row count exported at the end
 * uses the same rule for pairs as the template.
 */
import { Component, DestroyRef, computed, inject, input } from '@angular/core';
import { RateButtonService } from '../odds/rate-button.service';
import type { Market } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import { RateButtonComponent } from '../odds/rate-button.component';

/** One market of a match page: its name, and an odds button for each selection. */
@Component({
  selector: 'market-item',
  imports: [RateButtonComponent],
  host: { class: 'qv-group qv-market' },
  template: `
    <h2>{{ market().name }}</h2>
    <div class="qv-market-rows" [class.is-pairs]="isInPairs()">
      @for (data of rateButtonsData(); track $index) {
        <rate-button displayType="entry" [showName]="true" [data]="data" (click)="onRateButtonClick($index)" />
      }
    </div>
  `,
  styleUrl: './market-item.component.css',
})
export class MarketItemComponent {
  private readonly rateButtons = inject(RateButtonService);
  private readonly destroyed = inject(DestroyRef);

  readonly match = input.required<Match>();
  readonly market = input.required<Market>();

  protected readonly isInPairs = computed(() => inPairs(this.market()));
  /**
   * Runs again when the match or the market changes, and then calls `follow` anew for each
   * selection.
   */
  protected readonly rateButtonsData = computed(() =>
    this.market().selections.map((selection) =>
      this.rateButtons.follow(this.match(), this.market(), selection, this.destroyed),
    ),
  );

  protected onRateButtonClick(position: number): void {
    this.rateButtons.tap(this.match(), this.market(), this.market().selections[position]);
  }
}

/**
 * More than 3 selections are laid out two to a row: 3 selections take 3 rows, 4 take 2, and 5 take
 * 3 because the last row is half full.
 */
const inPairs = ({ selections }: Market): boolean => selections.length > 3;
/** How many rows of odds buttons a market takes. */
export const rowsOf = (market: Market): number =>
  inPairs(market) ? Math.ceil(market.selections.length / 2) : market.selections.length;

/*
 * Fills the odds cells of a match row for the market it is given. Each selection gets a button,
 * with the market's line in front if its type has one; a market without selections gets a single
 * button that asks the parent to open the match. Taps go to the rate button service by position,
 * which works because the buttons' data keeps the order of the selections.
 */
import { Component, DestroyRef, computed, inject, input, output } from '@angular/core';
import { PrimaryMarketTypesService } from '../store/primary-market-types.service';
import { RateButtonService } from '../odds/rate-button.service';
import type { Market } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import { RateButtonComponent } from '../odds/rate-button.component';

/** The odds of one market in a match row. */
@Component({
  selector: 'market-selections',
  imports: [RateButtonComponent],
  host: { class: 'qv-cells' },
  template: `
    @if (rateButtonsData().length) {
      @if (hasLine()) {
        <span class="qv-line-value">{{ market().line }}</span>
      }
      @for (data of rateButtonsData(); track $index) {
        <rate-button [data]="data" (click)="onRateButtonClick($index)" />
      }
    } @else {
      <button type="button" class="qv-btn qv-btn-sm" (click)="openMatch.emit()">Zagraj teraz</button>
    }
  `,
  styles: `
    .qv-line-value {
      place-self: center;
      font-weight: var(--qv-medium);
    }
  `,
})
export class MarketSelectionsComponent {
  private readonly rateButtons = inject(RateButtonService);
  private readonly types = inject(PrimaryMarketTypesService).types;
  private readonly destroyed = inject(DestroyRef);

  readonly match = input.required<Match>();
  readonly market = input.required<Market>();
  /**
   * Carries no value, so the parent must know which match the row belongs to.
   */
  readonly openMatch = output<void>();

  /**
   * A market without a `primaryColumn` is looked up as NaN, which finds no type. The result is
   * then undefined, as it is before the types have loaded, and the row shows no line.
   */
  protected readonly hasLine = computed(() => this.types().get(this.market().primaryColumn ?? NaN)?.hasLine);
  protected readonly rateButtonsData = computed(() =>
    this.market().selections.map((selection) =>
      this.rateButtons.follow(this.match(), this.market(), selection, this.destroyed),
    ),
  );

  protected onRateButtonClick(position: number): void {
    // Reads the selection from the market at the time of the tap, so after an update the tap uses
    // the current selection at that position.
    this.rateButtons.tap(this.match(), this.market(), this.market().selections[position]);
  }
}

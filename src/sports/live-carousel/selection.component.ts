import { Component, DestroyRef, computed, inject, input } from '@angular/core';
import { RateButtonService } from '../../offer/odds/rate-button.service';
import type { Market, Selection } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import { RateButtonComponent } from '../../offer/odds/rate-button.component';

/** One odds button on a live match's card, under its column's title. */
@Component({
  selector: 'selection',
  imports: [RateButtonComponent],
  template: `
    <span class="qv-heads">{{ primaryMarketTypeColumn() }}</span>
    <rate-button [data]="rateButtonData()" (click)="onRateButtonClick()" />
  `,
  styles: `
    :host {
      display: grid;
    }
    /* Keeps the odds in their place while the title is still loading. */
    .qv-heads {
      min-height: 1.25rem;
    }
  `,
})
export class SelectionComponent {
  private readonly rateButtons = inject(RateButtonService);
  private readonly destroyed = inject(DestroyRef);

  readonly primaryMarketTypeColumn = input<string>();
  readonly selection = input.required<Selection>();
  readonly market = input.required<Market>();
  readonly match = input.required<Match>();
  protected readonly rateButtonData = computed(() =>
    this.rateButtons.follow(this.match(), this.market(), this.selection(), this.destroyed),
  );

  protected onRateButtonClick(): void {
    this.rateButtons.tap(this.match(), this.market(), this.selection());
  }
}

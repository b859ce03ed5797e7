/*
 * Draws the head above the odds columns from one `MarketChoice`. Nothing but the reserved height
 * appears until there are options. A type with a line gets an empty first cell, and an empty title
 * gets none, so the titles ["1", "", "2"] give two cells, or three with a line.
 */
import { Component, input } from '@angular/core';
import type { MarketChoice } from './market-select.service';

/** Heading of a list of matches: the market column shown, its titles, and the dialog that offers the others. */
@Component({
  selector: 'market-select-modal',
  host: { class: 'qv-halves' },
  template: `
    @if (choice().options().length) {
      <button type="button" class="qv-chooser" aria-haspopup="dialog">
        <span>{{ choice().selectedType()?.name }}</span>
        <img class="qv-ico qv-ico-sm" src="img/icons/arrow-down-grey.png" alt="" />
      </button>
      <div class="qv-cells qv-heads">
        @if (choice().selectedType()?.hasLine) {
          <span></span>
        }
        @for (title of choice().selectedType()?.columns; track $index) {
          @if (title) {
            <span>{{ title }}</span>
          }
        }
      </div>
    }
  `,
  styles: `
    /* The heading keeps its place while the names are on their way. */
    :host {
      min-height: 2.25rem;
    }
  `,
})
export class MarketSelectModalComponent {
  /**
   * Required, because the template calls it without a fallback.
   */
  readonly choice = input.required<MarketChoice>();
}

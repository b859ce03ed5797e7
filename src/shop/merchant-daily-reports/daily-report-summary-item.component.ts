/*
 * Lays out one line of the report, with the label on the left and the value in bold on the right.
 */
import { Component, input } from '@angular/core';

@Component({
  selector: 'daily-report-summary-item',
  template: `<span class="label">{{ label() }}: </span><b>{{ value() }}</b>`,
  styles: `
    :host {
      display: flex;
      justify-content: space-between;
      align-items: baseline;
      gap: var(--qv-3);
      max-width: 30rem;
    }
    .label {
      color: var(--qv-ink-2);
    }
    .label::first-letter {
      text-transform: uppercase;
    }
    b {
      text-align: right;
    }
  `,
})
export class DailyReportSummaryItemComponent {
  /**
   * Callers can pass this in lower case, because the styles capitalize its first letter.
   */
  readonly label = input.required<string>();
  /**
   * Shown unchanged, so amounts must arrive with their currency.
   */
  readonly value = input.required<string | number>();
}

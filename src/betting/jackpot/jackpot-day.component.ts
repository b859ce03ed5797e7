/*
 * Shows the jackpots of one day under a heading with the date, as a row of cards that scrolls
 * sideways.
 */
import { Component, input } from '@angular/core';
import { DateTextPipe } from '../../ui/pipes/date-text.pipe';
import { JackpotDayButtonComponent } from './jackpot-day-button.component';
import type { JackpotDay } from './jackpot.model';

/**
 * The heading takes its date from the first jackpot, so the list must not be empty;
 * `getJackpotDays` creates a day only together with its first jackpot. Cutting the text to ten
 * characters keeps the date as written: "2018-06-14 23:30:00-11:00" gives 14 June, although it is
 * already 15 June in UTC.
 */
@Component({
  selector: 'jackpot-day',
  imports: [DateTextPipe, JackpotDayButtonComponent],
  host: { class: 'qv-group' },
  template: `
    <h2 class="qv-title">
      <span class="qv-cap">{{ jackpotDay().jackpots[0]!.dateFrom.slice(0, 10) | date: 'EEEE (dd.MM.yyyy)' }}</span>
    </h2>
    <ul>
      <!-- Ids can't be used for tracking, because several jackpots may have the same id. -->
      @for (jackpot of jackpotDay().jackpots; track $index) {
        <li jackpot-day-btn [jackpot]="jackpot"></li>
      }
    </ul>
  `,
  styles: `
    :host {
      display: block;
    }
    ul {
      display: grid;
      grid-auto-flow: column;
      grid-auto-columns: min(18rem, 82%);
      gap: var(--qv-2);
      overflow-x: auto;
      overscroll-behavior-x: contain;
      scroll-snap-type: x mandatory;
      scroll-padding: 0 var(--qv-4);
      scrollbar-width: var(--qv-strip-bar);
      padding: var(--qv-2) var(--qv-4) var(--qv-4);
    }
    li {
      scroll-snap-align: start;
    }
  `,
})
export class JackpotDayComponent {
  readonly jackpotDay = input.required<JackpotDay>();
}

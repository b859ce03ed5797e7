import { DatePipe } from '@angular/common';
import { Component, input, output } from '@angular/core';
import type { Match } from '../../records/match.model';
import { TapOnceDirective } from '../../ui/views/tap-once.directive';

/** A match of the calendar. Its record may name fewer groups than sport, region and league. */
@Component({
  selector: 'div[calendar-item]',
  imports: [DatePipe, TapOnceDirective],
  template: `
    @let participants = match().participants;
    @let sport = match().sportsGroups?.[0];
    <button type="button" appTapOnce (click)="opened.emit()">
      <time [attr.datetime]="match().date">{{ match().date | date: 'HH:mm' }}</time>
      <span class="sport">
        @if (sport?.label) {
          <i class="fs fs-{{ sport?.label }}"></i>
        }
        {{ sport?.name }}
      </span>
      <strong>{{ participants?.home }} - {{ participants?.away }}</strong>
      <span class="league">{{ match().sportsGroups?.[1]?.name }} {{ match().sportsGroups?.[2]?.name }}</span>
    </button>
  `,
  styleUrl: './calendar-item.component.css',
})
export class CalendarItemComponent {
  readonly match = input.required<Match>();
  readonly opened = output<void>();
}

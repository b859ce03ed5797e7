import { DatePipe } from '@angular/common';
import { Component, computed, inject, input, output } from '@angular/core';
import { SingleMatchViewService } from '../../offer/addresses/single-match-view.service';
import type { Match } from '../../records/match.model';
import { LinkOpenDirective } from '../../ui/views/link-open.directive';

/** A match in the calendar of matches. Its league, region or sport may be missing. */
@Component({
  selector: 'div[calendar-item]',
  imports: [DatePipe, LinkOpenDirective],
  template: `
    @let participants = match().participants;
    @let sport = match().sportsGroups?.[0];
    <a [href]="address()" (linkOpen)="opened.emit()">
      <time [attr.datetime]="match().date">{{ match().date | date: 'HH:mm' }}</time>
      <span class="sport">
        @if (sport?.label) {
          <i class="fs fs-{{ sport?.label }}"></i>
        }
        {{ sport?.name }}
      </span>
      <strong>{{ participants?.home }} - {{ participants?.away }}</strong>
      <span class="league">{{ match().sportsGroups?.[1]?.name }} {{ match().sportsGroups?.[2]?.name }}</span>
    </a>
  `,
  styleUrl: './calendar-item.component.css',
})
export class CalendarItemComponent {
  private readonly pages = inject(SingleMatchViewService);
  readonly match = input.required<Match>();
  protected readonly address = computed(() => this.pages.addressOf(this.match()));
  readonly opened = output<void>();
}

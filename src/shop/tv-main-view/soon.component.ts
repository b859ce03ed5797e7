import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { defer, retry, switchMap, timer } from 'rxjs';
import { patience } from '../../core/sportsbook/patience';
import { CalendarService } from '../../offer/store/calendar.service';
import { RELOAD_TIME } from '../tv-shared/follow-offer';
import { SoonItemComponent } from './soon-item.component';

const MATCHES = 5;

/** The matches that start next. */
@Component({
  selector: 'soon',
  imports: [SoonItemComponent],
  template: `
    <header>
      <h2 class="qv-cap">wkrótce</h2>
    </header>
    <ul>
      @for (match of calendar.pagedMatches(); track match.id) {
        <li soon-item [match]="match"></li>
      }
    </ul>
  `,
  styleUrl: './block.css',
})
export class SoonComponent {
  protected readonly calendar = inject(CalendarService);

  constructor() {
    this.calendar.itemsPerPage = MATCHES;
    const read = defer(() => this.calendar.getDayMatches(0)).pipe(retry({ delay: (_, attempt) => patience(attempt) }));
    timer(0, RELOAD_TIME)
      .pipe(
        switchMap(() => read),
        takeUntilDestroyed(),
      )
      .subscribe();
  }
}

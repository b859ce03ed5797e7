import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { defer, map, merge, retry, switchMap, timer } from 'rxjs';
import { backoff } from '../../../core/requests/backoff';
import { ServerClock } from '../../../core/requests/server-clock.service';
import { CalendarService } from '../../../offer/store/calendar.service';
import type { Match } from '../../../records/match.model';
import { RELOAD_TIME, repeatWhile } from '../shared/follow-offer';
import { SoonItemComponent } from './soon-item.component';

const MATCHES = 5;
const CLOCK_TIME = 5000;

/** The next matches to start. */
@Component({
  selector: 'soon',
  imports: [SoonItemComponent],
  template: `
    <header>
      <h2 class="qv-cap">wkrótce</h2>
    </header>
    <ul>
      @for (match of matches(); track match.id) {
        <li soon-item [match]="match"></li>
      }
    </ul>
  `,
  styleUrl: './block.css',
})
export class SoonComponent {
  private readonly clock = inject(ServerClock);
  private readonly coming = signal<readonly Match[]>([]);
  private readonly now = toSignal(merge(timer(0, CLOCK_TIME), this.clock.corrected).pipe(map(() => this.clock.now())), {
    initialValue: this.clock.now(),
  });
  /** The next matches, without those that have already started. */
  protected readonly matches = computed(() =>
    this.coming()
      .filter(({ date }) => Date.parse(date) > this.now())
      .slice(0, MATCHES),
  );

  constructor() {
    const calendar = inject(CalendarService);
    calendar.itemsPerPage = MATCHES;
    const read = defer(() => readComing(calendar, this.clock)).pipe(
      retry({ delay: (_, attempt) => backoff(attempt) }),
      repeatWhile(() => this.matches().length < MATCHES),
    );
    merge(timer(0, RELOAD_TIME), this.clock.corrected)
      .pipe(
        switchMap(() => read),
        takeUntilDestroyed(),
      )
      .subscribe((matches) => this.coming.set(matches));
  }
}

/**
 * Loads the calendar in blocks until there are enough upcoming matches. The first block may contain none, because the
 * calendar also lists matches that have just started.
 */
async function readComing(calendar: CalendarService, clock: ServerClock): Promise<Match[]> {
  await calendar.getDayMatches(0);
  const coming: Match[] = [];
  for (let page = 0; ;) {
    coming.push(...calendar.matches.filter(({ date }) => Date.parse(date) > clock.now()));
    page += calendar.rangeSize / MATCHES;
    if (coming.length >= MATCHES || page * MATCHES >= calendar.totalItemsCount) return coming;
    await calendar.getPage(page);
  }
}

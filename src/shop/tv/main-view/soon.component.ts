import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { defer, map, retry, switchMap, timer } from 'rxjs';
import { patience } from '../../../core/requests/patience';
import { CalendarService } from '../../../offer/store/calendar.service';
import type { Match } from '../../../records/match.model';
import { RELOAD_TIME, repeatWhile } from '../shared/follow-offer';
import { SoonItemComponent } from './soon-item.component';

const MATCHES = 5;
const CLOCK_TIME = 5000;

/** The matches that start next. */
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
  private readonly coming = signal<readonly Match[]>([]);
  private readonly now = toSignal(timer(0, CLOCK_TIME).pipe(map(() => Date.now())), { initialValue: Date.now() });
  /** Matches start between two reads. */
  protected readonly matches = computed(() =>
    this.coming()
      .filter(({ date }) => Date.parse(date) > this.now())
      .slice(0, MATCHES),
  );

  constructor() {
    const calendar = inject(CalendarService);
    calendar.itemsPerPage = MATCHES;
    const read = defer(() => readComing(calendar)).pipe(
      retry({ delay: (_, attempt) => patience(attempt) }),
      repeatWhile(() => this.matches().length < MATCHES),
    );
    timer(0, RELOAD_TIME)
      .pipe(
        switchMap(() => read),
        takeUntilDestroyed(),
      )
      .subscribe((matches) => this.coming.set(matches));
  }
}

/** The calendar begins some minutes ago: when a whole league has just kicked off, its first block has nothing to come. */
async function readComing(calendar: CalendarService): Promise<Match[]> {
  await calendar.getDayMatches(0);
  const coming: Match[] = [];
  for (let page = 0; ;) {
    coming.push(...calendar.matches.filter(({ date }) => Date.parse(date) > Date.now()));
    page += calendar.rangeSize / MATCHES;
    if (coming.length >= MATCHES || page * MATCHES >= calendar.totalItemsCount) return coming;
    await calendar.getPage(page);
  }
}

import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { differenceInCalendarDays, startOfDay } from 'date-fns';
import { Subject } from 'rxjs';
import { onAppResume } from '../../core/live/on-app-resume';
import { reading } from '../../core/requests/loaded';
import { ServerClock } from '../../core/requests/server-clock.service';
import { SelectFilterService } from '../../ui/lists/select-filter.service';
import { CalendarService } from '../../offer/store/calendar.service';
import { PaginationComponent } from '../../ui/pagination/pagination.component';
import type { Match } from '../../records/match.model';
import { LoadingStateComponent } from '../../ui/views/loading-state.component';
import { SingleMatchViewService } from '../../offer/addresses/single-match-view.service';
import { keptChoice } from '../../session/navigation/page-memory.service';
import { CalendarDayButtonComponent } from './calendar-day-button.component';
import { CalendarItemComponent } from './calendar-item.component';

/** The matches of today or one of the next seven days, page by page. */
@Component({
  selector: 'calendar',
  imports: [CalendarDayButtonComponent, CalendarItemComponent, LoadingStateComponent, PaginationComponent],
  template: `
    <ul class="nav qv-strip">
      @for (day of calendar.days; track day) {
        @let isActive = day === calendar.currentDay();
        <li
          calendar-day-button
          [index]="day"
          [today]="today()"
          [class.active]="isActive"
          [class.is-active]="isActive"
          (chosen)="setDay(day)"
        ></li>
      }
    </ul>
    <section class="qv-group">
      <loading-state [of]="answer.state()" [isEmpty]="!calendar.pagedMatches().length" (retry)="answer.reload()">
        Lista jest pusta
      </loading-state>
      @for (match of calendar.pagedMatches(); track match.id) {
        <div calendar-item [match]="match" (opened)="openMatch(match)"></div>
      }
      @if (calendar.totalItemsCount) {
        <pagination
          [itemCount]="calendar.totalItemsCount"
          [itemsPerPage]="eventsPerPage"
          [currentPage]="page()"
          (page)="changePage($event)"
        />
      }
    </section>
  `,
})
export class CalendarComponent {
  protected readonly calendar = inject(CalendarService);
  private readonly clock = inject(ServerClock);
  private readonly matchPages = inject(SingleMatchViewService);
  private readonly day = keptChoice('day', 0);
  protected readonly page = keptChoice('page', 0);
  protected readonly today = signal(this.startOfToday());

  protected readonly eventsPerPage = inject(ActivatedRoute).snapshot.data['eventsPerPage'] as number;
  /** Each emitted function loads the matches of a day, or one page of them, into `CalendarService`. */
  private readonly requests = new Subject<() => Promise<void>>();
  protected readonly answer = reading({ params: this.requests, read: (request) => request(), retry: true });

  constructor() {
    this.calendar.itemsPerPage = this.eventsPerPage;
    const [day, page] = [this.day(), this.page()];
    this.restart(() => this.calendar.setDay(day, page), page);
    onAppResume(() => this.refresh());
    this.clock.corrected.pipe(takeUntilDestroyed()).subscribe(() => {
      // After a correction of the app's clock, the same button stays selected, but it may show another date.
      this.today.set(this.startOfToday());
      this.refresh();
    });
    inject(SelectFilterService)
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ name, data }) => {
        this.calendar.filters[name] = data;
        this.restart(() => this.calendar.filter());
      });
  }

  /** Opens the day that the pressed button shows, even if midnight has passed since the button was rendered. */
  protected setDay(position: number, page = 0): void {
    const day = Math.max(0, position - differenceInCalendarDays(this.clock.now(), this.today()));
    this.today.set(this.startOfToday());
    this.day.set(day);
    this.restart(() => this.calendar.setDay(day, page), page);
  }

  private refresh(): void {
    const isSameDay = this.today() === this.startOfToday();
    this.setDay(this.day(), isSameDay ? this.page() : 0);
  }

  protected changePage(page: number): void {
    // While the matches of a new day or filter are loading, the page buttons still belong to the old list. A press then
    // loads the new list's first page.
    if (this.calendar.isDirty) this.restart(() => this.calendar.filter());
    else {
      this.page.set(page);
      this.requests.next(() => this.calendar.getPage(page));
    }
  }

  protected openMatch(match: Match): void {
    this.matchPages.openMatch(match);
  }

  private startOfToday(): number {
    return +startOfDay(this.clock.now());
  }

  private restart(request: () => Promise<void>, page = 0): void {
    this.page.set(page);
    this.requests.next(request);
  }
}

import { Component, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { SelectFilterService } from '../../ui/lists/select-filter.service';
import { CalendarService } from '../../offer/store/calendar.service';
import { PaginationComponent } from '../../ui/pagination/pagination.component';
import type { Match } from '../../records/match.model';
import { PreloaderComponent } from '../../ui/views/preloader.component';
import { SingleMatchViewService } from '../../offer/addresses/single-match-view.service';
import { CalendarDayButtonComponent } from './calendar-day-button.component';
import { CalendarItemComponent } from './calendar-item.component';

/** The matches of today or one of the next seven days, page by page. */
@Component({
  selector: 'calendar',
  imports: [CalendarDayButtonComponent, CalendarItemComponent, PaginationComponent, PreloaderComponent],
  template: `
    <ul class="nav qv-strip">
      @for (day of calendar.days; track day) {
        @let isActive = day === calendar.currentDay();
        <li
          calendar-day-button
          [index]="day"
          [class.active]="isActive"
          [class.is-active]="isActive"
          (chosen)="setDay(day)"
        ></li>
      }
    </ul>
    @if (hasFailed()) {
      <p class="qv-banner is-error" role="alert">Problemy z połączeniem</p>
    }
    <section class="qv-group">
      @for (match of calendar.pagedMatches(); track match.id) {
        <div calendar-item [match]="match" (opened)="openMatch(match)"></div>
      } @empty {
        @if (!hasFailed()) {
          <preloader [isLoading]="isLoading()" [isEmpty]="true">Lista jest pusta</preloader>
        }
      }
      @if (calendar.totalItemsCount) {
        <pagination [itemCount]="calendar.totalItemsCount" [itemsPerPage]="eventsPerPage" (page)="changePage($event)" />
      }
    </section>
  `,
  styles: `
    .qv-banner {
      margin: var(--qv-4);
    }
  `,
})
export class CalendarComponent {
  protected readonly calendar = inject(CalendarService);
  private readonly matchPages = inject(SingleMatchViewService);
  private readonly pager = viewChild(PaginationComponent);

  protected readonly eventsPerPage = inject(ActivatedRoute).snapshot.data['eventsPerPage'] as number;
  protected readonly isLoading = signal(false);
  protected readonly hasFailed = signal(false);
  private lastRequest = 0;

  constructor() {
    this.calendar.itemsPerPage = this.eventsPerPage;
    this.setDay(0);
    inject(SelectFilterService)
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ name, data }) => {
        this.calendar.filters[name] = data;
        this.startAnew(this.calendar.filter());
      });
  }

  protected setDay(day: number): void {
    this.startAnew(this.calendar.setDay(day));
  }

  protected changePage(page: number): void {
    // The pages offered are still those of the day before, whose answer hasn't come yet or never will.
    if (this.calendar.isDirty) this.startAnew(this.calendar.filter());
    else void this.load(this.calendar.getPage(page));
  }

  protected openMatch(match: Match): void {
    this.matchPages.openMatch(match);
  }

  /** Another day or filter: the pager goes back to its first page even when the number of matches stays the same. */
  private startAnew(answer: Promise<void>): void {
    const pages = this.pager()?.paginationService;
    pages?.setPages(pages.totalPages);
    void this.load(answer);
  }

  private async load(answer: Promise<void>): Promise<void> {
    const request = ++this.lastRequest;
    this.isLoading.set(true);
    const hasFailed = await answer.then(
      () => false,
      () => true,
    );
    if (request !== this.lastRequest) return;
    this.isLoading.set(false);
    this.hasFailed.set(hasFailed);
  }
}

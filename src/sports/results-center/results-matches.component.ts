/*
 * Loads and shows the settled matches of the sport in the address. Changes of the route, the date
 * filter, the page and a return to the app all end in a function sent through one stream, which
 * fetches the matches into the results service. That service holds the sport, type and dates of
 * the query, so they must be set before a request is sent. It also holds the matches, which can
 * outlast this component.
 */
import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { Subject } from 'rxjs';
import { onAppResume } from '../../core/live/on-app-resume';
import { reading } from '../../core/requests/loaded';
import { namePage } from '../../offer/addresses/page-name';
import { ResultsService } from '../../offer/store/results.service';
import { SportsGroupsService } from '../../offer/store/sports-groups.service';
import { MyBetsFiltersService } from '../../ui/lists/my-bets-filters.service';
import { keptChoice } from '../../session/navigation/page-memory.service';
import { ResultsMatchesItemComponent } from './results-matches-item.component';
import { ResultsTableComponent } from './results-table.component';

/** The settled matches of one sport. */
@Component({
  selector: 'results-matches',
  imports: [ResultsMatchesItemComponent, ResultsTableComponent],
  templateUrl: './results-matches.component.html',
})
export class ResultsMatchesComponent {
  protected readonly results = inject(ResultsService);
  protected readonly page = keptChoice('page', 0);

  protected readonly sport = signal({ id: 0, slug: '' });
  protected readonly type = signal<string | undefined>(undefined);
  /** Each emitted function loads a page of settled matches into `ResultsService`. */
  private readonly requests = new Subject<() => Promise<void>>();
  /**
   * Set up before the constructor sends the first request, because a Subject doesn't keep values
   * for later subscribers.
   */
  protected readonly answer = reading({ params: this.requests, read: (request) => request(), retry: true });

  constructor() {
    const route = inject(ActivatedRoute);
    // The remembered page applies only to the first sport opened. Later changes of the parameters
    // reuse this component and start at page 0.
    let page = this.page();
    route.params.pipe(takeUntilDestroyed()).subscribe(({ id, sportsGroupName }) => {
      this.openSport(Number(id), route.snapshot.data['type'] as string | undefined, page);
      page = 0;
      this.sport.set({ id: Number(id), slug: sportsGroupName as string });
    });
    const sports = toSignal(inject(SportsGroupsService).getFlattenedData());
    const virtualSports = toSignal(this.results.getVirtualSportsGroups());
    // The lists of sports may arrive later than the address. Until then the name is undefined.
    namePage(
      () => (this.type() === 'virtual' ? virtualSports : sports)()?.find(({ id }) => id === this.sport().id)?.name,
    );
    // Keeps the user on the current page, while a new filter goes back to the first.
    onAppResume(() => this.reload(this.page()));
    inject(MyBetsFiltersService)
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ isApiFilter, filteredObject }) => {
        // Other messages of the shared filter service don't concern the request to the server.
        if (!isApiFilter) return;
        this.results.matchesDateFrom = toTimestamp(filteredObject?.dateFromValue);
        this.results.matchesDateTo = toTimestamp(filteredObject?.dateToValue);
        this.reload();
      });
  }

  /**
   * Only changes the page within the current query; the sport, type and dates stay as they are.
   */
  protected showPage(page: number): void {
    this.page.set(page);
    this.requests.next(() => this.results.getMatchesPage(page));
  }

  private openSport(id: number, type: string | undefined, page: number): void {
    // Removes the matches of the previous sport, which must not appear under this sport's name.
    if (id !== this.results.sportsGroupId || type !== this.results.groupType) this.results.pagedMatches.set([]);
    this.results.sportsGroupId = id;
    this.results.groupType = type;
    this.type.set(type);
    // Dates chosen for another sport, or during an earlier visit, must not limit this request.
    this.results.matchesDateFrom = this.results.matchesDateTo = '';
    this.reload(page);
  }

  private reload(page = 0): void {
    this.page.set(page);
    this.requests.next(() => this.results.getAllMatches(true, page));
  }
}

/**
 * Converts a date from the results filter to the server's format. An empty or invalid date means that there is no
 * limit.
 */
function toTimestamp(value?: string): string {
  // A missing value also gives an invalid date. The check must come first, because toISOString
  // throws for such dates. "2027-03-01T00:00:00Z" becomes "2027-03-01T00:00:00.000Z", and
  // "wczoraj" becomes an empty text.
  const date = new Date(value ?? '');
  return Number.isNaN(date.getTime()) ? '' : date.toISOString();
}

import { Component, inject, signal } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { Subject } from 'rxjs';
import { onAppResume } from '../../core/live/on-app-resume';
import { reading } from '../../core/requests/loaded';
import { namePage } from '../../offer/addresses/page-name';
import { ResultsService } from '../../offer/store/results.service';
import { MyBetsFiltersService } from '../../ui/lists/my-bets-filters.service';
import { ResultsSelectionsItemComponent } from './results-selections-item.component';
import { ResultsTableComponent } from './results-table.component';

/** How the selections of one match were settled. */
@Component({
  selector: 'results-selections',
  imports: [ResultsSelectionsItemComponent, ResultsTableComponent],
  templateUrl: './results-selections.component.html',
})
export class ResultsSelectionsComponent {
  protected readonly results = inject(ResultsService);
  protected readonly type: string | undefined;
  protected readonly match: string;
  protected readonly page = signal(0);
  /** Each emitted function loads a page of this match's results into `ResultsService`. */
  private readonly requests = new Subject<() => Promise<void>>();
  protected readonly answer = reading({ params: this.requests, read: (request) => request(), retry: true });

  constructor() {
    const { params, data } = inject(ActivatedRoute).snapshot;
    inject(MyBetsFiltersService).hide();
    this.type = this.results.groupType = data['type'] as string | undefined;
    this.results.sportsGroupId = Number(params['groupId']);
    this.results.matchId = Number(params['matchId']);
    // The server's results don't contain the match's name. The previous page passes the name in the navigation's state,
    // which survives a reload of the page.
    const router = inject(Router);
    const { state } = (router.currentNavigation() ?? router.lastSuccessfulNavigation())?.extras ?? {};
    this.match = (state?.['match'] as string | undefined) ?? wordsOf(params['matchName'] as string);
    namePage(() => this.match);
    this.reload();
    onAppResume(() => this.reload());
  }

  protected showPage(page: number): void {
    this.page.set(page);
    this.requests.next(() => this.results.getSelectionsPage(page));
  }

  private reload(): void {
    const page = this.page();
    this.requests.next(() => this.results.getAllSelections(true, page));
  }
}

/**
 * Derives the match's name from the page's address, for players who have opened the page through a link. The address
 * contains "-" if the match has no name.
 */
const wordsOf = (address: string): string =>
  address
    .replace(/^-$/, '')
    .split('-vs-')
    .map((side) => side.replace(/(^|[\s-])\p{L}/gu, (start) => start.toUpperCase()))
    .join(' vs ');

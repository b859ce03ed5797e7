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
  /** Functions that read the results of this match, the whole list or one page. `ResultsService` keeps the results. */
  private readonly requests = new Subject<() => Promise<void>>();
  protected readonly answer = reading({ params: this.requests, read: (request) => request(), retry: true });

  constructor() {
    const { params, data } = inject(ActivatedRoute).snapshot;
    inject(MyBetsFiltersService).hide();
    this.type = this.results.groupType = data['type'] as string | undefined;
    this.results.sportsGroupId = Number(params['groupId']);
    this.results.matchId = Number(params['matchId']);
    // The server's results don't contain the name of their match. The previous page passes the name on, and the
    // browser's history keeps it when the page is reloaded.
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
 * The match's name as the page's address spells it, for players who opened the page through a link. A single hyphen
 * means that there is no name.
 */
const wordsOf = (address: string): string =>
  address
    .replace(/^-$/, '')
    .split('-vs-')
    .map((side) => side.replace(/(^|[\s-])\p{L}/gu, (start) => start.toUpperCase()))
    .join(' vs ');

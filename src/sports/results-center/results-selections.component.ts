import { Component, ViewEncapsulation, inject, signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { ResultsService } from '../../offer/store/results.service';
import { MyBetsFiltersService } from '../../ui/lists/my-bets-filters.service';
import { PaginationComponent } from '../../ui/pagination/pagination.component';
import { PreloaderComponent } from '../../ui/views/preloader.component';
import { ResultsSelectionsItemComponent } from './results-selections-item.component';

/** How the selections of one match were settled. */
@Component({
  selector: 'results-selections',
  imports: [PaginationComponent, PreloaderComponent, ResultsSelectionsItemComponent],
  templateUrl: './results-selections.component.html',
  styleUrl: './results-table.css',
  // The rows are components of their own.
  encapsulation: ViewEncapsulation.None,
})
export class ResultsSelectionsComponent {
  protected readonly results = inject(ResultsService);
  protected readonly type: string | undefined;
  protected readonly hasFailed = signal(false);

  constructor() {
    const { params, data } = inject(ActivatedRoute).snapshot;
    inject(MyBetsFiltersService).hide();
    this.type = this.results.groupType = data['type'] as string | undefined;
    this.results.sportsGroupId = Number(params['groupId']);
    this.results.matchId = Number(params['matchId']);
    this.load(this.results.getAllSelections(true));
  }

  protected showPage(page: number): void {
    this.load(this.results.getSelectionsPage(page));
  }

  private load(answer: Promise<void>): void {
    this.hasFailed.set(false);
    answer.catch(() => this.hasFailed.set(true));
  }
}

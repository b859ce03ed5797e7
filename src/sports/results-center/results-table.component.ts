import { Component, ViewEncapsulation, inject, input, output } from '@angular/core';
import type { Reading } from '../../core/requests/loaded';
import { ResultsService } from '../../offer/store/results.service';
import { PaginationComponent } from '../../ui/pagination/pagination.component';
import { LoadingStateComponent } from '../../ui/views/loading-state.component';

@Component({
  selector: 'results-table',
  imports: [LoadingStateComponent, PaginationComponent],
  template: `
    <loading-state [of]="answer().state()" [isEmpty]="isEmpty()" (retry)="answer().reload()">
      Lista jest pusta
    </loading-state>
    @if (!isEmpty()) {
      <table class="results-table">
        <thead>
          <tr>
            <ng-content select="th" />
          </tr>
        </thead>
        <tbody>
          <ng-content />
        </tbody>
      </table>
    }
    <pagination
      [itemCount]="results.totalItemsCount"
      [itemsPerPage]="results.itemsPerPage ?? 0"
      [currentPage]="page()"
      (page)="chosen.emit($event)"
    />
  `,
  styleUrl: './results-table.component.css',
  // The table's styles must reach its rows, which are components of their own.
  encapsulation: ViewEncapsulation.None,
})
export class ResultsTableComponent {
  protected readonly results = inject(ResultsService);
  readonly answer = input.required<Reading<unknown>>();
  readonly isEmpty = input.required<boolean>();
  readonly page = input.required<number>();
  readonly chosen = output<number>();
}

import { Component, effect, inject, input } from '@angular/core';
import { outputFromObservable } from '@angular/core/rxjs-interop';
import { map } from 'rxjs';
import { PaginationService } from '../lists/pagination.service';
import { PaginationButtonComponent } from './pagination-button.component';

@Component({
  selector: 'pagination',
  imports: [PaginationButtonComponent],
  providers: [PaginationService],
  template: `
    @if (itemCount() && paginationService.totalPages > 1) {
      <nav class="qv-pager" aria-label="Strony">
        <pagination-button
          content="prev"
          [cssClass]="current === 0 ? 'disabled' : ''"
          (click)="paginationService.setPage(current - 1)"
        />
        @for (index of shownPages; track $index) {
          @if (index === undefined) {
            <pagination-button content="..." />
          } @else {
            <pagination-button
              [content]="index + 1"
              [cssClass]="index === current ? 'is-active' : ''"
              (click)="paginationService.setPage(index)"
            />
          }
        }
        <pagination-button
          content="next"
          [cssClass]="current === paginationService.totalPages - 1 ? 'disabled' : ''"
          (click)="paginationService.setPage(current + 1)"
        />
      </nav>
    }
  `,
})
export class PaginationComponent {
  readonly paginationService = inject(PaginationService);
  /** Number of items in the whole list. */
  readonly itemCount = input(0);
  readonly itemsPerPage = input(0);
  /** Index of the page to highlight, counted from 0. By default, the page that the user chose last is highlighted. */
  readonly currentPage = input<number>();
  /** Emits the index of the page that the user chooses, counted from 0. */
  readonly page = outputFromObservable(this.paginationService.getMessage().pipe(map(Number)));

  constructor() {
    effect(() => {
      const [items, perPage, shown] = [this.itemCount(), this.itemsPerPage(), this.currentPage()];
      if (items && perPage) this.paginationService.setPages(items / perPage);
      if (shown !== undefined) this.paginationService.showPage(shown);
    });
  }

  protected get current(): number {
    return this.paginationService.currentPage;
  }

  /** Indices of the pages that have a button. `undefined` stands for the gap between the two groups of buttons. */
  protected get shownPages(): (number | undefined)[] {
    const { pages, pagesLeft, leftOffset, pagesRight, rightOffset, totalPages, MAX_PAGES } = this.paginationService;
    if (totalPages <= MAX_PAGES) return pages.map((_, at) => at);
    return [...pagesLeft.map((_, at) => at + leftOffset), undefined, ...pagesRight.map((_, at) => at + rightOffset)];
  }
}

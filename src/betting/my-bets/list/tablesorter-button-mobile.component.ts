import { Component, computed, input, model } from '@angular/core';

/** A column header that sorts the table: ascending at first, and the other way round at each further tap. */
@Component({
  selector: 'div[tablesorter-button-mobile]',
  template: `
    <button
      type="button"
      [class.headerSortUp]="order() === 'ascending'"
      [class.headerSortDown]="order() === 'descending'"
      (click)="onClick()"
    >
      <span class="qv-cap"><ng-content /></span>
      @if (order(); as order) {
        <span class="order">{{ order === 'ascending' ? 'rosnąco' : 'malejąco' }}</span>
      }
    </button>
  `,
  styles: `
    button {
      position: relative;
    }
    /* The word for the sort order is for screen readers only: in the last column its width would widen the page. */
    .order {
      position: absolute;
      width: 1px;
      height: 1px;
      overflow: hidden;
      clip-path: inset(50%);
    }
  `,
})
export class TablesorterButtonMobileComponent {
  /** The name that this column has in `sort`. */
  readonly value = input.required<string>();
  /** Name of the column that the table is sorted by, with "-" before it for descending order. */
  readonly sort = model('');
  /** Whether the next tap sorts this column in descending order. Kept while the table is sorted by other columns. */
  private isDescending = false;

  protected readonly order = computed(() => {
    if (this.sort() === this.value()) return 'ascending';
    return this.sort() === `-${this.value()}` ? 'descending' : undefined;
  });

  protected onClick(): void {
    if (this.order()) this.isDescending = this.order() === 'ascending';
    this.sort.set(`${this.isDescending ? '-' : ''}${this.value()}`);
    this.isDescending = !this.isDescending;
  }
}

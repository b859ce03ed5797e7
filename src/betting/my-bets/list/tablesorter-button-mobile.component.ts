import { Component, computed, input, model } from '@angular/core';

/**
 * A column header that sorts the table. The first tap sorts in ascending order, and each further tap reverses the
 * order.
 */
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
    /* Visually hidden text that tells screen readers the sort order. */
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
  /** Name of this column, as used in `sort`. */
  readonly value = input.required<string>();
  /** Name of the column that the table is sorted by. A leading "-" means descending order. */
  readonly sort = model('');
  /** Whether the next tap on this column sorts in descending order. */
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

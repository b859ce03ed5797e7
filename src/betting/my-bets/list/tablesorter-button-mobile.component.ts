import { Component, computed, input, model } from '@angular/core';

/** A column's title that sorts the table: first by rising values, and the other way round at each further tap. */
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
    /* The word for the order is only read out: in the last column its own width would widen the page. */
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
  /** The column's key. */
  readonly value = input.required<string>();
  /** Key that the table is sorted by, with "-" before it for falling values. */
  readonly sort = model('');
  /** The order that this column's next tap sorts by: each column remembers its own, whatever was sorted by since. */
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

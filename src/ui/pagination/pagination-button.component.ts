import { Component, computed, input } from '@angular/core';

const ARROWS: Partial<Record<string, { icon: string; name: string }>> = {
  prev: { icon: 'arrow-left-black', name: 'Poprzednia strona' },
  next: { icon: 'arrow-right-black', name: 'Następna strona' },
};

/** One element of the pagination bar: an arrow, a page's number or a gap. */
@Component({
  selector: 'pagination-button',
  host: { '[class]': 'cssClass()', '[class.is-arrow]': '!!arrow()' },
  template: `
    @if (arrow(); as arrow) {
      <button type="button" [attr.aria-label]="arrow.name" [attr.aria-disabled]="cssClass() === 'disabled'">
        <img class="qv-ico qv-ico-sm" src="img/icons/{{ arrow.icon }}.png" alt="" />
      </button>
    } @else if (content() === '...') {
      ...
    } @else {
      <button type="button" [attr.aria-current]="cssClass() === 'is-active' ? 'page' : null">{{ content() }}</button>
    }
  `,
  styles: `
    button {
      display: grid;
      place-items: center;
      width: 100%;
      height: 100%;
    }
  `,
})
export class PaginationButtonComponent {
  /** "prev", "next", "..." or a page's number, counted from 1. */
  readonly content = input.required<string | number>();
  readonly cssClass = input<'is-active' | 'disabled' | ''>('');
  protected readonly arrow = computed(() => ARROWS[this.content()]);
}

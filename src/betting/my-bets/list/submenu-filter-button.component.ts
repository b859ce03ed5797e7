import { Component, inject, input } from '@angular/core';
import { MyBetsFiltersService } from '../../../ui/lists/my-bets-filters.service';

/** A tab that filters the list of coupons by status. */
@Component({
  selector: 'li[submenu-filter-button]',
  host: { '[class.is-active]': 'isActive()' },
  template: `
    <button type="button" [attr.aria-pressed]="isActive()" (click)="filters.statusFilter({ statusValue: value() })">
      <span class="qv-cap">{{ label() }}</span>
    </button>
  `,
})
export class SubmenuFilterButtonComponent {
  protected readonly filters = inject(MyBetsFiltersService);
  readonly label = input.required<string>();
  readonly value = input.required<string>();
  readonly isActive = input(false);
}

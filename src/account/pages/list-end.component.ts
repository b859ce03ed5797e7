import { Component, input } from '@angular/core';
import { PaginationComponent } from '../../ui/pagination/pagination.component';
import { PlayerListStateComponent } from './player-list-state.component';
import type { PlayerPages } from './player-pages';

/**
 * The footer of a list of payments or bonuses. It contains the pagination, or a message if the list is loading, empty
 * or failed.
 */
@Component({
  selector: 'list-end',
  imports: [PaginationComponent, PlayerListStateComponent],
  template: `
    @let list = of();
    <player-list-state [of]="list.state()" [isEmpty]="!list.rows()?.length" (retry)="list.reload()">
      <ng-content />
    </player-list-state>
    @if (list.rows()?.length) {
      <pagination
        [itemCount]="list.count()"
        [itemsPerPage]="list.perPage()"
        [currentPage]="list.shown()"
        (page)="list.choose($event)"
      />
    }
  `,
})
export class ListEndComponent {
  readonly of = input.required<PlayerPages<unknown>>();
}

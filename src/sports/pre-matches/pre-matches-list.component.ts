/*
 * Shows the time filters and, below them, the matches of the league whose id is in the address.
 * The filters stand outside the loop, so they stay when only the league changes, while the matches
 * list is created anew.
 */
import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { map } from 'rxjs';
import { MatchesListComponent } from '../../offer/matches-list/matches-list.component';
import { TimeFiltersComponent } from '../../offer/time-filters/time-filters.component';

/** The upcoming matches of one league. */
@Component({
  selector: 'pre-matches-list',
  imports: [MatchesListComponent, TimeFiltersComponent],
  template: `
    <time-filters />
    <section>
      <!-- Each league needs a new list. Otherwise a league without matches would still show those of the previous
           league. -->
      @for (id of sportsGroupsId(); track id) {
        <matches-list [sportsGroupsId]="[id]" [showMatchLeague]="false" />
      }
    </section>
  `,
})
export class PreMatchesListComponent {
  /**
   * The id is wrapped in an array because the loop tracks its items by value: going from [7] to
   * [8] removes one list and creates another.
   */
  protected readonly sportsGroupsId = toSignal(
    inject(ActivatedRoute).params.pipe(map(({ id }) => [parseInt(id as string, 10)])),
  );
}

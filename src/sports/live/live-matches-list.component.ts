/*
 * Shows the live matches of the sport whose id is in the address. The route parameter becomes a
 * list of at most one id, and the template creates a matches list for it.
 */
import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { map } from 'rxjs';
import { MatchesListComponent } from '../../offer/matches-list/matches-list.component';

/** The live matches of one sport. */
@Component({
  selector: 'live-matches-list',
  imports: [MatchesListComponent],
  template: `
    <!-- Each sport needs a new list. Otherwise, a sport without matches would still show those of the previous
         sport. -->
    @for (id of sportGroupId(); track id) {
      <matches-list [sportsGroupsId]="[id]" [live]="true" sortBy="league" />
    }
  `,
})
export class LiveMatchesListComponent {
  /**
   * An id that is not a number, or is 0, leaves the list empty, so no matches list is created.
   */
  protected readonly sportGroupId = toSignal(
    inject(ActivatedRoute).params.pipe(map(({ id }) => [parseInt(id as string, 10)].filter(Boolean))),
  );
}

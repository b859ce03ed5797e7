import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { map } from 'rxjs';
import { MatchesListComponent } from '../../offer/matches-list/matches-list.component';

/** The matches of one sport that are in play. */
@Component({
  selector: 'live-matches-list',
  imports: [MatchesListComponent],
  template: `
    <!-- A new list for every sport, or a sport without matches would still show the previous sport's. -->
    @for (id of sportGroupId(); track id) {
      <matches-list [sportsGroupsId]="[id]" [live]="true" sortBy="league" />
    }
  `,
})
export class LiveMatchesListComponent {
  protected readonly sportGroupId = toSignal(
    inject(ActivatedRoute).params.pipe(map(({ id }) => [parseInt(id as string, 10)].filter(Boolean))),
  );
}

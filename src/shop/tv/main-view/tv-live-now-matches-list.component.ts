import { Component, computed, input } from '@angular/core';
import { duplicatedMatches } from '../matches-list/pages';
import { TvMatchItemComponent } from '../matches-list/tv-match-item.component';
import { followOffer } from '../shared/follow-offer';
import { TvSlideWrapperComponent } from '../shared/tv-slide-wrapper.component';

/** The top live matches on a shop's main screen. If they don't fit, they are shown page by page. */
@Component({
  selector: '[tv-live-now-matches-list]',
  imports: [TvMatchItemComponent, TvSlideWrapperComponent],
  template: `
    @if (matches().length > numberOfElementsPerSlide()) {
      <div tv-slide-wrapper [numberOfElementsPerSlide]="numberOfElementsPerSlide()" [matchesCount]="matches().length">
        <ul>
          @for (row of pagedRows(); track row.key) {
            <li tv-match-item [match]="row.match" [live]="true"></li>
          }
        </ul>
      </div>
    } @else {
      <ul>
        @for (match of matches(); track match.id) {
          <li tv-match-item [match]="match" [live]="true"></li>
        }
      </ul>
    }
  `,
  styles: `
    ul {
      display: grid;
      grid-template-columns: var(--tv-columns);
      column-gap: 1.25rem;
      padding: 0 1.25rem;
    }
  `,
})
export class TvLiveNowMatchesListComponent {
  readonly limit = input.required<number>();
  readonly numberOfElementsPerSlide = input.required<number>();

  readonly matches = followOffer(() => ({ live: true, top: true, limit: this.limit() })).matches;
  protected readonly pagedRows = computed(() => duplicatedMatches(this.matches(), this.numberOfElementsPerSlide()));
}

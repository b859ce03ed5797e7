import { Component, computed, inject, input } from '@angular/core';
import { MatchesListSortBy } from '../../../offer/matches-list/matches-list-sort-by';
import { SortMatchesService } from '../../../offer/store/sort-matches.service';
import { followOffer } from '../shared/follow-offer';
import { TvType } from '../shared/tv-type';
import { TvConferenceViewSlideWrapperComponent } from './tv-conference-view-slide-wrapper.component';
import { TvMatchesGroupComponent } from './tv-matches-group.component';

/** Number of sports that fit on the screen. If there are more, their column scrolls. */
const MOST_STANDING_GROUPS = 2;

@Component({
  selector: '[tv-matches-list]',
  imports: [TvConferenceViewSlideWrapperComponent, TvMatchesGroupComponent],
  template: `
    <div tv-conference-view-slide-wrapper [isMoving]="isMoving()">
      @for (copy of isMoving() ? [0, 1] : [0]; track copy) {
        @for (group of shownGroups(); track group.id) {
          <tv-matches-group
            [matches]="group.matches"
            [headersVisible]="headersVisible()"
            [live]="live()"
            [sortByRank]="live()"
            [numberOfElementsPerSlide]="numberOfElementsPerSlide()"
            [tvType]="tvType()"
          >
            <i class="fs fs-{{ group.label }}"></i> {{ group.name }}
          </tv-matches-group>
        }
      }
    </div>
  `,
})
export class TvMatchesListComponent {
  private readonly sorting = inject(SortMatchesService);

  readonly live = input(false);
  readonly top = input(false);
  readonly limit = input<number>();
  readonly sortBy = input<MatchesListSortBy>();
  /** Labels of the groups to show, such as "top". An empty list shows all groups. */
  readonly showGroups = input<readonly string[]>([]);
  readonly headersVisible = input(true);
  readonly numberOfElementsPerSlide = input<number>();
  readonly tvType = input<TvType>(TvType.Main);

  private readonly offer = followOffer(() => ({ live: this.live(), top: this.top(), limit: this.limit() }));
  private readonly groups = computed(() => {
    const matches = [...this.offer.matches()];
    if (this.sortBy() === MatchesListSortBy.group) return this.sorting.groupMatchesByGroup(matches);
    return this.sortBy() === MatchesListSortBy.rank ? this.sorting.groupMatchesByRank(matches) : [];
  });
  protected readonly shownGroups = computed(() => {
    const labels = this.showGroups();
    return labels.length ? this.groups().filter(({ label }) => labels.includes(label)) : this.groups();
  });
  protected readonly isMoving = computed(
    () => this.tvType() === TvType.ConferenceView && this.shownGroups().length > MOST_STANDING_GROUPS,
  );
}

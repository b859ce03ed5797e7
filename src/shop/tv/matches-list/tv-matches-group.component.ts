import { Component, ViewEncapsulation, computed, inject, input, signal } from '@angular/core';
import { orderMatches } from '../../../offer/matches-list/matches-order';
import { MarketSelectModalComponent } from '../../../offer/markets-list/market-select-modal.component';
import { type MarketChoice, MarketSelectService } from '../../../offer/markets-list/market-select.service';
import type { Match } from '../../../records/match.model';
import { HEADER_CSS_HEIGHT, MATCH_ITEM_CSS_HEIGHT } from '../shared/sizes';
import { TvSlideWrapperComponent } from '../shared/tv-slide-wrapper.component';
import { TvType } from '../shared/tv-type';
import { duplicatedMatches } from './pages';
import { TvMatchItemComponent } from './tv-match-item.component';

const MOST_MARKETS = 3;

/** The matches of one sport, with a header. A long list is shown page by page. */
@Component({
  selector: 'tv-matches-group',
  imports: [MarketSelectModalComponent, TvMatchItemComponent, TvSlideWrapperComponent],
  host: {
    '[class.is-live]': 'live()',
    '[style.height.px]': 'height()',
    '[style.--tv-markets]': 'choices().length || 1',
  },
  template: `
    @if (headersVisible()) {
      <header>
        <h2><ng-content /></h2>
        @for (choice of choices(); track $index) {
          <market-select-modal [choice]="choice" />
        }
      </header>
    }
    @if (isPaged()) {
      <div tv-slide-wrapper [numberOfElementsPerSlide]="numberOfElementsPerSlide()!" [matchesCount]="ordered().length">
        <ul>
          @for (row of pagedRows(); track row.key) {
            <li tv-match-item [match]="row.match" [live]="live()" [marketsIds]="rowColumns()"></li>
          }
        </ul>
      </div>
    } @else {
      <ul>
        @for (match of ordered(); track match.id) {
          <li tv-match-item [match]="match" [live]="live()" [marketsIds]="rowColumns()"></li>
        }
      </ul>
    }
  `,
  styleUrl: './tv-matches-group.component.css',
  // These styles must also reach the market choosers in the header, whose own layout is made for phones.
  encapsulation: ViewEncapsulation.None,
})
export class TvMatchesGroupComponent {
  private readonly marketSelect = inject(MarketSelectService);

  readonly matches = input.required<readonly Match[]>();
  readonly headersVisible = input(true);
  readonly live = input(false);
  readonly sortByRank = input(false);
  /** Number of matches per page. If undefined, all matches are shown at once. */
  readonly numberOfElementsPerSlide = input<number>();
  readonly tvType = input<TvType>(TvType.Main);

  protected readonly ordered = computed(() => orderMatches(this.matches(), this.sortByRank()));
  private readonly rounds = signal(0);
  /**
   * The matches that determine the market columns. If a match's markets change, the columns stay the same until this
   * sport comes into view again.
   */
  private readonly matchesOfRound = computed(() => {
    this.rounds();
    return [...this.ordered()];
  });
  private readonly maxMarketsLength = computed(() =>
    Math.min(
      MOST_MARKETS,
      Math.max(0, ...this.matchesOfRound().map(({ primaryMarkets }) => primaryMarkets?.length ?? 0)),
    ),
  );
  protected readonly choices = computed(() => {
    const choices: MarketChoice[] = [];
    const count = this.headersVisible() ? this.maxMarketsLength() : 1;
    for (let id = 0; id < count; id++) choices.push(this.marketSelect.follow(id, this.matchesOfRound, [...choices]));
    return choices;
  });
  protected readonly marketsIds = computed(() => this.choices().map(({ selectedValue }) => selectedValue()), {
    equal: (a, b) => a.length === b.length && a.every((column, index) => column === b[index]),
  });
  /** In a list without a header, each match row chooses its own market. */
  protected readonly rowColumns = computed(() => (this.headersVisible() ? this.marketsIds() : undefined));

  protected readonly isPaged = computed(
    () =>
      this.tvType() === TvType.ConferenceView && this.ordered().length > (this.numberOfElementsPerSlide() ?? Infinity),
  );
  protected readonly pagedRows = computed(() =>
    duplicatedMatches(this.ordered(), this.numberOfElementsPerSlide() ?? this.ordered().length),
  );
  /**
   * Height of this sport in pixels: its header and at most one page of matches. The height is calculated, because the
   * browser renders a sport only when it is close to the screen. Null if `numberOfElementsPerSlide` is undefined: the
   * browser then sets the height.
   */
  readonly height = computed(() => {
    const rowsOfPage = this.numberOfElementsPerSlide();
    if (!rowsOfPage) return null;
    return Math.min(this.ordered().length, rowsOfPage) * MATCH_ITEM_CSS_HEIGHT + HEADER_CSS_HEIGHT;
  });

  /** Called shortly before this sport comes into view again, so that nobody sees the columns change. */
  refreshColumns(): void {
    this.rounds.update((count) => count + 1);
  }
}

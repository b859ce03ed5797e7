import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { MarketSelectModalComponent } from '../markets-list/market-select-modal.component';
import { type MarketChoice, MarketSelectService } from '../markets-list/market-select.service';
import type { Match } from '../../records/match.model';
import { clearMarks } from '../odds/flash-end';
import { SidebarSportsService } from '../sidebar-sports/sidebar-sports.service';
import { MatchItemComponent } from './match-item.component';
import { orderMatches, showsMatch } from './matches-order';
import { RowsInReachDirective } from '../../ui/lists/rows-in-reach.directive';

/** One group of a list of matches: a heading in which the market can be chosen, and a row for each match. */
@Component({
  selector: 'matches-group',
  imports: [MarketSelectModalComponent, MatchItemComponent, RowsInReachDirective],
  host: { class: 'qv-group' },
  template: `
    @if (headersVisible()) {
      <ng-content />
    }
    @if (showMarketSelect() && drawn().length) {
      @for (choice of choices(); track $index) {
        <market-select-modal [choice]="choice" />
      }
    }
    <!-- The event for rows that scroll into view has two names, because Chromium 109 adds a "d" at the end. -->
    <div
      class="rows"
      [class.with-league]="showMatchLeague()"
      [style.--rows]="expectedRows()"
      (contentvisibilityautostatechange)="onSeen($event)"
      (contentvisibilityautostatechanged)="onSeen($event)"
    >
      @for (match of drawn(); track match.id) {
        <match-item
          [match]="match"
          [marketsIds]="marketsIds()"
          [showLeague]="showMatchLeague()"
          [live]="live()"
          [top]="top()"
        />
      }
      @if (rowCount() > drawn().length) {
        <div class="rest" [style.--rows]="rowCount() - drawn().length" (rowsInReach)="drawMore($event)"></div>
      }
    </div>
  `,
  styleUrl: './matches-group.component.css',
})
export class MatchesGroupComponent {
  readonly matches = input.required<readonly Match[]>();
  readonly headersVisible = input(true);
  readonly live = input(false);
  readonly top = input(false);
  /** Maximum number of matches shown. The first ones after sorting are kept. */
  readonly limit = input<number>();
  readonly showMatchLeague = input(true);
  readonly showMarketSelect = input(false);
  readonly sortByRank = input(false);

  /**
   * How many rows are rendered immediately, to fill the first screen. The others are rendered when they come near the
   * screen.
   */
  readonly rowsAtOnce = input(0);

  /** How many markets each row shows side by side. Displays in shops have room for three. */
  readonly marketColumns = input(1);

  /**
   * Set if all groups of the list share one choice of market. The list then shows titles only above the odds of the
   * first group.
   */
  readonly sharedChoice = input<MarketChoice>();

  private readonly marketSelect = inject(MarketSelectService);
  private readonly sidebar = inject(SidebarSportsService);
  private readonly ticked = toSignal(this.sidebar.sidemenuChanged);

  protected readonly shown = computed(() => orderMatches(this.matches(), this.sortByRank()).slice(0, this.limit()));
  /** For each column of odds: the market that it shows, and the markets that the player can choose instead. */
  protected readonly choices = computed(() => {
    const shared = this.sharedChoice();
    if (shared) return [shared];
    return Array.from({ length: this.marketColumns() }, (_, id) => this.marketSelect.follow(id, this.shown));
  });
  protected readonly marketsIds = computed(() => this.choices().map(({ selectedValue }) => selectedValue()));

  protected readonly rows = computed(() => {
    const ticked = this.ticked()?.matches ?? [];
    return this.shown().filter(
      (match) => showsMatch(match, this.live()) && (!ticked.length || ticked.includes(match.id)),
    );
  });

  /** How many rows have come near the screen so far. They stay rendered when they are scrolled away. */
  private readonly reached = signal(0);
  private readonly madeCount = computed(() => Math.max(this.reached(), this.rowsAtOnce()));
  protected readonly drawn = computed(() => (this.madeCount() ? this.rows().slice(0, this.madeCount()) : []));
  protected readonly rowCount = computed(() =>
    this.madeCount() ? this.rows().length : Math.min(this.matches().length, this.limit() ?? Infinity),
  );

  /**
   * Number of rows for which the browser reserves space. It is fixed when the group is first rendered, so that the page
   * doesn't jump whenever a match above the visible part ends.
   */
  protected readonly expectedRows = linkedSignal<{ rows: number; isMade: boolean }, number>({
    source: () => ({ rows: this.rowCount(), isMade: this.madeCount() > 0 }),
    computation: ({ rows, isMade }, before) => (isMade && before ? before.value : rows),
  });

  /** Odds that changed while they were off-screen must not flash when the user scrolls to them. */
  protected onSeen(event: Event): void {
    if ((event as ContentVisibilityAutoStateChangeEvent).skipped) return;
    (event.target as Element).querySelectorAll('.qv-odds').forEach(clearMarks);
  }

  protected drawMore(pixels: number): void {
    this.reached.update((count) => count + Math.ceil(pixels / 60));
  }
}

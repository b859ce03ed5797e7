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

/** One group of a matches list: its heading with the market chooser, and its rows. */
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
  /** The group shows at most this many matches, the first after ordering. */
  readonly limit = input<number>();
  readonly showMatchLeague = input(true);
  readonly showMarketSelect = input(false);
  readonly sortByRank = input(false);

  /**
   * How many rows are rendered at once because they belong to the first screen. The others are rendered when they come
   * near the screen.
   */
  readonly rowsAtOnce = input(0);

  /** Market columns side by side; displays in a shop have room for three. */
  readonly marketColumns = input(1);

  /** The market column that several groups show: only the first group has titles, which apply to all groups. */
  readonly sharedChoice = input<MarketChoice>();

  private readonly marketSelect = inject(MarketSelectService);
  private readonly sidebar = inject(SidebarSportsService);
  private readonly ticked = toSignal(this.sidebar.sidemenuChanged);

  protected readonly shown = computed(() => orderMatches(this.matches(), this.sortByRank()).slice(0, this.limit()));
  /** For each market column of the group, which market is chosen there. */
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

  /**
   * How many rows have come near the screen: such a row is rendered, and stays. While a group is far from the screen,
   * its matches aren't even sorted.
   */
  private readonly reached = signal(0);
  private readonly madeCount = computed(() => Math.max(this.reached(), this.rowsAtOnce()));
  protected readonly drawn = computed(() => (this.madeCount() ? this.rows().slice(0, this.madeCount()) : []));
  protected readonly rowCount = computed(() =>
    this.madeCount() ? this.rows().length : Math.min(this.matches().length, this.limit() ?? Infinity),
  );

  /**
   * The number of rows for which the browser reserves space until the group is rendered for the first time. After that
   * the number stays the same, or the page would jump when a match above the screen ends.
   */
  protected readonly expectedRows = linkedSignal<{ rows: number; isMade: boolean }, number>({
    source: () => ({ rows: this.rowCount(), isMade: this.madeCount() > 0 }),
    computation: ({ rows, isMade }, before) => (isMade && before ? before.value : rows),
  });

  /**
   * Odds that changed out of sight must not flash when the user comes to them. Chromium 109 calls the event
   * `contentvisibilityautostatechanged`, with a "d" at the end.
   */
  protected onSeen(event: Event): void {
    if ((event as ContentVisibilityAutoStateChangeEvent).skipped) return;
    (event.target as Element).querySelectorAll('.qv-odds').forEach(clearMarks);
  }

  protected drawMore(pixels: number): void {
    this.reached.update((count) => count + Math.ceil(pixels / 60));
  }
}

import { Component, DestroyRef, type OnInit, computed, inject, input, output, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, RouterLink } from '@angular/router';
import { type Subscription, takeLast } from 'rxjs';
import { CONNECTION_PROBLEM, type Loaded } from '../../core/requests/loaded';
import { onAppResume } from '../../core/live/on-app-resume';
import { MatchesListService } from '../store/matches-list.service';
import { MatchesService } from '../store/matches.service';
import { type MatchesGroup, SortMatchesService } from '../store/sort-matches.service';
import { TimeFiltersService } from '../store/time-filters.service';
import { MarketSelectService } from '../markets-list/market-select.service';
import { Match } from '../../records/match.model';
import type { MatchesListOptions } from '../store/matches-list-options.model';
import type { MatchUpdateEvent } from '../../records/offer-updates.model';
import { LoadingStateComponent } from '../../ui/views/loading-state.component';
import { MatchesGroupComponent } from './matches-group.component';
import { MatchesListSortBy } from './matches-list-sort-by';
import { orderMatches, showsMatch } from './matches-order';
import { TapShieldService } from '../../core/page/tap-shield.service';
import { onceAFrame } from '../../ui/lists/once-a-frame';
import { SingleMatchJump } from './single-match-jump';
import { takeOverLiveState } from '../store/live-state';

const ROOT_GROUP_ID = 1;
const ROWS_OF_FIRST_SCREEN = 6;
const LOADING: Loaded<void> = { state: 'loading' };
const READY: Loaded<void> = { state: 'ready', value: undefined };

/** The offer's list of matches: one sports group, the top matches or the live offer. The list updates itself. */
@Component({
  selector: 'matches-list',
  imports: [LoadingStateComponent, MatchesGroupComponent, RouterLink],
  host: { '[class.is-waiting]': "state().state !== 'ready'" },
  templateUrl: './matches-list.component.html',
  styleUrl: './matches-list.component.css',
})
export class MatchesListComponent implements OnInit {
  private readonly route = inject(ActivatedRoute);
  private readonly store = inject(MatchesService);
  private readonly sorting = inject(SortMatchesService);
  private readonly timeFilter = inject(TimeFiltersService);
  private readonly jump = inject(SingleMatchJump);
  private readonly destroyed = inject(DestroyRef);

  /**
   * Ids of the sports groups to list. Later changes of this input are ignored. An `id` in the route replaces the ids.
   */
  readonly sportsGroupsId = input<number[]>();
  readonly live = input(false);
  readonly top = input(false);
  /**
   * Maximum number of rows in each group. For top matches, also the number of matches requested from the server. Live
   * updates add no matches to a list with a limit.
   */
  readonly limit = input<number>();
  readonly dateFrom = input('');
  readonly dateTo = input('');
  readonly sortBy = input<MatchesListSortBy>();
  /** Labels of the groups to show. If there are no labels, all groups are shown. */
  readonly showGroups = input<readonly (string | undefined)[]>([]);
  readonly headersVisible = input(true);
  readonly showMatchLeague = input(true);
  /**
   * If the player hasn't chosen a group of matches yet, the list emits its first group's label, so that the parent
   * component can select this group.
   */
  readonly activeLabelChanged = output<string>();

  /** `ReactOnSidebarSportsMenuDirective` sets this field and the next one before the list starts. */
  isReactableOnSidebarSportsMenu = false;
  matchesListService = inject(MatchesListService);

  /** The list's matches by id, in the order of the last response. Matches that live updates have added come last. */
  private listed = new Map<number, Match>();
  private parentId = ROOT_GROUP_ID;
  private groupIds?: number[];
  private isNewSet = false;
  private subscription?: Subscription;
  private openOnlyMatch?: (match: Match) => void;

  readonly groups = signal<MatchesGroup[] | undefined>(undefined);
  protected readonly filteredMatches = signal<Match[]>([]);
  /** Whether the list is loading, loaded or failed. The matches themselves are in `listed`. */
  protected readonly state = signal<Loaded<void>>(LOADING);
  /**
   * Whether the list has no match to show. A live list doesn't count as empty when only the time filter hides its
   * matches.
   */
  protected readonly isEmpty = signal(true);
  protected readonly shownGroups = computed(() => {
    const [labels, groups] = [this.showGroups(), this.groups() ?? []];
    return labels.length ? groups.filter(({ label }) => labels.includes(label)) : groups;
  });
  /** How many rows of each group are rendered immediately, to fill the first screen. */
  protected readonly rowsAtOnce = computed(() => {
    let left = ROWS_OF_FIRST_SCREEN;
    return this.shownGroups().map(({ matches }) => {
      const rows = Math.min(left, matches.length);
      left -= rows;
      return rows;
    });
  });
  /**
   * The chosen market, which applies to all groups of the list. It stays chosen as long as any match of the list has
   * it.
   */
  protected readonly sharedChoice = inject(MarketSelectService).follow(
    0,
    computed(() => {
      const [first, ...others] = this.groups() ?? [];
      return [...orderMatches(first?.matches ?? [], false), ...others.flatMap(({ matches }) => matches)];
    }),
  );
  protected readonly isGrouped = computed(() => GROUPED.has(this.sortBy()));
  protected readonly sortKinds = MatchesListSortBy;

  private readonly regroup = onceAFrame(() => this.groupAndSortMatches());
  private readonly tapShield = inject(TapShieldService);

  constructor() {
    onAppResume(() => this.onAppResume());
    this.destroyed.onDestroy(() => this.subscription?.unsubscribe());
  }

  get matches(): Match[] {
    return [...this.listed.values()];
  }

  ngOnInit(): void {
    if (this.isReactableOnSidebarSportsMenu && this.timeFilter.hours) this.timeFilter.changeFilter(0);
    this.groupIds = this.sportsGroupsId();
    this.route.params.pipe(takeUntilDestroyed(this.destroyed)).subscribe(({ id }) => {
      this.forget();
      this.parentId = ROOT_GROUP_ID;
      if (id !== undefined) {
        this.parentId = parseInt(id as string, 10);
        this.groupIds = [this.parentId];
      }
      if (!this.isReactableOnSidebarSportsMenu) this.initSubscribes();
    });
    this.subscribeMatchUpdater();
    this.openOnlyMatch = this.jump.prepare(this.route);
    this.timeFilter
      .getMessage()
      .pipe(takeUntilDestroyed(this.destroyed))
      .subscribe(() => this.listed.size && this.regroup());
  }

  /**
   * Clears the list when the page changes to another sports group. Otherwise, the old matches would stay if the new
   * group has none.
   */
  private forget(): void {
    this.listed.clear();
    this.filteredMatches.set([]);
    this.groups.set(undefined);
    this.isEmpty.set(true);
    this.state.set(LOADING);
  }

  initSubscribes(): void {
    // Some sources emit an empty list before they ask the server for matches. If the initial value were false, the page
    // would say that there are no matches while the matches are still loading.
    let mayBeOutdated = true;
    const options = { ...this.prepareOptions(), beforeList: (isStored: boolean) => (mayBeOutdated = isStored) };
    this.subscription?.unsubscribe();
    this.subscription = this.matchesListService.getSource(options).subscribe((matches) => {
      // A cached list may lack new matches. If the cached list is empty, or if the page must open a list's only match
      // automatically, the page waits for the server's list.
      if (!mayBeOutdated || (matches.length && !this.openOnlyMatch)) this.processMatchesData(matches);
    });
  }

  protected prepareOptions(): MatchesListOptions {
    return {
      wsChannel: 'matches',
      parentId: this.parentId,
      top: this.top(),
      limit: this.limit(),
      isLive: this.live(),
      sportsGroupsId: this.groupIds,
      dateFrom: this.dateFrom(),
      dateTo: this.dateTo(),
      readFailed: () => this.onReadFailed(),
    };
  }

  protected processMatchesData(records: readonly Match[]): void {
    this.listed = new Map(records.map((record) => [record.id, new Match(record)]));
    this.isNewSet = true;
    this.matchesListService.initMatchesStats(this.matches);
    this.regroup();
    if (this.listed.size === 1) this.openOnlyMatch?.(this.matches[0]!);
    this.openOnlyMatch = undefined;
  }

  protected groupAndSortMatches(): void {
    if (this.groups()) this.tapShield.guard();
    // A match that has started leaves the list of upcoming ones.
    const matches = this.matches.filter((match) => showsMatch(match, this.live()));
    const filtered = this.top() ? matches : this.timeFilter.filterMatches(matches);
    this.state.set(READY);
    this.filteredMatches.set(filtered);
    this.isEmpty.set(!(this.live() ? matches : filtered).length || matches.every(({ isVisible }) => !isVisible));
    const groups = this.groupMatches(filtered);
    if (groups) this.groups.set(this.isNewSet ? groups : this.keepPlaces(groups));
    this.isNewSet = false;
    const first = this.groups()?.[0];
    if (first && !this.showGroups()[0]) this.activeLabelChanged.emit(first.label);
  }

  /** Leagues keep their order in the list, even if the first match of a league ends. */
  private keepPlaces(groups: MatchesGroup[]): MatchesGroup[] {
    if (this.sortBy() !== MatchesListSortBy.league) return groups;
    const places = new Map(this.groups()?.map(({ id }, place) => [id, place]));
    const placeOf = ({ id }: MatchesGroup) => places.get(id) ?? places.size;
    return groups.sort((a, b) => placeOf(a) - placeOf(b));
  }

  private groupMatches(matches: Match[]): MatchesGroup[] | undefined {
    switch (this.sortBy()) {
      case MatchesListSortBy.group:
        return this.sorting.groupMatchesByGroup(matches);
      case MatchesListSortBy.league:
        return this.sorting.groupMatchesByLeague(matches);
      case MatchesListSortBy.rank:
        return this.sorting.groupMatchesByRank(matches);
      default:
        return undefined;
    }
  }

  private subscribeMatchUpdater(): void {
    this.store.matchUpdater.pipe(takeUntilDestroyed(this.destroyed)).subscribe((event) => {
      const listed = this.listed.get(event.match?.id);
      if (event.action === 'update') {
        if (listed) this.processUpdateMatchUpdate(listed, event);
      } else if (this.allowAddMatchNotForTopMatches(event, listed)) this.processAddMatchUpdate(event);
    });
    this.store.dropped.pipe(takeUntilDestroyed(this.destroyed)).subscribe((ids) => {
      for (const id of ids) {
        const match = this.listed.get(id);
        // Lists with a limit keep a withdrawn match, but hide it. If the operator offers the match again, live updates
        // can't add it to such a list.
        if (match && !this.limit() && this.belongsHere(match)) this.listed.delete(id);
      }
    });
  }

  protected processUpdateMatchUpdate(listed: Match, { match, primaryMarketsChanged }: MatchUpdateEvent): void {
    if (!takeOverLiveState(listed, match, this.matchesListService) && !primaryMarketsChanged) return;
    this.tapShield.guard();
    this.regroup();
  }

  protected allowAddMatchNotForTopMatches({ match }: MatchUpdateEvent, listed?: Match): boolean {
    return !listed && match.isVisible && !this.limit() && !!this.groups();
  }

  protected processAddMatchUpdate({ match: added }: MatchUpdateEvent): void {
    // Copies the match, so that its current values can be compared with the next update. The store changes its own
    // object before it reports an update.
    const match = new Match(added);
    if (!this.belongsHere(match) || !this.matchesListService.takesIn(match)) return;
    this.matchesListService.initWsMatchStats(match, match);
    this.listed.set(match.id, match);
    this.regroup();
  }

  private belongsHere({ sportsGroups }: Match): boolean {
    const sport = sportsGroups?.[0]?.id;
    if (sport === undefined) return false;
    if (this.parentId !== ROOT_GROUP_ID) return sport === this.parentId;
    const isWholeLiveOffer = this.live() && !this.groupIds?.length;
    return isWholeLiveOffer || !!this.groups()?.some(({ id }) => id === sport);
  }

  protected tryAgain(): void {
    this.state.set(LOADING);
    this.loadDefaultMatchesDataViaHttp();
  }

  onAppResume(): void {
    this.loadDefaultMatchesDataViaHttp();
  }

  protected loadDefaultMatchesDataViaHttp(): void {
    this.matchesListService
      .getDefaultDataMatches(this.prepareOptions())
      // The cached list comes first and is skipped. The server's list comes last.
      .pipe(takeLast(1), takeUntilDestroyed(this.destroyed))
      .subscribe({
        next: (matches) => this.processMatchesData(matches),
        error: () => this.onReadFailed(),
      });
  }

  private onReadFailed(): void {
    if (this.listed.size) return;
    this.state.set({ state: 'failed', reason: CONNECTION_PROBLEM });
  }
}

const GROUPED = new Set<MatchesListSortBy | undefined>([
  MatchesListSortBy.group,
  MatchesListSortBy.league,
  MatchesListSortBy.rank,
]);

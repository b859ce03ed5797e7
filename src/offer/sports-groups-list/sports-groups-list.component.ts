import { Component, DestroyRef, type OnInit, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, RouterLink } from '@angular/router';
import {
  EMPTY,
  type Observable,
  Subject,
  catchError,
  filter,
  from,
  map,
  merge,
  of,
  startWith,
  switchMap,
  tap,
} from 'rxjs';
import { CONNECTION_PROBLEM, type Loaded, valueOf } from '../../core/requests/loaded';
import { TablesorterService } from '../../ui/lists/tablesorter.service';
import { backoff } from '../../core/requests/backoff';
import { onAppResume } from '../../core/live/on-app-resume';
import { SportsGroupsService } from '../store/sports-groups.service';
import { TimeFiltersService } from '../store/time-filters.service';
import type { SportsGroup } from '../../records/sports-group.model';
import { SingleEntryService } from '../../session/navigation/single-entry.service';
import { NavigateFromTypes } from '../odds/navigate-from-types';
import { LoadingStateComponent } from '../../ui/views/loading-state.component';
import { SidebarSportsService } from '../sidebar-sports/sidebar-sports.service';
import { TimeFiltersComponent } from '../time-filters/time-filters.component';
import { GroupCountsService, type GroupsListType, ROOT_GROUP_ID } from './group-counts.service';
import { SportsGroupComponent } from './sports-group.component';

const NO_GROUPS: readonly SportsGroup[] = [];

/**
 * One level of the offer's tree: the sports, a sport's regions or a region's leagues, with their numbers of matches.
 */
@Component({
  selector: 'sports-groups-list',
  imports: [LoadingStateComponent, RouterLink, SportsGroupComponent, TimeFiltersComponent],
  templateUrl: './sports-groups-list.component.html',
  styles: `
    :host {
      display: block;
    }
  `,
})
export class SportsGroupsListComponent implements OnInit {
  private readonly route = inject(ActivatedRoute);
  private readonly groups = inject(SportsGroupsService);
  private readonly timeFilters = inject(TimeFiltersService);
  private readonly counts = inject(GroupCountsService);
  private readonly singleEntry = inject(SingleEntryService);
  private readonly sorter = inject(TablesorterService);
  private readonly sidebar = inject(SidebarSportsService);
  private readonly destroyed = inject(DestroyRef);

  /** Whether live or upcoming matches are counted. Without this input, the route's data decide. */
  readonly type = input<GroupsListType>();
  /** Whether the list is in the column beside the page. By default, the list is the page itself. */
  readonly isColumn = input(false);

  readonly maxMostImportantListLength = 6;
  private readonly wsChannel = 'sportsGroups';
  private isWsServiceSubscribed = false;
  private parentId = ROOT_GROUP_ID;
  private readonly resumed = new Subject<void>();

  /** The sports groups of this level. With a time filter, only groups that have matches in the chosen hours. */
  protected readonly state = signal<Loaded<readonly SportsGroup[]>>({ state: 'loading' });
  private readonly announced = toSignal(this.groups.sportsGroups);
  /**
   * The groups in `state`, and groups that live updates have added. With a time filter the added groups are left out,
   * because live updates don't tell when their matches start.
   */
  private readonly sportsGroups = computed(() => {
    const answered = valueOf(this.state());
    this.announced();
    if (!answered || this.hours) return answered ?? NO_GROUPS;
    return [...answered, ...this.allSportsGroups.filter((group) => !answered.some(({ id }) => id === group.id))];
  });
  protected readonly orderedSportsGroups = computed(() =>
    [...this.sportsGroups()].sort(this.sorter.dynamicSort('name')),
  );

  protected readonly listType = computed(
    () => this.type() ?? (this.route.snapshot.data['type'] as GroupsListType | undefined),
  );
  /**
   * The groups that have matches, in the server's order. A group that gets its first match later is appended, so that
   * no row moves.
   */
  protected readonly filledSportsGroups = linkedSignal<Loaded<unknown>, readonly SportsGroup[]>({
    source: this.state,
    computation: (state, previous) => {
      const known = previous?.source === state ? previous.value : [];
      const joining = this.sportsGroups().filter((group) => this.isFilled(group) && !known.includes(group));
      return joining.length ? [...known, ...joining] : known;
    },
  });
  protected readonly mostImportantSportsGroups = computed(() =>
    this.filledSportsGroups().slice(0, this.maxMostImportantListLength),
  );
  /**
   * Whether the listed groups have icons. Sports and regions have them, leagues don't. Each request for a missing icon
   * would cause an error.
   */
  protected readonly hasIcons = computed(() => {
    const parentId = this.sportsGroups()[0]?.parentId;
    const isSport = (id?: number) => this.groups.tree()?.find((group) => group.id === id)?.parentId === ROOT_GROUP_ID;
    return parentId === ROOT_GROUP_ID || isSport(parentId);
  });
  protected readonly hasRows = computed(() => this.sportsGroups().some((group) => this.isFilled(group)));

  constructor() {
    onAppResume(() => this.resumed.next());
    this.destroyed.onDestroy(() => this.releaseChannel());
  }

  ngOnInit(): void {
    // The list in the side column must not clear the player's selected leagues, because the open page may show their
    // matches.
    if (!this.isColumn()) this.sidebar.clearAll();
    if (!this.listType()) throw new Error('set input type!');
    const opened = this.route.params.pipe(tap(({ id }) => this.openParent(id as string | undefined)));
    // The list is reloaded whenever the live connection opens. While it was closed, the counts may have changed or the
    // first request may have failed.
    const reconnected = this.groups.wsService.opened$.pipe(
      filter(() => this.state().state === 'failed' || (this.state().state === 'ready' && !this.hours)),
    );
    merge(opened.pipe(map(() => true)), merge(this.resumed, reconnected).pipe(map(() => false)))
      .pipe(
        switchMap((isOpened) => this.getSportsGroups(isOpened)),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe();
    // The list gets no live updates while the time filter is on, so it is reloaded when the filter is switched off.
    this.timeFilters
      .getMessage()
      .pipe(
        filter(() => !this.hours),
        switchMap(() => this.groups.sportsGroupsSubscription([this.parentId]).pipe(catchError(() => EMPTY))),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe();
  }

  protected tryAgain(): void {
    this.start();
    this.resumed.next();
  }

  private openParent(id?: string): void {
    this.releaseChannel();
    this.parentId = id === undefined ? ROOT_GROUP_ID : parseInt(id, 10);
    this.start();
  }

  /** Loads the groups, and applies the time filter again whenever its hours change. */
  private getSportsGroups(mayPass: boolean, attempt = 1): Observable<unknown> {
    const choices = this.timeFilters.getMessage().pipe(
      map(() => false),
      startWith(mayPass),
    );
    return this.groups.sportsGroupsSubscription([this.parentId]).pipe(
      map(() => true),
      catchError(() => of(false)),
      switchMap((isAnswered) => {
        // Even if the request failed, groups from an earlier response are still shown.
        if (isAnswered || this.allSportsGroups.length)
          return choices.pipe(switchMap((mayPassNow) => this.filterSportsGroups(mayPassNow)));
        return this.fail(attempt, () => this.getSportsGroups(mayPass, attempt + 1));
      }),
    );
  }

  /** The chosen hours of the time filter, or 0 for no filter. Lists of live matches are never filtered. */
  private get hours(): number {
    return this.listType() === 'prematch' ? this.timeFilters.hours : 0;
  }

  /** All groups of this level, including those that live updates have added. */
  private get allSportsGroups(): SportsGroup[] {
    return (this.groups.sportsGroups.value ?? []).filter(({ parentId }) => parentId === this.parentId);
  }

  private filterSportsGroups(mayPass: boolean, attempt = 1): Observable<unknown> {
    if (attempt === 1) this.start();
    const all = this.allSportsGroups;
    return from(this.hours ? this.timeFilters.filterSportsGroups(all) : [all]).pipe(
      tap((groups) => {
        this.state.set({ state: 'ready', value: groups });
        if (mayPass && !this.hours && !this.isColumn()) this.checkIfSingleElement();
        this.updateSubscribeChannel();
      }),
      catchError(() => this.fail(attempt, () => this.filterSportsGroups(mayPass, attempt + 1))),
    );
  }

  private start(): void {
    this.state.set({ state: 'loading' });
  }

  /** Shows the failure until a retry succeeds. */
  private fail(attempt: number, tryAgain: () => Observable<unknown>): Observable<unknown> {
    this.state.set({ state: 'failed', reason: CONNECTION_PROBLEM });
    return backoff(attempt).pipe(switchMap(tryAgain));
  }

  private isFilled(group: SportsGroup): boolean {
    return this.counts.matchesCount(group, this.listType()!) > 0;
  }

  private checkIfSingleElement(): void {
    const [group, ...others] = this.sportsGroups().filter((one) => this.isFilled(one));
    if (!group || others.length) return;
    void this.singleEntry.pass(() =>
      this.groups.openSportsGroupFromAnywhere(group.id, undefined, {
        fragment: NavigateFromTypes.NAVIGATE_FROM_SINGLE_SPORTS_GROUP,
        replaceUrl: true,
      }),
    );
  }

  /**
   * Subscribes to live updates, unless a time filter is set: the counts in live updates always include all matches, not
   * just those in the chosen hours.
   */
  private updateSubscribeChannel(): void {
    if (this.hours) this.releaseChannel();
    else if (!this.isWsServiceSubscribed) {
      this.groups.subscribeChannel(this.wsChannel, this.parentId);
      this.isWsServiceSubscribed = true;
    }
  }

  private releaseChannel(): void {
    if (!this.isWsServiceSubscribed) return;
    this.groups.wsService.unsubscribe(this.wsChannel, this.parentId);
    this.isWsServiceSubscribed = false;
  }
}

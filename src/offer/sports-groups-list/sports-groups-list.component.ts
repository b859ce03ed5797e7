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

  /** Which matches are counted, live or upcoming ones; without this input the route's data decide. */
  readonly type = input<GroupsListType>();
  /**
   * Whether the list is in the column beside the pages. There it neither clears the player's choice of leagues nor
   * opens a single entry by itself.
   */
  readonly isColumn = input(false);

  readonly maxMostImportantListLength = 6;
  private readonly wsChannel = 'sportsGroups';
  private isWsServiceSubscribed = false;
  private parentId = ROOT_GROUP_ID;
  private readonly resumed = new Subject<void>();

  /** The sports groups of this level; with a time filter, only those with matches in its hours. */
  protected readonly state = signal<Loaded<readonly SportsGroup[]>>({ state: 'loading' });
  private readonly announced = toSignal(this.groups.sportsGroups);
  /**
   * The groups in `state` and, without a time filter, those that live updates have announced since. With a time filter
   * the announced ones are left out: live updates don't say whether their matches start within the chosen hours.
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
   * The groups with matches, in the server's order. A group whose first match comes later joins at the end, so that no
   * row moves.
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
   * Whether the listed groups have icons: sports and regions do. Leagues have none, and requesting them would cause an
   * error for each.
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
    if (!this.isColumn()) this.sidebar.clearAll();
    if (!this.listType()) throw new Error('set input type!');
    const opened = this.route.params.pipe(tap(({ id }) => this.openParent(id as string | undefined)));
    // The list is loaded again when the connection opens: its counts may have changed meanwhile, or the first read may
    // have failed.
    const reconnected = this.groups.wsService.opened$.pipe(
      filter(() => this.state().state === 'failed' || (this.state().state === 'ready' && !this.hours)),
    );
    merge(opened.pipe(map(() => true)), merge(this.resumed, reconnected).pipe(map(() => false)))
      .pipe(
        switchMap((isOpened) => this.getSportsGroups(isOpened)),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe();
    // When the time filter is switched off, the list is read again, as no live updates came while it was on. The known
    // rows come back at once, and their counts follow.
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

  /**
   * Reads the groups, and applies the time filter again whenever its hours change. A newer read or change of hours ends
   * an older one.
   */
  private getSportsGroups(mayPass: boolean, attempt = 1): Observable<unknown> {
    const choices = this.timeFilters.getMessage().pipe(
      map(() => false),
      startWith(mayPass),
    );
    return this.groups.sportsGroupsSubscription([this.parentId]).pipe(
      map(() => true),
      catchError(() => of(false)),
      switchMap((isAnswered) => {
        // After a failed read the groups of an earlier read stay.
        if (isAnswered || this.allSportsGroups.length)
          return choices.pipe(switchMap((mayPassNow) => this.filterSportsGroups(mayPassNow)));
        return this.fail(attempt, () => this.getSportsGroups(mayPass, attempt + 1));
      }),
    );
  }

  /** Hours of the time filter. The filter applies to upcoming matches only, and never hides a sport that is in play. */
  private get hours(): number {
    return this.listType() === 'prematch' ? this.timeFilters.hours : 0;
  }

  /** All groups of this level, with those that were announced since the list was read. */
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

  /** The list shows the failure until a later try has an answer. */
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
   * Live updates can't tell how many matches start within some hours, so the list follows them only without a time
   * filter.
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

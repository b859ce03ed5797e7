import { HttpParams } from '@angular/common/http';
import { Service, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { type NavigationExtras, NavigationStart, Router } from '@angular/router';
import {
  BehaviorSubject,
  type Observable,
  ReplaySubject,
  catchError,
  combineLatest,
  filter,
  firstValueFrom,
  map,
  of,
  retry,
  skip,
  take,
  takeUntil,
  tap,
} from 'rxjs';
import { selectLastRouterPath } from '../../core/router-state/router-selectors';
import { RouterStore } from '../../core/router-state/router-store.service';
import { OfferType } from '../../records/app.enums';
import { type GroupRef, SportsGroup } from '../../records/sports-group.model';
import { linkTo } from '../addresses/link-to';
import { HelperService } from '../../core/text/helper.service';
import type { LiveSportsGroup } from '../../core/live/live-messages';
import { VisibilityService } from '../../core/live/visibility.service';
import { type ChannelId, type ChannelName, WebsocketService } from '../../core/live/websocket.service';
import { expectList } from '../../core/sportsbook/answers';
import { BaseApiService } from '../../core/sportsbook/base-api.service';
import { backoff } from '../../core/requests/backoff';
import { MatchesReads } from './matches-reads.service';

const SECTIONS = { [OfferType.prematch]: '/en/pre-matches/', [OfferType.live]: '/en/live/single/' };

/** The offer's tree: sports, regions, leagues. */
@Service()
export class SportsGroupsService extends BaseApiService {
  readonly wsService = inject(WebsocketService);
  private readonly visibility = inject(VisibilityService);
  private readonly helper = inject(HelperService);
  private readonly router = inject(Router);
  private readonly routerStore = inject(RouterStore);

  readonly treeDataCache = new ReplaySubject<SportsGroup[]>(1);
  readonly sportsGroupsFlattenedSubject$ = new BehaviorSubject<SportsGroup[] | null>(null);
  readonly tree = toSignal(this.sportsGroupsFlattenedSubject$, { requireSync: true });
  /**
   * All loaded groups in one array, whatever their parent group is. Live updates mutate the groups, and then emit a new
   * array with the same objects.
   */
  readonly sportsGroups = new BehaviorSubject<SportsGroup[] | null>(null);
  private isLiveWired = false;
  private isTreeComing = false;
  /**
   * Ids of the known sports groups. When an unknown group appears, its id is added and the tree is reloaded, so each
   * group causes only one reload. `knownColumns` does the same for market columns.
   */
  private readonly knownGroups = new Set<number>();
  private readonly knownColumns = new Set<number | undefined>([undefined]);

  constructor() {
    super();
    this.url += `${this.offerUrl}sports-groups/`;
    this.readTree();
    inject(MatchesReads).answers.subscribe((matches) =>
      this.lookFor(
        matches.flatMap(({ sportsGroups }) => sportsGroups ?? []),
        matches.flatMap(({ primaryMarkets }) => primaryMarkets.map(({ primaryColumn }) => primaryColumn)),
      ),
    );
  }

  getTreeData(): Observable<SportsGroup[]> {
    return this.treeDataCache.asObservable();
  }
  getFlattenedData(): Observable<SportsGroup[] | null> {
    return this.sportsGroupsFlattenedSubject$.asObservable();
  }

  sportsGroupsSubscription(parentIds: ChannelId[] = []): Observable<SportsGroup[]> {
    return this.read(parentIds).pipe(
      map((answer) => {
        // Other lists on the screen may still show groups that were loaded earlier. So the response is merged with
        // those groups and doesn't replace them.
        const held = this.sportsGroups.value ?? [];
        const groups = answer.map((group) => {
          const known = held.find(({ id }) => id === group.id);
          // Removes the marks of earlier changes. Otherwise, the group's counts would blink when the list opens.
          return known ? Object.assign(known, { liveChange: undefined, prematchChange: undefined }, group) : group;
        });
        const others = held.filter(({ parentId }) => !parentIds.includes(parentId));
        // The response may omit groups that have no matches. They stay in the array with a count of 0, because live
        // updates may add matches to them again.
        const gone = held.filter((one) => parentIds.includes(one.parentId) && !answer.some(({ id }) => id === one.id));
        for (const one of gone) one.count = { live: 0, prematch: 0 };
        this.sportsGroups.next(parentIds.length ? [...others, ...groups, ...gone] : groups);
        this.lookFor(groups);
        return groups;
      }),
    );
  }

  getData(parentIds?: ChannelId[]): Promise<SportsGroup[]>;
  /**
   * Returns the groups in the order of the requested ids, with undefined for a group that the sportsbook doesn't know.
   */
  getData(parentIds: ChannelId[], groupIds: ChannelId[]): Promise<(SportsGroup | undefined)[]>;
  getData(parentIds: ChannelId[] = [], groupIds: ChannelId[] = []): Promise<(SportsGroup | undefined)[]> {
    const groups = this.read(parentIds, groupIds).pipe(
      map((answer) =>
        groupIds.length ? groupIds.map((id) => answer.find((group) => Number(group.id) === Number(id))) : answer,
      ),
    );
    return firstValueFrom(groups).catch((error: unknown) => this.handleError(error));
  }

  getSingleData(id: ChannelId): Observable<SportsGroup> {
    return this.http
      .get<SportsGroup>(`${this.url}${id}`, { headers: this.headers })
      .pipe(catchError((error: unknown) => this.handleError(error)));
  }

  /** Subscribes to a channel of live updates. The caller has to unsubscribe from it through `wsService`. */
  subscribeChannel(channel: ChannelName, id: ChannelId): void {
    this.wireLiveUpdates();
    this.wsService.subscribe(channel, id);
  }

  openSportsGroupFromAnywhere(id: number, offerType?: OfferType, extras?: NavigationExtras): void {
    // A list may contain a new sports group that the tree of sports lacks. In that case the tree is reloaded.
    if (!this.isTreeComing && !this.tree()?.some((group) => group.id === id)) this.readTree();
    const tree = this.sportsGroupsFlattenedSubject$.pipe(
      filter((all) => !!all),
      // While the tree is being reloaded, waits until it contains the tapped group.
      filter((all) => !this.isTreeComing || all.some((group) => group.id === id)),
    );
    const left = this.router.events.pipe(filter((event) => event instanceof NavigationStart));
    combineLatest([this.sectionPath(offerType), tree])
      .pipe(take(1), takeUntil(left))
      .subscribe(([section, all]) => {
        void this.router.navigate([section, ...this.partsOf(id, all)], extras);
      });
  }

  /** A group's address for links. Null until the tree of sports has loaded. */
  addressOf(id: number, offerType: OfferType): string | null {
    const all = this.tree();
    return all && linkTo(SECTIONS[offerType], this.partsOf(id, all));
  }

  private partsOf(id: number, all: SportsGroup[]): (string | number)[] {
    const path = pathOf(id, all);
    return [...path.map((group) => group.id), ...path.map(({ name }) => this.helper.stringToUrl(name))];
  }

  private sectionPath(offerType?: OfferType): Observable<string> {
    if (offerType) return of(SECTIONS[offerType]);
    return this.routerStore.select(selectLastRouterPath).pipe(filter((path) => path !== undefined));
  }

  /** Requests the tree of sports until it has loaded, because menus, market columns and addresses need it. */
  private readTree(): void {
    this.isTreeComing = true;
    const resumed = this.visibility.isAppActive().pipe(skip(1), filter(Boolean));
    this.http
      .get(`${this.url}tree/`, { headers: this.headers })
      .pipe(
        expectList<SportsGroup>(),
        tap(({ length }) => {
          if (!length) throw new Error('The sportsbook sent an empty tree');
        }),
        retry({ delay: (_, attempt) => backoff(attempt, this.wsService.opened$, resumed) }),
      )
      .subscribe((records) => {
        const tree = records.map((record) => new SportsGroup(record));
        const groups = flatten(tree);
        for (const { id } of groups) this.knownGroups.add(id);
        for (const { id } of tree.flatMap(({ primaryMarketTypes }) => primaryMarketTypes ?? []))
          this.knownColumns.add(id);
        this.isTreeComing = false;
        this.sportsGroupsFlattenedSubject$.next(groups);
        this.treeDataCache.next(tree);
      });
  }

  /**
   * Reloads the tree if these groups or market columns are new, because the operator may have added them. Each new
   * group or column causes only one reload.
   */
  private lookFor(groups: readonly Pick<GroupRef, 'id'>[], columns: readonly (number | undefined)[] = []): void {
    if (this.isTreeComing) return;
    const isNew =
      groups.some(({ id }) => !this.knownGroups.has(id)) || columns.some((id) => !this.knownColumns.has(id));
    if (!isNew) return;
    for (const { id } of groups) this.knownGroups.add(id);
    for (const id of columns) this.knownColumns.add(id);
    this.readTree();
  }

  private read(parentIds: ChannelId[], groupIds: ChannelId[] = []): Observable<SportsGroup[]> {
    let params = new HttpParams();
    if (parentIds.length) params = params.set('parent_id', parentIds.join(','));
    if (groupIds.length) params = params.set('sports_groups_ids', groupIds.join(','));
    return this.http.get(this.url, { headers: this.headers, params }).pipe(expectList<SportsGroup>());
  }

  private wireLiveUpdates(): void {
    if (this.isLiveWired) return;
    this.isLiveWired = true;
    this.wsService.hasSportsGroup = (id) => this.sportsGroups.value?.some((group) => group.id === id);
    this.wsService.updateSportsGroup.subscribe(({ incoming }) => this.updateCount(incoming));
    this.wsService.addSportsGroup.subscribe(({ incoming }) => void this.addGroup(incoming));
  }

  private updateCount({ id, count }: LiveSportsGroup): void {
    const group = this.sportsGroups.value?.find((one) => one.id === id);
    if (!group) return;
    if (group.count.live !== count.live) group.liveChange = true;
    if (group.count.prematch !== count.prematch) group.prematchChange = true;
    Object.assign(group.count, { live: count.live, prematch: count.prematch });
    this.announceGroups();
  }

  private async addGroup(incoming: LiveSportsGroup): Promise<void> {
    const list = this.sportsGroups.value;
    if (!list || list.some(({ id }) => id === incoming.id)) return;
    list.push(incoming as SportsGroup);
    const [group] = await this.getData([], [incoming.id]).catch(() => []);
    const current = this.sportsGroups.value;
    const index = current?.findIndex(({ id }) => id === incoming.id) ?? -1;
    if (!current || !group || index < 0) return;
    current[index] = group;
    this.lookFor([group]);
    this.announceGroups();
  }

  private announceGroups(): void {
    this.sportsGroups.next([...(this.sportsGroups.value ?? [])]);
  }
}

/** The tree as one list, each group before its children. A group gets `childrenCount` in place of its `children`. */
function flatten(groups: SportsGroup[]): SportsGroup[] {
  return groups.flatMap((group) => {
    const { children, ...rest } = group;
    return children ? [{ ...rest, childrenCount: children.length }, ...flatten(children)] : [group];
  });
}

/** The path from the sport down to the group. Empty for an unknown id. */
function pathOf(id: number, all: SportsGroup[]): SportsGroup[] {
  const path: SportsGroup[] = [];
  const byId = new Map(all.map((group) => [group.id, group]));
  for (let group = byId.get(id); group && !path.includes(group); group = byId.get(group.parentId)) path.unshift(group);
  return path;
}

import { Service } from '@angular/core';
import type { NavigationExtras } from '@angular/router';
import { BehaviorSubject, type Observable, ReplaySubject } from 'rxjs';
import type { OfferType } from '../../shared/enums/app.enums';
import type { SportsGroup } from '../../shared/models/sports-group.model';
import type { ChannelId, ChannelName } from '../live/websocket.service';
import { notBuilt } from '../not-built';
import { BaseApiService } from '../sportsbook/base-api.service';

/** The offer's tree: sports, regions, leagues. */
@Service()
export class SportsGroupsService extends BaseApiService {
  readonly treeDataCache = new ReplaySubject<SportsGroup[]>(1);
  readonly sportsGroupsFlattenedSubject$ = new BehaviorSubject<SportsGroup[] | null>(null);
  /** The list that was read last, kept current by the channel "sportsGroups" and changed in place. */
  readonly sportsGroups = new BehaviorSubject<SportsGroup[] | null>(null);
  /** Kept here by the sports-group list for itself. */
  isWsServiceSubscribed = false;

  getTreeData(): Observable<SportsGroup[]> {
    return this.treeDataCache.asObservable();
  }
  getFlattenedData(): Observable<SportsGroup[] | null> {
    return this.sportsGroupsFlattenedSubject$.asObservable();
  }
  sportsGroupsSubscription(parentIds: ChannelId[] = []): Observable<SportsGroup[]> {
    return notBuilt(parentIds);
  }
  getData(parentIds: ChannelId[] = [], groupIds: ChannelId[] = []): Promise<SportsGroup[]> {
    return notBuilt(parentIds, groupIds);
  }
  getSingleData(id: ChannelId): Observable<SportsGroup> {
    return notBuilt(id);
  }
  subscribeChannel(channel: ChannelName, id: ChannelId): void {
    notBuilt(channel, id);
  }
  openSportsGroupFromAnywhere(id: number, offerType?: OfferType, extras?: NavigationExtras): void {
    notBuilt(id, offerType, extras);
  }
}

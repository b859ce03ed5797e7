import { Service, inject } from '@angular/core';
import { Observable, Subscription, defer, map, retry, share, switchMap } from 'rxjs';
import { MatchesService } from '../../../offer/store/matches.service';
import { SportsGroupsService } from '../../../offer/store/sports-groups.service';
import { patience } from '../../../core/requests/patience';
import { type MatchPackage, MatchPackageManager } from './match-package-manager';

/** The sports with matches in play, kept current while somebody reads them. */
@Service()
export class MobileMenuLiveService {
  private readonly groups = inject(SportsGroupsService);
  private readonly matches = inject(MatchesService);
  readonly wsChannel = 'matches';
  readonly sportsGroupId = 1;
  private readonly listKey = `${this.wsChannel}_${this.sportsGroupId}`;
  private manager = new MatchPackageManager();

  /** A new list whenever a sport comes in. All readers share one reading and one place in the channel. */
  readonly packages = new Observable<MatchPackage[]>((reader) => {
    const work = new Subscription();
    let isFollowing = false;
    const publish = () => reader.next([...this.packagesArray]);
    const reading = this.fetchMatches().subscribe(() => {
      publish();
      if (!isFollowing) work.add(this.startSocketUpdate(publish));
      isFollowing = true;
    });
    work.add(reading);
    return work;
  }).pipe(share());

  get packagesArray(): MatchPackage[] {
    return this.manager.packages;
  }

  /** Each answer, the kept one and the network's, makes the packages anew. */
  private fetchMatches(): Observable<void> {
    return defer(() => this.groups.getData([this.sportsGroupId])).pipe(
      switchMap((sports) => {
        const ids = sports.filter(({ count }) => count.live).map(({ id }) => id);
        return this.matches
          .matchesSubscription(ids, true, undefined, undefined, this.listKey)
          .pipe(map((matches) => void (this.manager = new MatchPackageManager(matches, sports))));
      }),
      retry({ delay: (_, attempt) => patience(attempt, this.matches.wsService.opened$) }),
    );
  }

  private startSocketUpdate(sportAdded: () => void): Subscription {
    this.matches.subscribeChannel(this.wsChannel, this.sportsGroupId, { isLive: true });
    const changes = this.matches.matchUpdater.subscribe(({ match }) => {
      if (this.manager.manageMatchInPackage(match)) sportAdded();
    });
    changes.add(this.matches.listOf(this.listKey).subscribe((matches) => this.manager.keepOnly(matches)));
    changes.add(() => this.matches.wsService.unsubscribe(this.wsChannel, this.sportsGroupId));
    return changes;
  }
}

import { Service, inject } from '@angular/core';
import { defer, distinctUntilChanged, map, retry, share } from 'rxjs';
import { WebsocketService } from '../../../core/live/websocket.service';
import { backoff } from '../../../core/requests/backoff';
import { poll } from '../../../core/requests/poll';
import { SportsGroupsService } from '../../../offer/store/sports-groups.service';

const MINUTE = 60_000;
const ALL_SPORTS = 1;

/**
 * Loads the sports that have live matches. This list changes so rarely that subscribing to every match would be a
 * waste.
 */
@Service()
export class MobileMenuLiveService {
  private readonly groups = inject(SportsGroupsService);
  private readonly connection = inject(WebsocketService);

  /**
   * The sports with live matches. They are loaded every minute while anybody subscribes, and all subscribers share one
   * request.
   */
  readonly sports = poll(MINUTE, () =>
    defer(() => this.groups.getData([ALL_SPORTS])).pipe(
      retry({ delay: (_, attempt) => backoff(attempt, this.connection.opened$) }),
    ),
  ).pipe(
    map((sports) => sports.filter(({ count }) => count.live)),
    // An unchanged list isn't emitted again, because each emission scrolls the strip back to the selected sport.
    distinctUntilChanged(
      (before, now) => before.length === now.length && before.every(({ id }, i) => id === now[i]?.id),
    ),
    share(),
  );
}

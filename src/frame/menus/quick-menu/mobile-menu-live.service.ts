import { Service, inject } from '@angular/core';
import { defer, distinctUntilChanged, map, retry, share } from 'rxjs';
import { WebsocketService } from '../../../core/live/websocket.service';
import { backoff } from '../../../core/requests/backoff';
import { poll } from '../../../core/requests/poll';
import { SportsGroupsService } from '../../../offer/store/sports-groups.service';

const MINUTE = 60_000;
const ALL_SPORTS = 1;

/** The sports with matches in play. They change so rarely that live updates of every match would be a waste. */
@Service()
export class MobileMenuLiveService {
  private readonly groups = inject(SportsGroupsService);
  private readonly connection = inject(WebsocketService);

  /** The sports are loaded every minute while there are subscribers, who all share one request. */
  readonly sports = poll(MINUTE, () =>
    defer(() => this.groups.getData([ALL_SPORTS])).pipe(
      retry({ delay: (_, attempt) => backoff(attempt, this.connection.opened$) }),
    ),
  ).pipe(
    map((sports) => sports.filter(({ count }) => count.live)),
    // Only a changed list is emitted: each new one scrolls the strip back to the chosen sport.
    distinctUntilChanged(
      (before, now) => before.length === now.length && before.every(({ id }, i) => id === now[i]?.id),
    ),
    share(),
  );
}

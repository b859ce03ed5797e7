import { Service, inject } from '@angular/core';
import { Observable, Subscription, retry, skip } from 'rxjs';
import type { Match } from '../../records/match.model';
import type { MatchesListOptions } from './matches-list-options.model';
import { Stats } from '../../records/stats.model';
import type { ChannelId, ChannelName } from '../../core/live/websocket.service';
import { backoff } from '../../core/requests/backoff';
import { MatchesService } from './matches.service';

const FOOTBALL_ID = 5;
const TENNIS_ID = 10;
const VOLLEYBALL_ID = 71;

@Service()
export class MatchesListService {
  protected readonly matchesService = inject(MatchesService);

  getDefaultDataMatches(options: MatchesListOptions): Observable<Match[]> {
    const { top, limit = 0, isLive, sportsGroupsId, dateFrom, dateTo } = options;
    const key = listKey(options);
    return top
      ? this.matchesService.topMatchesSubscription(limit, isLive, key)
      : this.matchesService.matchesSubscription(sportsGroupsId, isLive, dateFrom, dateTo, key);
  }

  /**
   * Emits the whole list of matches after every response, and whenever a match is added or removed. Changed odds aren't
   * emitted here, but by the store's notifications.
   */
  getSource(options: MatchesListOptions): Observable<Match[]> {
    return new Observable((screen) => {
      const follow = new Subscription();
      let isListShown = false;
      const read = this.getDefaultDataMatches(options)
        .pipe(
          retry({
            delay: (_, attempt) => {
              options.readFailed?.();
              const loadedByAnotherScreen = this.matchesService.listOf(listKey(options)).pipe(skip(1));
              // These triggers are used only until the screen shows the list, from the cache or from the server.
              // Afterwards, `CatchingUp` reloads the list when the live connection opens again.
              const retryTriggers = isListShown ? [] : [this.matchesService.wsService.opened$, loadedByAnotherScreen];
              return backoff(attempt, ...retryTriggers);
            },
          }),
        )
        .subscribe((matches) => {
          if (isListShown) return;
          isListShown = true;
          follow.add(followsItsLeagues(options) ? this.followLeagues(options) : this.followLive(options));
          const list = this.matchesService.listOf(listKey(options));
          const show = (set: Match[]) => {
            options.beforeList?.(list.isStored);
            screen.next(set);
          };
          show(matches);
          // Skips the list's current value, which the screen has just received.
          follow.add(list.pipe(skip(1)).subscribe(show));
        });
      return () => {
        read.unsubscribe();
        follow.unsubscribe();
        // If the screen closes before the server has responded, the list may still contain cached odds. It is emptied,
        // because nothing would update these odds any more.
        const list = this.matchesService.listOf(listKey(options));
        if (!list.sourceAddress && !list.observed) list.next([]);
      };
    });
  }

  /** Whether a live update may add this match to the list. */
  takesIn(_match: Match): boolean {
    return true;
  }

  /**
   * Gives every match a `Stats` object. For live matches, the object also says which period is being played, such as
   * extra time.
   */
  initMatchesStats(matches: Match[]): void {
    for (const match of matches) {
      const stats = new Stats(match.stats);
      const [sport] = match.sportsGroups ?? [];
      if (match.isLive && sport) stats.getPeriodDependedData(sport.label);
      match.stats = stats;
    }
  }

  /** Copies the score from an update. For live matches, also copies the clock and the period. */
  initWsMatchStats(target: Match, incoming: Match): void {
    const stats = new Stats(target.stats);
    stats.score = incoming.stats?.score;
    if (incoming.isLive) {
      stats.remainingTime = incoming.stats?.remainingTime;
      stats.currentMinute = incoming.stats?.currentMinute;
      stats.period = incoming.stats?.period;
      // The event type decides what the number in `period` means. In football, 1 is normally the first half. If the
      // event type is "period", 1 is the half-time break.
      stats.eventType = incoming.stats?.eventType;
      const [sport] = incoming.sportsGroups ?? [];
      if (sport) stats.getPeriodDependedData(sport.label);
    }
    target.stats = stats;
  }

  /** Subscribes to live updates for the list with these options. Unsubscribe to stop them. */
  followLive({ wsChannel, isLive, ...options }: MatchesListOptions): Subscription {
    const channel = wsChannel as ChannelName;
    const ids: ChannelId[] = isLive && options.limit ? ['live'] : channelIds({ wsChannel, isLive, ...options });
    for (const id of ids) this.matchesService.subscribeChannel(channel, id, { isLive });
    return new Subscription(() => {
      for (const id of ids) this.matchesService.wsService.unsubscribe(channel, id);
    });
  }

  /** Subscribes to live updates of the leagues in the list. The leagues are determined again after each response. */
  private followLeagues(options: MatchesListOptions): Subscription {
    const channel = options.wsChannel as ChannelName;
    const list = this.matchesService.listOf(listKey(options));
    let followed: readonly number[] = [];
    // Subscribes to the new channels before it unsubscribes from the old ones. Subscriptions are counted, so a channel
    // that is in both lists stays open.
    const follow = (ids: readonly number[]) => {
      for (const id of ids) this.matchesService.subscribeChannel(channel, id, { isLive: false });
      for (const id of followed) this.matchesService.wsService.unsubscribe(channel, id);
      followed = ids;
    };
    const following = list.subscribe((matches) => {
      const leagues = [...new Set(matches.flatMap(({ sportsGroups }) => sportsGroups?.at(-1)?.id ?? []))];
      list.channels = leagues.map((id) => `${channel}_${id}`);
      follow(leagues);
    });
    following.add(() => follow([]));
    return following;
  }
}

/**
 * Whether the list gets its live updates through the leagues of its matches. Upcoming top matches need this, because
 * the server has no live channel for them. Shop displays, which set `ownList`, reload their list instead.
 */
const followsItsLeagues = ({ top, isLive, ownList }: MatchesListOptions): boolean => !!top && !isLive && !ownList;

function channelIds({ isLive, sportsGroupsId, parentId, top }: MatchesListOptions): number[] {
  if (!isLive && sportsGroupsId?.length && sportsGroupsId[0] !== parentId) return sportsGroupsId;
  return top && !isLive ? [FOOTBALL_ID, TENNIS_ID, VOLLEYBALL_ID] : [parentId];
}

export function listKey(options: MatchesListOptions): string {
  const owner = options.ownList ? `#${options.ownList}` : '';
  if (options.isLive && options.limit) return `matches_live${owner}`;
  if (followsItsLeagues(options)) return 'matches_top';
  const channels = channelIds(options).map((id) => `${options.wsChannel}_${id}`);
  return channels.join(',') + owner;
}

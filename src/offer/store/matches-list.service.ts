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

/** Turns a list screen's options into one stream of match lists. All its subscriptions end when the screen closes. */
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
   * Emits the whole list of matches after every answer, and whenever a match joins or leaves it. Changed odds come
   * through the store's notifications instead.
   */
  getSource(options: MatchesListOptions): Observable<Match[]> {
    return new Observable((screen) => {
      const follow = new Subscription();
      let isFollowing = false;
      const read = this.getDefaultDataMatches(options)
        .pipe(
          retry({
            delay: (_, attempt) => {
              options.readFailed?.();
              // A first read that failed is repeated here. The store repeats reads only for lists that somebody
              // follows, and this list is followed only once it has an answer.
              const filledByAnother = this.matchesService.listOf(listKey(options)).pipe(skip(1));
              const hopes = isFollowing ? [] : [this.matchesService.wsService.opened$, filledByAnother];
              return backoff(attempt, ...hopes);
            },
          }),
        )
        .subscribe((matches) => {
          if (isFollowing) return;
          isFollowing = true;
          follow.add(followsItsLeagues(options) ? this.followLeagues(options) : this.followLive(options));
          const list = this.matchesService.listOf(listKey(options));
          const show = (set: Match[]) => {
            options.beforeList?.(list.isStored);
            screen.next(set);
          };
          show(matches);
          // The screen has just received the list's current value, so that value is skipped.
          follow.add(list.pipe(skip(1)).subscribe(show));
        });
      return () => {
        read.unsubscribe();
        follow.unsubscribe();
        // When its screen closes, a list that holds only a cached answer is emptied: a bet may keep the list in the
        // store, but nobody asks the server for it any more.
        const list = this.matchesService.listOf(listKey(options));
        if (!list.sourceAddress && !list.observed) list.next([]);
      };
    });
  }

  /** Whether a match that is announced later may come into the list. */
  takesIn(_match: Match): boolean {
    return true;
  }

  /**
   * Gives every match a `Stats` object. For a live match this also says what its period's number means, such as extra
   * time.
   */
  initMatchesStats(matches: Match[]): void {
    for (const match of matches) {
      const stats = new Stats(match.stats);
      const [sport] = match.sportsGroups ?? [];
      if (match.isLive && sport) stats.getPeriodDependedData(sport.label);
      match.stats = stats;
    }
  }

  /** Takes the score from the incoming update, and for a live match also the clock and the period. */
  initWsMatchStats(target: Match, incoming: Match): void {
    const stats = new Stats(target.stats);
    stats.score = incoming.stats?.score;
    if (incoming.isLive) {
      stats.remainingTime = incoming.stats?.remainingTime;
      stats.currentMinute = incoming.stats?.currentMinute;
      stats.period = incoming.stats?.period;
      // The event's type says whether the period's number also counts the breaks.
      stats.eventType = incoming.stats?.eventType;
      const [sport] = incoming.sportsGroups ?? [];
      if (sport) stats.getPeriodDependedData(sport.label);
    }
    target.stats = stats;
  }

  /** Subscribes to the channels that feed the list of these options, until the returned subscription ends. */
  followLive({ wsChannel, isLive, ...options }: MatchesListOptions): Subscription {
    const channel = wsChannel as ChannelName;
    const ids: ChannelId[] = isLive && options.limit ? ['live'] : channelIds({ wsChannel, isLive, ...options });
    for (const id of ids) this.matchesService.subscribeChannel(channel, id, { isLive });
    return new Subscription(() => {
      for (const id of ids) this.matchesService.wsService.unsubscribe(channel, id);
    });
  }

  /**
   * Subscribes to updates of the leagues whose matches are in the list. These leagues are determined again after each
   * answer.
   */
  private followLeagues(options: MatchesListOptions): Subscription {
    const channel = options.wsChannel as ChannelName;
    const list = this.matchesService.listOf(listKey(options));
    let followed: readonly number[] = [];
    // The new channels are subscribed to before the old ones are left. Subscriptions are counted, so a channel that is
    // among both stays subscribed all the time.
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
 * Whether a list follows the leagues of its matches: upcoming top matches may be of any sport. A shop's display doesn't
 * need that, as it reads its own list again at intervals.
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

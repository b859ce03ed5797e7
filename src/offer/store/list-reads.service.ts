import { Service, inject } from '@angular/core';
import { Observable, type Subscription } from 'rxjs';
import type { Match } from '../../records/match.model';
import { CacheStorageService } from '../../core/live/cache-storage.service';
import { readMatches } from '../../core/sportsbook/answers';
import { CatchingUp } from './catching-up.service';
import { markFresh, newMoment } from './freshness';
import { MatchStore } from './match-store.service';
import type { MatchList } from './match-list';
import { type ListRequest, MatchesReads } from './matches-reads.service';
import { UnconfirmedMatches } from './unconfirmed-matches.service';

/** Fills the store's lists of matches: with the cached answer first, if any, then with the network's. */
@Service()
export class ListReads {
  private readonly cacheStorage = inject(CacheStorageService);
  private readonly store = inject(MatchStore);
  private readonly reads = inject(MatchesReads);
  private readonly catchingUp = inject(CatchingUp);
  private readonly unconfirmed = inject(UnconfirmedMatches);

  /** Asks the cache and the server for matches; each answer becomes the store's list with this key. */
  fill(listKey: string, question: ListRequest): Observable<Match[]> {
    const { url, params, live } = question;
    const cacheKey = `${url}?${params.toString()}`;
    return new Observable((reader) => {
      let isAnswered = false;
      let awaited: Subscription | undefined;
      const publish = (matches: Match[], isStored: boolean, answerOf?: string) => {
        const list = this.store.listOf(listKey);
        list.isStored = isStored;
        list.sourceAddress = answerOf;
        list.takesLive ||= live;
        list.next(matches);
        reader.next(matches);
      };
      const list = this.store.listOf(listKey);
      const read = () => this.reads.list(question);
      list.read ??= read;
      // Whether live updates have kept the list current. An empty list doesn't count: it may exist only because a bet
      // is subscribed to its channel.
      const wasFollowed = list.value.length > 0 && this.store.isFollowed(list);
      // A list that was filled from this very address is shown as it is: thanks to live updates, it is more current
      // than any cached copy.
      const filledFrom = list.sourceAddress === cacheKey ? cacheKey : undefined;
      const early = filledFrom ? Promise.resolve(list.value) : this.readCache(list, cacheKey);
      const shown = early
        .then((matches) => {
          if (isAnswered || reader.closed) return;
          // A match may be out of date unless it is in a list that somebody follows. A list that was left a moment ago
          // doesn't count: no live updates have reached it since.
          const isOld = ({ id }: Match) => !this.store.recordsOf(id).size;
          this.unconfirmed.add(matches.filter(isOld).map(({ id }) => id));
          publish(matches, true, filledFrom);
          // Stays subscribed to the list until its screen subscribes. If nobody followed the list, its old odds could
          // be tapped before the server has confirmed them.
          awaited = this.store.listOf(listKey).subscribe();
        })
        .catch(() => undefined);
      const asked = newMoment();
      const request = read().subscribe({
        next: (matches) => {
          isAnswered = true;
          const target = this.store.listOf(listKey);
          for (const match of matches) this.store.keepLaterUpdate(match, target.find(match.id), asked);
          target.read = read;
          const { channels } = target;
          publish(live ? target.withArrivals(matches, asked) : matches, false, cacheKey);
          this.store.confirm(...matches);
          reader.complete();
          const stored = this.cacheStorage.cache(cacheKey, { headers: this.reads.headers });
          // Whether live updates reached the whole list until now. A list that follows the leagues of its matches may
          // have got new leagues with this answer.
          const isFollowed = wasFollowed && target.channels.every((channel) => channels.includes(channel));
          if (isFollowed) stored.catch(() => undefined);
          else void this.closeGap(target, cacheKey, stored);
        },
        error: (error: unknown) => void shown.then(() => reader.error(error)),
      });
      return () => {
        request.unsubscribe();
        awaited?.unsubscribe();
      };
    });
  }

  /**
   * The cached matches. If the list already holds a match, the list's own record is returned: another screen may keep
   * that record current.
   */
  private async readCache(list: MatchList, cacheKey: string): Promise<Match[]> {
    const matches = readMatches(await this.cacheStorage.search<Match>(cacheKey));
    return matches.map((match) => list.find(match.id) ?? match);
  }

  /**
   * Finds the changes between the server's answer and the subscription to the live channel, which no live update has
   * reported. A second answer, which is loaded for the cache anyway, contains them.
   */
  private async closeGap(list: MatchList, cacheKey: string, stored: Promise<boolean>): Promise<void> {
    const asked = newMoment();
    try {
      if (!(await stored)) return;
      const matches = readMatches(await this.cacheStorage.search<Match>(cacheKey));
      matches.forEach((match) => markFresh(match, asked));
      this.catchingUp.takeOverList(list, matches, asked, list.sourceAddress === cacheKey);
    } catch {
      if (this.store.isFollowed(list)) this.catchingUp.readAgain(list).subscribe();
    }
  }
}

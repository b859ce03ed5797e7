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
import { StaleMatches } from './stale-matches.service';

/** Fills the store's lists of matches: first from the cache, if possible, and then from the server. */
@Service()
export class ListReads {
  private readonly cacheStorage = inject(CacheStorageService);
  private readonly store = inject(MatchStore);
  private readonly reads = inject(MatchesReads);
  private readonly catchingUp = inject(CatchingUp);
  private readonly stale = inject(StaleMatches);

  /**
   * Loads matches from the cache and from the server into the store's list `listKey`. Each response replaces the list's
   * content.
   */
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
      // Whether live updates have kept the list current. An empty list doesn't count, because it may never have been
      // loaded.
      const wasFollowed = list.value.length > 0 && this.store.isFollowed(list);
      // If the list was filled from the same address before, it is shown as it is. Live updates have made it more
      // current than the cached response.
      const filledFrom = list.sourceAddress === cacheKey ? cacheKey : undefined;
      const early = filledFrom ? Promise.resolve(list.value) : this.readCache(list, cacheKey);
      const shown = early
        .then((matches) => {
          if (isAnswered || reader.closed) return;
          // If `recordsOf` returns nothing, the match gets no live updates, so its cached odds may be outdated.
          const isOld = ({ id }: Match) => !this.store.recordsOf(id).size;
          this.stale.add(matches.filter(isOld).map(({ id }) => id));
          publish(matches, true, filledFrom);
          // Players must not tap cached odds before the server has confirmed them. The app blocks such taps only in
          // lists that are in use, and a subscription keeps the list in use.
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
          // Whether live updates have covered the whole list until now. They haven't if this response contains a new
          // league, because the list wasn't subscribed to that league's channel.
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
   * Returns the cached matches. For matches that are already in the list, returns the list's own objects instead,
   * because live updates may have kept them current.
   */
  private async readCache(list: MatchList, cacheKey: string): Promise<Match[]> {
    const matches = readMatches(await this.cacheStorage.search<Match>(cacheKey));
    return matches.map((match) => list.find(match.id) ?? match);
  }

  /**
   * A list is loaded first and gets live updates a moment later. Odds that changed in between are taken from a second
   * response of the server.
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

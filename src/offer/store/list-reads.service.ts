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
          // Matches without live updates may be out of date.
          const isOld = ({ id }: Match) => !this.store.recordsOf(id).size;
          this.stale.add(matches.filter(isOld).map(({ id }) => id));
          publish(matches, true, filledFrom);
          // Keeps the list in use until the screen itself subscribes to it. Otherwise, its matches would no longer be
          // marked as unconfirmed, and their old odds could be tapped.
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
   * Returns the cached matches. If the list already contains a match, its object is returned instead, because live
   * updates may have kept it current.
   */
  private async readCache(list: MatchList, cacheKey: string): Promise<Match[]> {
    const matches = readMatches(await this.cacheStorage.search<Match>(cacheKey));
    return matches.map((match) => list.find(match.id) ?? match);
  }

  /**
   * Applies changes that no live update reports, because they were made after the server's response and before the
   * subscription to the live channel. They are taken from a second response.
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

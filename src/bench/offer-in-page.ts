import { HttpResponse, provideHttpClient, withInterceptors } from '@angular/common/http';
import type { EnvironmentProviders, Provider } from '@angular/core';
import { provideRouter } from '@angular/router';
import { delay, of } from 'rxjs';
import { CacheStorageService } from '../core/live/cache-storage.service';
import type { MatchesService } from '../offer/store/matches.service';
import type { Match } from '../records/match.model';
import { type FeedOrder, startFeed, tree } from './offer-feed';

const feed = startFeed();
let socket: { onopen?(): void; onmessage?(event: { data: unknown }): void } = {};

/** Replaces the connection to the server with the bench's own feed of live updates. */
Object.assign(globalThis, {
  WebSocket: class {
    static OPEN = 1;
    readyState = 1;
    constructor() {
      socket = this as typeof socket;
      setTimeout(() => socket.onopen?.());
    }
    send(): void {
      // Sends the pong at once. If it waited behind a flood of updates, it would be too late, and the app would
      // reconnect.
      socket.onmessage?.({ data: '{"action":"pong"}' });
    }
    close(): void {}
  },
});

/** Returns providers that let the app's stores load `offer` without a server. */
export const offerInPage = (offer: readonly Match[]): (Provider | EnvironmentProviders)[] => [
  provideRouter([]),
  // Replaces the cache with an empty one. The real cache may contain matches that the stand-in server has sent.
  { provide: CacheStorageService, useValue: { cache: async () => false, search: () => Promise.reject('empty') } },
  provideHttpClient(
    withInterceptors([
      ({ url }) =>
        of(new HttpResponse({ body: structuredClone(url.includes('sports-groups') ? tree : offer) })).pipe(delay(0)),
    ]),
  ),
];

/**
 * Sends live updates to the store, with `perSecond` changed odds a second. `heard` is called with each message after
 * the store has received it.
 */
export const flood = (
  store: MatchesService,
  perSecond: number,
  seconds: number,
  heard?: (item: Match) => void,
): Promise<void> =>
  new Promise((resolve) => {
    let isFirst = true;
    feed.onmessage = ({ data }) => {
      // The measurement starts with the first message, so that it doesn't include copying the offer to the feed's
      // worker.
      if (isFirst) performance.mark('start');
      isFirst = false;
      if (data === 'end') return resolve();
      socket.onmessage?.({ data });
      heard?.(JSON.parse(data as string) as Match);
    };
    feed.postMessage({ matches: store.listOf('matches_1').value, perSecond, seconds } satisfies FeedOrder);
  });

export const painted = (): Promise<void> => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

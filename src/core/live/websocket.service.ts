import { DestroyRef, Service, inject } from '@angular/core';
import { BehaviorSubject, Subject, fromEvent } from 'rxjs';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { config } from '../../environments/config';
import { environment } from '../../environments/environment';
import type { Match } from '../../records/match.model';
import type { EarlyCashoutValue, PersonalMessage } from '../../records/offer-updates.model';
import { HeldWhileHidden } from './held-while-hidden';
import { type LiveMarket, type LiveMessage, type LiveSportsGroup, readLiveMessage } from './live-messages';
import { VisibilityService } from './visibility.service';

export type ChannelName = 'matches' | 'markets' | 'sportsGroups' | 'user';
export type ChannelId = number | string;

const FILTER_KEYS: Record<ChannelName, string> = {
  sportsGroups: '_parent',
  matches: '_sports_group',
  markets: '_sport_event',
  user: 'session_id',
};

/**
 * In ms: a lost connection is reported to the player only after this time, because switching to another network takes
 * some seconds.
 */
const LOSS_TIME = 5000;
/**
 * In ms: the longest pause between two attempts to connect. Each app shortens it at random, so that not all apps
 * reconnect at the same moment.
 */
const LONGEST_PAUSE = 60_000;
const LIVE_MATCHES = 'matches_1';
/** Updates from this channel change matches that are already in a list. They never add matches to it. */
export const TOP_LIVE_MATCHES = 'matches_live';

/**
 * The app's only live connection. Several components can subscribe to the same channel. The server is notified only of
 * the first subscription and of the last cancellation.
 */
@Service()
export class WebsocketService {
  private readonly visibility = inject(VisibilityService);
  private readonly heldUpdates: { clear(): void }[] = [];

  /** Emits a match that must be added to a list. `list` is the list's name in the offer's store. */
  readonly addMatch = this.held<{ list: string; incoming: Match }>(({ list, incoming }) => `${list} ${incoming.id}`);
  readonly updateMatch = this.held<{ list: string; incoming: Match }>(({ list, incoming }) => `${list} ${incoming.id}`);
  /**
   * Emits a live match that must be added to `list`. The app takes the match from its list of all live matches, so the
   * match isn't loaded from the server.
   */
  readonly copyMatch = this.held<{ list: string; match: Match; incoming: Match }>(
    ({ list, match }) => `${list} ${match.id}`,
  );
  readonly addMarket = this.held<{ incoming: LiveMarket }>(({ incoming }) => `${incoming.id}`);
  readonly updateMarket = this.held<{ incoming: LiveMarket }>(({ incoming }) => `${incoming.id}`);
  readonly addSportsGroup = this.held<{ incoming: LiveSportsGroup }>(({ incoming }) => `${incoming.id}`);
  readonly updateSportsGroup = this.held<{ incoming: LiveSportsGroup }>(({ incoming }) => `${incoming.id}`);
  readonly myBet$ = new Subject<EarlyCashoutValue>();
  readonly personalWs$ = new Subject<PersonalMessage>();

  readonly opened$ = new Subject<void>();
  /**
   * Emits each time the connection has opened, if anything is subscribed to live updates. The subscribed matches, odds
   * or coupons may have changed since they were last loaded.
   */
  readonly reopened$ = new Subject<void>();
  openings = 0;
  /** True if the connection has been missing for longer than `LOSS_TIME`. */
  readonly isLost$ = new BehaviorSubject(false);

  /**
   * These four functions look up which matches, markets and sports groups the app has loaded. The offer's store sets
   * them.
   */
  getMatch?: (list: string, id: number) => Match | undefined;
  getChannels?: (channel: string) => Iterable<string>;
  hasMarket?: (id: number) => boolean;
  /** Whether the app has loaded the sports group with this id. Undefined while the list of sports groups is missing. */
  hasSportsGroup?: (id: number) => boolean | undefined;

  private readonly MAX_TRY_PINGS = 1;
  private readonly pingTime = 5000;
  private readonly subscribers = new Map<string, number>();
  private socket?: WebSocket;
  private send?: (message: object) => void;
  private socketOpened = false;
  private pingCount = 0;
  private connectTime = 0;
  private openedAt = 0;
  private lossTimer?: ReturnType<typeof setTimeout>;
  private retryTimer?: ReturnType<typeof setTimeout>;
  private pingTimer?: ReturnType<typeof setInterval>;

  constructor() {
    this.visibility.activityChange().subscribe((isActive) => (isActive ? this.connect() : this.disconnect()));
    // Reconnects as soon as the device is online again. The next regular attempt may be a minute away.
    fromEvent(window, 'online')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.reconnect());
    // Closes the connection as soon as the device is offline. The socket itself would notice this only after several
    // unanswered pings.
    fromEvent(window, 'offline')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.socketOpened && this.closed());
    inject(DestroyRef).onDestroy(() => this.disconnect());
  }

  subscribe(channel: ChannelName, id: ChannelId = 1): void {
    const key = `${channel}_${id}`;
    const count = this.subscribers.get(key) ?? 0;
    this.subscribers.set(key, count + 1);
    if (!count && this.socketOpened) this.request('subscribe', channel, id);
  }

  unsubscribe(channel: ChannelName, id: ChannelId = 1): void {
    const key = `${channel}_${id}`;
    const count = this.subscribers.get(key) ?? 0;
    if (!count) return;
    if (count > 1) this.subscribers.set(key, count - 1);
    else this.subscribers.delete(key);
    if (count === 1 && this.socketOpened) this.request('unsubscribe', channel, id);
  }

  isSubscribed(channelKey: string): boolean {
    return this.subscribers.has(channelKey);
  }

  connect(): void {
    this.connectTime = 1000 + Math.floor(Math.random() * 500);
    if (this.send) return;
    this.createSocket();
    this.retryLater();
  }

  disconnect(): void {
    clearTimeout(this.retryTimer);
    this.dropSocket();
    this.endLoss();
  }

  private reconnect(): void {
    if (this.socketOpened || !this.visibility.activityChangeSubject$.value) return;
    this.dropSocket();
    this.connect();
  }

  /**
   * Reconnects at once if the connection was stable. If it was closed right after opening, the app waits before the
   * next attempt, and longer each time.
   */
  private closed(): void {
    const wasSteady = Date.now() - this.openedAt > Math.min(this.connectTime, this.pingTime);
    this.dropSocket();
    if (wasSteady) this.connect();
    else this.retryLater();
  }

  private retryLater(): void {
    clearTimeout(this.retryTimer);
    this.retryTimer = setTimeout(() => {
      if (this.socketOpened) return;
      this.dropSocket();
      this.createSocket();
      this.connectTime = Math.min(2 * this.connectTime, LONGEST_PAUSE - Math.floor(Math.random() * 10_000));
      this.retryLater();
    }, this.connectTime);
  }

  private createSocket(): void {
    this.lossTimer ??= setTimeout(() => this.isLost$.next(true), LOSS_TIME);
    const socket = new WebSocket(`${environment.gatewaysUrl.sportsBookWs}?language=${config.locale}`);
    const whileCurrent = (react: () => void) => () => {
      if (this.socket === socket) react();
    };
    socket.onopen = whileCurrent(() => this.opened());
    socket.onclose = whileCurrent(() => this.socketOpened && this.closed());
    socket.onmessage = ({ data }) => whileCurrent(() => this.receive(data))();
    this.socket = socket;
    this.send = (message) => {
      if (socket.readyState === WebSocket.OPEN) socket.send(JSON.stringify(message));
    };
  }

  private dropSocket(): void {
    clearInterval(this.pingTimer);
    this.pingCount = 0;
    this.socketOpened = false;
    this.send = undefined;
    // Drops the updates that are still held back. All matches and markets will be loaded again, and these older updates
    // would overwrite them.
    for (const updates of this.heldUpdates) updates.clear();
    const socket = this.socket;
    this.socket = undefined;
    socket?.close();
  }

  private endLoss(): void {
    clearTimeout(this.lossTimer);
    this.lossTimer = undefined;
    if (this.isLost$.value) this.isLost$.next(false);
  }

  private opened(): void {
    this.socketOpened = true;
    this.openedAt = Date.now();
    this.openings++;
    const waiting = [...this.subscribers.keys()];
    for (const key of waiting) {
      const [channel, id] = splitKey(key);
      this.request('subscribe', channel, id);
    }
    clearInterval(this.pingTimer);
    this.pingTimer = setInterval(() => this.ping(), this.pingTime);
    this.endLoss();
    this.opened$.next();
    if (waiting.length) this.reopened$.next();
  }

  private ping(): void {
    if (this.pingCount > this.MAX_TRY_PINGS) {
      this.dropSocket();
      this.connect();
    } else {
      this.send?.({ action: 'ping' });
      this.pingCount++;
    }
  }

  private request(action: 'subscribe' | 'unsubscribe', channel: ChannelName, id: ChannelId): void {
    this.send?.({ action, channel, params: { filter: { [FILTER_KEYS[channel]]: id } } });
  }

  private receive(data: unknown): void {
    const message = readLiveMessage(data);
    if (message) this.route(message);
    else console.warn('Dropped a live message that makes no sense');
  }

  private route(message: LiveMessage): void {
    switch (message.kind) {
      case 'pong':
        this.pingCount = 0;
        break;
      case 'match':
        for (const list of this.getChannels?.(message.channel) ?? []) this.routeMatch(list, message);
        break;
      case 'market':
        if (this.hasMarket)
          (this.hasMarket(message.item.id) ? this.updateMarket : this.addMarket).next({ incoming: message.item });
        break;
      case 'sportsGroup': {
        const isListed = this.hasSportsGroup?.(message.item.id);
        if (isListed !== undefined)
          (isListed ? this.updateSportsGroup : this.addSportsGroup).next({ incoming: message.item });
        break;
      }
      case 'user':
        if (message.data['betslipId'] && message.data['value'])
          this.myBet$.next(message.data as unknown as EarlyCashoutValue);
        else if (message.data['id']) this.personalWs$.next(message.data as unknown as PersonalMessage);
    }
  }

  private routeMatch(list: string, { channel, item }: { channel: string; item: Match }): void {
    const live = this.getMatch?.(LIVE_MATCHES, item.id);
    if (this.getMatch?.(list, item.id) || channel === TOP_LIVE_MATCHES) this.updateMatch.next({ list, incoming: item });
    else if (live) this.copyMatch.next({ list, match: live, incoming: item });
    else this.addMatch.next({ list, incoming: item });
  }

  private held<Update>(keyOf: (update: Update) => string): HeldWhileHidden<Update> {
    const updates = new HeldWhileHidden(this.visibility.visibilityChange(), keyOf);
    this.heldUpdates.push(updates);
    return updates;
  }
}

/** Splits a key such as "matches_5" into the channel's name and id. The server expects a numeric id as a number. */
function splitKey(key: string): [ChannelName, ChannelId] {
  const end = key.indexOf('_');
  const id = key.slice(end + 1);
  // Converts an id to a number only if no digit is lost. A session's id may have more digits than a JavaScript number
  // can hold.
  return [key.slice(0, end) as ChannelName, String(Number(id)) === id ? Number(id) : id];
}

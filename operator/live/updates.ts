import type { FastifyInstance } from 'fastify';
import type { Market, Selection } from '../../src/records/market.model.ts';
import type { SportsGroup } from '../../src/records/sports-group.model.ts';
import { HttpError } from '../errors.ts';
import type { Offer } from '../offer/offer.ts';
import { ROOT } from '../offer/groups.ts';
import type { Match } from '../offer/match.ts';

interface Socket {
  readonly readyState: number;
  readonly bufferedAmount: number;
  send(data: string | Buffer, options?: { binary: boolean }): void;
  close(code?: number): void;
  terminate(): void;
  on(event: 'message', listener: (data: Buffer) => void): void;
  on(event: 'close' | 'error', listener: () => void): void;
}

const OPEN = 1;
/** Shortest time between two updates of the same match or market. */
const PACE = 1_000;
const FLUSH = 100;
/**
 * In bytes. A client with more unread data is disconnected, because it catches up faster by reconnecting and reloading
 * its lists.
 */
const TOO_FAR_BEHIND = 8 * 1024 * 1024;

const FILTERS: Record<string, string> = {
  matches: '_sports_group',
  markets: '_sport_event',
  sportsGroups: '_parent',
  user: 'session_id',
};

interface Request {
  action?: unknown;
  channel?: unknown;
  params?: { filter?: Record<string, unknown> } | null;
}

/** The fields that an update of a market contains. Names and positions never change, so they are left out. */
type MarketUpdate = Omit<Partial<Market>, 'selections'> & {
  selections: Pick<Selection, 'id' | 'isSuspended' | 'rate'>[];
};

/** The live channels. Manages the subscriptions, and sends changed matches and markets. */
export class LiveUpdates {
  /** Connection faults that a test has switched on. */
  readonly trouble = { answersPings: true, delay: 0, refusedUntil: 0 };
  readonly #offer: Offer;
  readonly #listeners = new Map<string, Set<Socket>>();
  readonly #sockets = new Set<Socket>();
  readonly #matches = new Map<number, Match>();
  readonly #markets = new Map<number, Market>();
  readonly #sentAt = new Map<number, number>();
  #counts = new Map<number, string>();
  #areCountsDue = false;
  readonly #timer: NodeJS.Timeout;

  constructor(offer: Offer) {
    this.#offer = offer;
    this.#counts = this.#readCounts();
    offer.onBroadcast(({ match, markets = [], counts }) => {
      if (match) this.#matches.set(match.id, match);
      for (const market of markets) {
        if (this.#listeners.has(`markets_${market.matchId}`)) this.#markets.set(market.id, market);
      }
      this.#areCountsDue ||= counts === true;
    });
    this.#timer = setInterval(() => this.#flush(), FLUSH);
  }

  close(): void {
    clearInterval(this.#timer);
    for (const socket of this.#sockets) socket.terminate();
  }

  register(app: FastifyInstance): void {
    app.get(
      '/_v3/ws/update/',
      {
        websocket: true,
        preValidation: async () => {
          if (Date.now() < this.trouble.refusedUntil) throw new HttpError(503, 'Chwilowo niedostępne');
        },
      },
      (socket: Socket) => this.#connect(socket),
    );
  }

  /** Immediately sends an item to all subscribers of a channel. */
  readonly publish = (key: string, item: Record<string, unknown>): void => {
    if (this.#listeners.has(key)) this.#send(key, JSON.stringify({ channel: key, ...item }));
  };

  cutAll(): void {
    for (const socket of this.#sockets) socket.terminate();
  }

  get connections(): number {
    return this.#sockets.size;
  }

  #connect(socket: Socket): void {
    const keys = new Set<string>();
    this.#sockets.add(socket);
    socket.on('message', (data) => this.#receive(socket, keys, data.toString()));
    socket.on('error', () => socket.terminate());
    socket.on('close', () => {
      this.#sockets.delete(socket);
      for (const key of keys) this.#leave(socket, key);
    });
  }

  #receive(socket: Socket, keys: Set<string>, text: string): void {
    let request: Request | null;
    try {
      request = JSON.parse(text) as Request | null;
    } catch {
      return;
    }
    if (request?.action === 'ping') {
      if (this.trouble.answersPings) this.#write([socket], '{"action":"pong"}');
      return;
    }
    const channel = request?.channel;
    if (typeof channel !== 'string') return;
    const id = request?.params?.filter?.[FILTERS[channel] ?? ''];
    if (typeof id !== 'number' && typeof id !== 'string') return;
    const key = `${channel}_${id}`;
    if (request?.action === 'subscribe') {
      keys.add(key);
      // The offer reports changes only for markets that somebody has read. So a subscription first reads all markets of
      // the match.
      if (channel === 'markets') void this.#offer.match(Number(id))?.markets;
      const listeners = this.#listeners.get(key) ?? new Set();
      this.#listeners.set(key, listeners.add(socket));
    } else if (request?.action === 'unsubscribe') {
      keys.delete(key);
      this.#leave(socket, key);
    }
  }

  #leave(socket: Socket, key: string): void {
    const listeners = this.#listeners.get(key);
    listeners?.delete(socket);
    if (listeners?.size === 0) this.#listeners.delete(key);
  }

  #flush(): void {
    const now = performance.now();
    const isDue = (id: number): boolean => now - (this.#sentAt.get(id) ?? -Infinity) >= PACE;
    for (const [id, match] of this.#matches) {
      if (!isDue(id)) continue;
      this.#matches.delete(id);
      this.#sentAt.set(id, now);
      this.sendMatch(match);
    }
    for (const [id, market] of this.#markets) {
      if (!isDue(id)) continue;
      this.#markets.delete(id);
      this.#sentAt.set(id, now);
      this.#sendMarket(market);
    }
    if (this.#areCountsDue) this.#sendCounts();
    if (this.#sentAt.size > 10_000) {
      for (const [id, at] of this.#sentAt) if (now - at > PACE) this.#sentAt.delete(id);
    }
  }

  /**
   * Sends a match to the channels of its sport, region and league. Live matches also go to the two channels for live
   * matches.
   */
  sendMatch(match: Match): void {
    const ids: (number | string)[] = match.sportsGroups.map(({ id }) => id);
    if (match.isLive) ids.push(ROOT, 'live');
    const keys = ids.map((id) => `matches_${id}`).filter((key) => this.#listeners.has(key));
    if (keys.length === 0) return;
    const rest = JSON.stringify(match).slice(1);
    for (const key of keys) this.#send(key, `{"channel":"${key}",${rest}`);
  }

  #sendMarket({ id, matchId, isLive, isSuspended, isVisible, selections }: Market): void {
    this.publish(`markets_${matchId}`, {
      id,
      matchId,
      isLive,
      isSuspended,
      isVisible,
      selections: selections.map((selection) => ({
        id: selection.id,
        isSuspended: selection.isSuspended,
        rate: selection.rate,
      })),
    } satisfies MarketUpdate);
  }

  #readCounts(): Map<number, string> {
    const counts = new Map<number, string>();
    const read = (groups: readonly SportsGroup[]): void => {
      for (const { id, count, children } of groups) {
        counts.set(id, `${count.live}/${count.prematch}`);
        read(children ?? []);
      }
    };
    read(this.#offer.tree);
    return counts;
  }

  #sendCounts(): void {
    this.#areCountsDue = false;
    const before = this.#counts;
    this.#counts = this.#readCounts();
    for (const [id, count] of this.#counts) {
      if (before.get(id) === count) continue;
      const group = this.#offer.group(id)!;
      this.publish(`sportsGroups_${group.parentId}`, { id, count: group.count } satisfies Partial<SportsGroup>);
    }
  }

  #send(key: string, text: string): void {
    this.#write([...this.#listeners.get(key)!], text);
  }

  #write(sockets: readonly Socket[], text: string): void {
    if (this.trouble.delay > 0) {
      setTimeout(() => this.#deliver(sockets, text), this.trouble.delay);
    } else this.#deliver(sockets, text);
  }

  #deliver(sockets: readonly Socket[], text: string): void {
    // Encodes the message only once, not for each socket.
    const data = Buffer.from(text);
    for (const socket of sockets) {
      if (socket.readyState !== OPEN) continue;
      if (socket.bufferedAmount > TOO_FAR_BEHIND) socket.terminate();
      else socket.send(data, { binary: false });
    }
  }
}

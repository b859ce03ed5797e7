import cookie from '@fastify/cookie';
import multipart from '@fastify/multipart';
import Fastify, { type FastifyInstance, type InjectOptions } from 'fastify';
import type { SelectionStatus } from '../src/records/selection-status.ts';
import type { Market, Selection } from '../src/records/market.model.ts';
import { registerServices } from './register-services.ts';
import { parseBody } from './body.ts';
import { OperatorClock } from './clock.ts';
import type { Context } from './context.ts';
import { HttpError } from './errors.ts';
import { standardSwitches } from './switches.ts';
import type { Match } from './offer/match.ts';

/** A small offer for tests: a few matches with one market each. The test sets their odds and results. */
export class SmallOffer {
  readonly list: Match[];
  #settled: (match: Match, market: Market) => void = () => undefined;

  /**
   * Creates one match per list of odds. The first match has the selection ids 101, 102 and so on, the second 201, 202
   * and so on.
   */
  constructor(...odds: number[][]) {
    this.list = odds.map((rates, index) => smallMatch(index + 1, rates));
  }

  readonly match = (id: number) => this.list.find((match) => match.id === id);
  readonly matches = () => this.list;
  readonly onSettled = (listener: (match: Match, market: Market) => void) => void (this.#settled = listener);
  readonly onChanged = () => undefined;

  readonly selection = (id: number) => {
    const match = this.match(Math.floor(id / 100));
    const market = match?.primaryMarkets[0];
    const selection = market?.selections.find((one) => one.id === id);
    return match && market && selection ? { match, market, selection } : undefined;
  };

  get(id: number): Selection {
    return this.selection(id)!.selection;
  }

  settle(matchId: number, ...results: SelectionStatus[]): void {
    const match = this.match(matchId)!;
    const market = match.primaryMarkets[0]!;
    market.selections.forEach((selection, index) => (selection.status = { label: results[index]! }));
    this.#settled(match, market);
  }
}

function smallMatch(id: number, odds: number[]): Match {
  const group = { id: 5, name: 'Piłka nożna', label: 'football' };
  return {
    id,
    date: '2027-03-20T17:00:00Z',
    isLive: false,
    isPre: true,
    isSuspended: false,
    isVisible: true,
    participants: { home: `Gospodarze ${id}`, away: `Goście ${id}` },
    sportsGroups: [group, { id: 50, name: 'Polska', label: 'poland' }, { id: 500, name: 'I liga', label: 'i-liga' }],
    group,
    rank: id,
    marketsCount: 1,
    primaryMarkets: [
      {
        id: 10 * id,
        name: 'Wynik meczu',
        matchId: id,
        isLive: false,
        isSuspended: false,
        isVisible: true,
        order: 1,
        selections: odds.map((decimal, index) => ({
          id: 100 * id + index + 1,
          name: String(index + 1),
          isSuspended: false,
          rate: { decimal, fractional: '1/1' },
        })),
      },
    ],
  };
}

export interface TestServer {
  app: FastifyInstance;
  clock: OperatorClock;
  context: Context;
  published: { channel: string; item: Record<string, unknown> }[];
}

/** Starts only the services, not the whole stand-in server. The clock is stopped: tests move it with `clock.step()`. */
export async function openTestServer(offer: SmallOffer = new SmallOffer()): Promise<TestServer> {
  const clock = new OperatorClock(Date.parse('2027-03-15T12:00:00Z'));
  clock.hold();
  const published: TestServer['published'] = [];
  const context: Context = {
    clock,
    offer,
    publish: (channel, item) => void published.push({ channel, item }),
    random: () => 0.5,
    switches: standardSwitches(),
  };
  const app = Fastify();
  app.removeAllContentTypeParsers();
  app.addContentTypeParser('*', { parseAs: 'string' }, (_request, body, done) => done(null, parseBody(body as string)));
  app.setErrorHandler((error, _request, reply) =>
    error instanceof HttpError ? reply.code(error.statusCode).send(error.body) : reply.code(500).send(error),
  );
  await app.register(cookie);
  await app.register(multipart);
  await registerServices(app, context);
  return { app, clock, context, published };
}

/** A simulated browser with its own cookies and CSRF token. */
export class Visitor {
  readonly #app: FastifyInstance;
  readonly #cookies: Record<string, string> = {};
  token = '';

  constructor({ app }: Pick<TestServer, 'app'>) {
    this.#app = app;
  }

  /** Returns a second browser with the same cookies. */
  copy(): Visitor {
    const copy = new Visitor({ app: this.#app });
    Object.assign(copy.#cookies, this.#cookies);
    return copy;
  }

  async ask(method: 'GET' | 'POST' | 'PUT' | 'DELETE', url: string, body?: object, headers = {}) {
    const options: InjectOptions = { method, url, cookies: this.#cookies };
    options.headers = { 'x-csrftoken': this.token, ...headers };
    if (body instanceof FormData) {
      const encoded = new Response(body);
      options.headers['content-type'] = encoded.headers.get('content-type')!;
      options.payload = Buffer.from(await encoded.arrayBuffer());
    } else if (body) {
      const isForm = !/^\/(sportsbook|control)\//.test(url);
      options.payload = isForm ? new URLSearchParams(body as Record<string, string>).toString() : JSON.stringify(body);
      options.headers['content-type'] = isForm ? 'application/x-www-form-urlencoded' : 'application/json';
    }
    const answer = await this.#app.inject(options);
    for (const { name, value } of answer.cookies) this.#cookies[name] = value;
    return { status: answer.statusCode, headers: answer.headers, body: answer.body ? answer.json() : undefined };
  }

  async info() {
    const { body } = await this.ask('GET', '/user-api/user/info/');
    this.token = body.csrf_token;
    return body;
  }

  async logIn(login: string, password: string) {
    await this.info();
    return this.ask('POST', '/user-api/user/login/', { login, password, fingerprint: 'f' });
  }

  /** Logs in the cashier's device. Only then may the cashier's session sell bets, pay out and read reports. */
  async standAtTill() {
    const path = '/sportsbook/_api/v1/auth/terminal/';
    const { body: token } = await this.ask('GET', `${path}generate-token/`);
    const signed_data = JSON.stringify({ id: 'till-1', user_data: token });
    return this.ask('POST', path, { terminal_signed_id: { signed_data, signature: '' } });
  }

  async balance(): Promise<number> {
    return (await this.ask('GET', '/wallet-api/api/user/get-balance/?product_type=sportsbook')).body.balance;
  }
}

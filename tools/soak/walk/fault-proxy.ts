import { once } from 'node:events';
import { Agent, type IncomingMessage, type Server, type ServerResponse, createServer, request } from 'node:http';
import { connect } from 'node:net';
import { buffer } from 'node:stream/consumers';
import { type Duplex, pipeline } from 'node:stream';
import { UserType } from '../../../src/records/account.enums.ts';
import type { UserInfo } from '../../../src/records/session.model.ts';
import { freePorts } from '../../lib/ports.ts';
import { TERMINAL } from './people.ts';

export const TROUBLES = [
  'late answer',
  /** The browser gets the response's headers and cookies at once, but its body late. */
  'late body',
  /** The request reaches the server late, even if the page has already aborted it. */
  'late request',
  'lost request',
  'lost answer',
  'answer broken off',
  "a gateway's 502 for the answer",
  'null for the answer',
] as const;
export type Trouble = (typeof TROUBLES)[number];

/**
 * How long a request or response is delayed: until the test has started `steps` more user actions or until `time` ms
 * have passed, whichever comes first.
 */
export interface Delay {
  steps: number;
  time: number;
  /**
   * If true, the delay ends early when another POST request succeeds, for example a login. The app is most likely to
   * fail at that moment, because the delayed request or response is outdated.
   */
  isOvertaken?: boolean;
}

export interface Asked {
  tab: string;
  method: string;
  address: string;
  body: Buffer;
  cookie: string;
  key?: string;
}

export interface Answered {
  status: number;
  text: string;
  /** Login of the account that the request's cookie belongs to. */
  sender?: string;
  /** The new session, if the response starts one. */
  given?: { cookie: string; login?: string };
}

export interface Listener {
  /** Called when a request has left the browser. */
  asks(asked: Asked): void;
  /** Called before a request is passed on to the server. Returns the body to send. */
  passes(asked: Asked): Buffer;
  /** Called when the server has processed a request, even if the response never reaches the browser. */
  acted(asked: Asked, answered: Answered): Promise<void>;
  /** Called just before a response tells the browser that `login` is logged in. */
  tells(login: string, startsSession: boolean): void;
  note(what: string): void;
}

export const TAB_HEADER = 'x-walk-tab';
/** Requests that concern the logged-in person: logins, account data, money and bets. */
const WATCHED = /^\/(user-api|wallet-api)\/|\/auth\/terminal\/|\/v1\/betslip\/$/;
/** Requests that the app repeats all the time. They are ignored when the test waits for the end of all requests. */
const POLLS = /get-balance|check-session/;
const SESSION = /operator_session=[^;]*/;

/**
 * Replaces the currency in a balance with the owner's login, so that the test can see whose balance is on the screen.
 */
const marked = ({ text, sender }: Answered): string => text.replace(/(?<=^\{"balance".*"currency":")PLN/, `@${sender}`);
const unmarked = (address: string, body: Buffer): Buffer =>
  address.includes('betslip') ? Buffer.from(body.toString().replace(/"@\w+"/g, '"PLN"')) : body;

/**
 * A proxy between one device and its stand-in server. It watches all requests, and can delay or lose them and their
 * responses.
 */
export class FaultProxy {
  url = '';
  /** Time of the last request or response, not counting polls. */
  lastTraffic = 0;
  /**
   * Time of the last failed request or response. After a failure, the page may be out of date until it repeats the
   * request or polls again.
   */
  lastFailure = 0;
  readonly #operator: URL;
  readonly #listener: Listener;
  readonly #agent = new Agent({ keepAlive: true });
  readonly #servers: Server[] = [];
  readonly #sockets = new Set<Duplex>();
  readonly #held = new Set<Delay & { release: () => void }>();
  #planned: { request: RegExp; trouble: Trouble; delay: Delay }[] = [];
  #underWay = 0;
  /**
   * Makes requests about logins and money go to the server one at a time. Before it forwards one, the proxy asks the
   * server who is logged in, and another request could change that in between.
   */
  #turn: Promise<unknown> = Promise.resolve();

  constructor(operator: string, listener: Listener) {
    this.#operator = new URL(operator);
    this.#listener = listener;
  }

  async open(): Promise<void> {
    const first = await freePorts(2);
    // The second port is for the cash provider's pages.
    for (const port of [first, first + 1]) {
      const server = createServer((asked, answer) => void this.#pass(asked, answer).catch(() => answer.destroy()));
      server.on('upgrade', (asked: IncomingMessage, socket: Duplex) => this.#tunnel(asked, socket));
      this.#servers.push(server.listen(port, 'localhost'));
      await once(server, 'listening');
    }
    this.url = `http://localhost:${first}`;
  }

  close(): void {
    this.clearFaults();
    for (const server of this.#servers) server.close().closeAllConnections();
    for (const socket of this.#sockets) socket.destroy();
    this.#agent.destroy();
  }

  get isBusy(): boolean {
    return this.#underWay > 0;
  }

  get isHolding(): boolean {
    return this.#held.size > 0;
  }

  /** Plans a fault for the next request whose method and address match `request`. */
  plan(request: RegExp, trouble: Trouble, delay: Delay): void {
    this.#planned.push({ request, trouble, delay });
  }

  step(pause: number): void {
    for (const held of this.#held) if (--held.steps === 0) setTimeout(held.release, pause);
  }

  /** Cancels all planned faults, and releases each delayed request or response after `pause()` ms. */
  clearFaults(pause = () => 0): void {
    this.#planned = [];
    for (const { release } of this.#held) setTimeout(release, pause());
  }

  /**
   * Runs `work` between two of the device's requests about logins or money. The next request is held back until `work`
   * has finished.
   */
  inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const done = this.#turn.then(work);
    this.#turn = done.catch(() => undefined);
    return done;
  }

  /** Asks the server who is logged in with this cookie. */
  async whoHas(cookie: string): Promise<string | undefined> {
    const info = await fetch(new URL('/user-api/user/info/', this.#operator), { headers: { cookie } });
    const { login, user_type } = (await info.json()) as UserInfo;
    return user_type === UserType.terminal ? TERMINAL : login || undefined;
  }

  async #pass(incoming: IncomingMessage, answer: ServerResponse): Promise<void> {
    const { method = 'GET', url: address = '/', headers } = incoming;
    const body = await buffer(incoming);
    if (!WATCHED.test(address)) {
      const reply = await this.#forward(incoming, body);
      // Lets the browser cache these files, because they don't change during the test.
      if (/^\/(chunk-|img\/|fonts\/|media\/)/.test(address)) reply.headers['cache-control'] = 'max-age=3600';
      return void pipeline(reply, answer.writeHead(reply.statusCode!, reply.headers), () => undefined);
    }
    const asked: Asked = {
      tab: String(headers[TAB_HEADER]),
      method,
      address,
      body,
      cookie: SESSION.exec(headers.cookie ?? '')?.[0] ?? '',
      key: headers['idempotency-key']?.toString(),
    };
    this.#listener.asks(asked);
    const plan = this.#planned.find(({ request }) => request.test(`${method} ${address}`));
    this.#planned = this.#planned.filter((one) => one !== plan);
    if (!plan && POLLS.test(address)) return this.#deliver(incoming, asked, answer);
    this.#underWay++;
    try {
      await this.#deliver(incoming, asked, answer, plan);
    } finally {
      this.#underWay--;
      this.lastTraffic = Date.now();
    }
  }

  async #deliver(
    incoming: IncomingMessage,
    asked: Asked,
    answer: ServerResponse,
    plan?: { trouble: Trouble; delay: Delay },
  ): Promise<void> {
    const trouble = plan?.trouble;
    const note = (what: string) => {
      if (plan || !POLLS.test(asked.address))
        this.#listener.note(`${asked.tab} ${asked.method} ${asked.address} [${asked.cookie.slice(-4)}] ${what}`);
    };
    const fail = () => void (this.lastFailure = Date.now());
    const beLate = async () => {
      await this.#hold(plan!.delay);
      note(answer.destroyed ? 'goes on, aborted by then' : 'goes on');
    };
    if (trouble) note(`meets: ${trouble}`);
    if (trouble && !trouble.startsWith('late')) fail();
    if (trouble === 'lost request') return void answer.destroy();
    if (trouble === 'late request') await beLate();
    if (trouble === 'late request' && answer.destroyed) fail();

    const { reply, answered } = await this.inTurn(() => this.#act(incoming, asked));
    const { status, sender, given } = answered;
    note(
      `${status} for ${sender ?? 'nobody'}${given ? ` → ${given.login ?? 'nobody'} [${given.cookie.slice(-4)}]` : ''}`,
    );
    if (status === 409) fail();

    if (trouble === 'late answer') await beLate();
    if (trouble === 'lost answer') return void answer.destroy();
    if (trouble === "a gateway's 502 for the answer") return void answer.writeHead(502).end('<html>');
    const text = trouble === 'null for the answer' ? 'null' : marked(answered);
    answer.writeHead(status, { ...reply.headers, 'content-length': Buffer.byteLength(text) });
    if (trouble === 'answer broken off') return void answer.write(text.slice(0, 1), () => answer.destroy());
    if (trouble === 'late body') {
      answer.flushHeaders();
      await beLate();
    }
    const named = given?.login ?? (asked.address.includes('user/info/') ? sender : undefined);
    if (named && text !== 'null' && !answer.destroyed) this.#listener.tells(named, !!given);
    answer.end(text);
    if (asked.method === 'POST' && status < 300)
      for (const { isOvertaken, release } of this.#held) if (isOvertaken) setTimeout(release, 100);
  }

  async #act(incoming: IncomingMessage, asked: Asked): Promise<{ reply: IncomingMessage; answered: Answered }> {
    const sender = await this.whoHas(asked.cookie);
    delete incoming.headers['accept-encoding'];
    const reply = await this.#forward(incoming, unmarked(asked.address, this.#listener.passes(asked)));
    const cookie = SESSION.exec(reply.headers['set-cookie']?.join() ?? '')?.[0];
    const answered: Answered = {
      status: reply.statusCode!,
      text: (await buffer(reply)).toString(),
      sender,
      given: cookie ? { cookie, login: await this.whoHas(cookie) } : undefined,
    };
    await this.#listener.acted(asked, answered);
    return { reply, answered };
  }

  async #forward({ method, url, headers }: IncomingMessage, body: Buffer): Promise<IncomingMessage> {
    if (body.length) headers['content-length'] = String(body.length);
    const { hostname, port } = this.#operator;
    const sent = request({ hostname, port, method, path: url, headers, agent: this.#agent }).end(body);
    return ((await once(sent, 'response')) as [IncomingMessage])[0];
  }

  #hold(delay: Delay): Promise<void> {
    return new Promise((resolve) => {
      const release = () => {
        clearTimeout(timer);
        this.#held.delete(held);
        resolve();
      };
      const held = { ...delay, release };
      const timer = setTimeout(release, delay.time);
      this.#held.add(held);
    });
  }

  #tunnel({ url, headers }: IncomingMessage, socket: Duplex): void {
    const server = connect(Number(this.#operator.port), this.#operator.hostname);
    const lines = Object.entries(headers).map(([name, value]) => `${name}: ${String(value)}\r\n`);
    server.write(`GET ${url} HTTP/1.1\r\n${lines.join('')}\r\n`);
    this.#sockets.add(socket);
    pipeline(socket, server, socket, () => this.#sockets.delete(socket));
  }
}

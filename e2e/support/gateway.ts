import { once } from 'node:events';
import { type IncomingMessage, type ServerResponse, createServer, request } from 'node:http';
import { buffer } from 'node:stream/consumers';
import { freePorts } from '../../tools/lib/ports.ts';

export interface Held {
  /** Tells the page that the request has timed out, but keeps the request for `letThrough()`. */
  timeOut(): void;
  /** Passes the held request on to the server. Resolves when the server has acted. */
  letThrough(): Promise<void>;
}

/**
 * Stands between page and server and holds requests back. A held request can still reach the server after the page has
 * given it up, unlike one that the server itself delays.
 */
export class Gateway {
  url = '';
  readonly #operator: string;
  readonly #server = createServer((asked, answer) => void this.#pass(asked, answer).catch(() => answer.destroy()));
  #wanted?: { request: RegExp; hold: (held: Held) => void };

  constructor(operator: string) {
    this.#operator = operator;
  }

  async open(): Promise<void> {
    const port = await freePorts(2);
    await once(this.#server.listen(port, 'localhost'), 'listening');
    this.url = `http://localhost:${port}`;
  }

  close(): void {
    this.#server.close().closeAllConnections();
  }

  /** Waits for the next request whose method and address fit, and keeps it from the server. */
  hold(request: RegExp): Promise<Held> {
    return new Promise((hold) => (this.#wanted = { request, hold }));
  }

  async #pass(asked: IncomingMessage, answer: ServerResponse): Promise<void> {
    const { method, url, headers } = asked;
    const body = await buffer(asked);
    const letThrough = async () => {
      const sent = request(this.#operator + url, { method, headers }).end(body);
      const [reply] = (await once(sent, 'response')) as [IncomingMessage];
      const text = await buffer(reply);
      if (!answer.headersSent) answer.writeHead(reply.statusCode!, reply.headers).end(text);
    };
    if (!this.#wanted?.request.test(`${method} ${url}`)) return letThrough();
    this.#wanted.hold({ timeOut: () => void answer.writeHead(504).end(), letThrough });
    this.#wanted = undefined;
  }
}

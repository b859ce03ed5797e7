import { once } from 'node:events';
import { type IncomingMessage, type ServerResponse, createServer, request } from 'node:http';
import { buffer } from 'node:stream/consumers';
import { freePorts } from '../../tools/lib/ports.ts';

export interface Held {
  /** Tells the page that the request has timed out. `letThrough()` can still pass the request on. */
  timeOut(): void;
  /** Passes the request on to the server, and resolves when the server has responded. */
  letThrough(): Promise<void>;
}

/**
 * A proxy that can hold back requests until the page has given up waiting, and then still deliver them. The server's
 * own delays can't imitate that.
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

  /** Holds back the next request whose method and address match. Resolves when that request arrives. */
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

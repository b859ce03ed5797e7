import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { unescape } from 'node:querystring';
import { setTimeout as wait } from 'node:timers/promises';

/** A response that goes wrong on purpose. With none of `status`, `hang`, `cut` and `drop`, it is only delayed. */
export interface Fault {
  /** Part of the request's address, such as "betslip/validate". It may include the query. */
  path: string;
  method?: string;
  /** Number of responses that go wrong; 1 by default. */
  times?: number;
  status?: number;
  body?: unknown;
  /** Delay of the response in milliseconds. */
  delay?: number;
  /** The server never responds. */
  hang?: boolean;
  /** The connection breaks in the middle of the response. */
  cut?: boolean;
  /**
   * The server closes the connection without sending anything. On a reused connection, the browser then repeats the
   * request by itself.
   */
  drop?: boolean;
  /**
   * The server processes the request before the response goes wrong. For example, a bet is booked, but the client gets
   * no confirmation.
   */
  processed?: boolean;
}

export class Faults {
  #waiting: Fault[] = [];

  add(fault: Fault): void {
    this.#waiting.push({ times: 1, ...fault });
  }

  clear(): void {
    this.#waiting = [];
  }

  #take(method: string, url: string): Fault | undefined {
    const address = unescape(url);
    const fault = this.#waiting.find(
      (one) => (url.includes(one.path) || address.includes(one.path)) && (!one.method || one.method === method),
    );
    if (fault && --fault.times! <= 0) this.#waiting = this.#waiting.filter((one) => one !== fault);
    return fault;
  }

  register(app: FastifyInstance): void {
    const late = new WeakMap<FastifyRequest, Fault>();
    app.addHook('onRequest', async (request, reply) => {
      if (request.method === 'OPTIONS' || request.url.startsWith('/control/')) return;
      const fault = this.#take(request.method, request.url);
      if (fault?.processed) late.set(request, fault);
      else if (fault) {
        if (fault.delay) await wait(fault.delay);
        if (breaksOff(fault)) {
          reply.hijack();
          breakOff(fault, reply);
        } else if (fault.status) return reply.code(fault.status).type('application/json').send(bodyOf(fault));
      }
      return;
    });
    app.addHook('onSend', async (request, reply, payload) => {
      const fault = late.get(request);
      if (!fault) return payload;
      late.delete(request);
      if (fault.delay) await wait(fault.delay);
      // The client gets no cookies if the response breaks off, or if a gateway sends an error in its place.
      if (breaksOff(fault) || fault.status) reply.removeHeader('set-cookie');
      if (breaksOff(fault)) {
        breakOff(fault, reply);
        return new Promise(() => undefined);
      }
      if (!fault.status) return payload;
      reply.code(fault.status).type('application/json').removeHeader('content-length');
      return bodyOf(fault);
    });
  }
}

const breaksOff = ({ hang, cut, drop }: Fault): boolean => !!(hang || cut || drop);

function breakOff({ cut, drop }: Fault, reply: FastifyReply): void {
  if (drop) reply.raw.destroy();
  if (!cut) return;
  const headers = reply.getHeaders() as Record<string, string>;
  reply.raw.writeHead(200, { ...headers, 'content-type': 'application/json', 'content-length': '1000' });
  reply.raw.write('[{"id":', () => reply.raw.destroy());
}

const bodyOf = ({ body = { detail: 'Błąd serwera' } }: Fault): string =>
  typeof body === 'string' ? body : JSON.stringify(body);

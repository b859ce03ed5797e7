import type { FastifyInstance } from 'fastify';
import { unescape } from 'node:querystring';
import { setTimeout as wait } from 'node:timers/promises';

/** An answer that goes wrong on purpose. Without `status`, `hang` or `cut` it only comes late. */
export interface Fault {
  /** Part of the address, query included: "betslip/validate". */
  path: string;
  method?: string;
  /** How many answers: 1 unless said. */
  times?: number;
  status?: number;
  body?: unknown;
  /** Milliseconds before the answer. */
  delay?: number;
  /** Never answers. */
  hang?: boolean;
  /** Breaks off in the middle of the answer. */
  cut?: boolean;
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
    app.addHook('onRequest', async (request, reply) => {
      if (request.method === 'OPTIONS' || request.url.startsWith('/control/')) return;
      const fault = this.#take(request.method, request.url);
      if (!fault) return;
      if (fault.delay) await wait(fault.delay);
      if (fault.hang) {
        reply.hijack();
      } else if (fault.cut) {
        const headers = reply.getHeaders() as Record<string, string>;
        reply.hijack();
        reply.raw.writeHead(200, { ...headers, 'content-type': 'application/json', 'content-length': '1000' });
        reply.raw.write('[{"id":', () => reply.raw.destroy());
      } else if (fault.status) {
        const body = fault.body ?? { detail: 'Błąd serwera' };
        return reply
          .code(fault.status)
          .type('application/json')
          .send(typeof body === 'string' ? body : JSON.stringify(body));
      }
      return;
    });
  }
}

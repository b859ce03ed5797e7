import cookie from '@fastify/cookie';
import cors, { type FastifyCorsOptions } from '@fastify/cors';
import multipart from '@fastify/multipart';
import websocket from '@fastify/websocket';
import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import Fastify, { type FastifyInstance, type FastifyReply, type FastifyRequest } from 'fastify';
import { registerServices } from './register-services.ts';
import { parseBody } from './body.ts';
import { OperatorClock } from './clock.ts';
import { compressAnswers } from './compression.ts';
import type { Context } from './context.ts';
import { registerControl } from './control/control.ts';
import { Faults } from './control/faults.ts';
import { HttpError } from './errors.ts';
import { LiveUpdates } from './live/updates.ts';
import { registerOffer } from './offer/offer-routes.ts';
import { Offer } from './offer/offer.ts';
import { registerResults } from './offer/results-routes.ts';
import { seededRandom } from './random.ts';
import { serveApp } from './static-app.ts';
import { standardSwitches } from './switches.ts';

interface OperatorOptions {
  /** 0 = any free port. */
  port?: number;
  /** "0.0.0.0" lets phones on the same network connect. */
  host?: string;
  seed?: number;
  /** Start time of the server's clock, in ms since 1970. Default: the machine's time. */
  now?: number;
  /** Folder with the built app. */
  app?: string;
  /** Other origins whose pages may call the services, such as a development server's. */
  origins?: readonly string[];
}

export interface Operator {
  url: string;
  port: number;
  app: FastifyInstance;
  /** All calls that the server answers, such as "GET /user-api/user/info/". */
  calls: readonly string[];
  context: Context;
  close(): Promise<void>;
}

const shared: FastifyCorsOptions = {
  credentials: true,
  methods: ['GET', 'POST', 'PUT', 'DELETE'],
  allowedHeaders: [
    'device',
    'accept',
    'content-type',
    'content-language',
    'accept-language',
    'x-translation-lang',
    'x-csrftoken',
    'x-terminal-name',
    'range',
    'idempotency-key',
  ],
  exposedHeaders: ['Content-Range', 'Content-Length', 'Retry-After', 'Date'],
  maxAge: 7_200,
};

/** Serves the cash provider's pages on a port of their own, because they must not have the same origin as the app. */
async function listenAsProvider(app: FastifyInstance, port: number, host = 'localhost'): Promise<Server> {
  const server = createServer((request, response) => app.routing(request, response));
  server.listen(port, host);
  await once(server, 'listening');
  return server;
}

export async function createOperator(options: OperatorOptions = {}): Promise<Operator> {
  const seed = options.seed ?? 1;
  const clock = new OperatorClock(options.now);
  const switches = standardSwitches();
  const offer = new Offer(clock, seed);
  const updates = new LiveUpdates(offer);
  const context: Context = {
    clock,
    switches,
    random: seededRandom(seed),
    publish: updates.publish,
    offer,
  };

  const app = Fastify({
    // Some clients join base and path with two slashes. These count as one.
    rewriteUrl: (request) => (request.url ?? '/').replace(/^[^?]*/, (path) => path.replace(/\/{2,}/g, '/')),
    forceCloseConnections: true,
    // Behind a gateway that terminates https, cookies must still be secure, and addresses must begin with "https".
    trustProxy: true,
    bodyLimit: 20 * 1024 * 1024,
    routerOptions: { maxParamLength: 500 },
    frameworkErrors: (error, _request, reply) =>
      void (reply as FastifyReply).code(error.statusCode ?? 400).send({ detail: 'Nieprawidłowy adres' }),
  });
  const calls: string[] = [];
  app.addHook('onRoute', ({ method, url }) => void calls.push(`${String(method)} ${url}`));
  const isNamed = ({ headers: { origin = '' }, host }: FastifyRequest) =>
    origin === 'null' || !!options.origins?.includes(origin) || (URL.canParse(origin) && new URL(origin).host === host);
  await app.register(cors, {
    delegator: (request, done) => done(null, { ...shared, origin: isNamed(request) }),
  });
  app.removeAllContentTypeParsers();
  app.addContentTypeParser('*', { parseAs: 'string' }, (_request, body, done) => {
    try {
      done(null, parseBody(body as string));
    } catch (error) {
      done(error as Error);
    }
  });
  await app.register(cookie);
  await app.register(multipart);
  await app.register(websocket, { options: { maxPayload: 64 * 1024, perMessageDeflate: true } });

  app.setErrorHandler((error: Error & { statusCode?: number }, _request, reply) => {
    if (error instanceof HttpError) return reply.code(error.statusCode).send(error.body);
    const status = error.statusCode ?? 500;
    if (status >= 500) console.error(error);
    return reply.code(status).send({ detail: status >= 500 ? 'Błąd serwera' : error.message });
  });
  app.setNotFoundHandler((_request, reply) => reply.code(404).send({ detail: 'Nie znaleziono' }));

  // The app takes the time from the `date` header. Without this line, the header would contain the machine's time,
  // which is wrong while a test controls the server's clock.
  app.addHook('onSend', async (_request, reply) => void reply.header('date', new Date(clock.now()).toUTCString()));

  const faults = new Faults();
  faults.register(app);
  compressAnswers(app);
  registerControl(app, { clock, offer, updates, faults, switches });
  updates.register(app);
  await app.register(
    async (sportsbook) => {
      await sportsbook.register(async (scope) => registerOffer(scope, offer, clock), { prefix: '/offer' });
      await sportsbook.register(async (scope) => registerResults(scope, offer, clock), { prefix: '/results-center' });
    },
    { prefix: '/sportsbook/_api/v1' },
  );
  await registerServices(app, context);
  if (options.app) serveApp(app, options.app, switches);

  const address = await app.listen({ port: options.port ?? 0, host: options.host ?? 'localhost' });
  const port = Number(new URL(address).port);
  // The cash provider's pages use the next port after the server's own. Without `options.port`, the server's port is
  // random and the next one may be taken, so these pages are left out.
  const provider = options.port ? await listenAsProvider(app, options.port + 1, options.host) : undefined;
  clock.start();
  offer.prepare();
  return {
    url: `http://localhost:${port}`,
    port,
    app,
    calls,
    context,
    async close() {
      clock.stop();
      updates.close();
      offer.close();
      provider?.close().closeAllConnections();
      await app.close();
    },
  };
}

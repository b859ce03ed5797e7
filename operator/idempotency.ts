import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { isRecord, refuse } from './accounts/requests.ts';
import { type Session, cookieOf, giveCookies } from './accounts/sessions.ts';
import { HttpError } from './errors.ts';
import { lazyState, type ServerContext } from './server-context.ts';

const KEPT = 24 * 60 * 60 * 1000;
/**
 * If the response to a login was lost, the browser still has its old cookie. For this many milliseconds, it can repeat
 * the request with that cookie and get the first response again.
 */
const LOGIN_KEPT = 60_000;
/**
 * Responses with these statuses aren't stored. After a new login or with a new CSRF token, the same request must be
 * processed.
 */
const NOT_STORED = [401, 403];

interface IdempotencyRecord {
  at: number;
  sender?: Session;
  /**
   * True until the response to the first request has been sent or the connection has broken. While true, repeated
   * requests get status 409.
   */
  isOnItsWay: boolean;
  answer?: { status: number; body: unknown };
  /**
   * The session whose cookies are in the response, and its `live` key. If `session.live` has changed since, somebody
   * has logged in or out, and the response must not be sent again.
   */
  given?: { session: Session; live: string };
}

/** Requests that had an idempotency key, by sender and key. */
const recordsOf = lazyState((_server: ServerContext) => new Map<string, IdempotencyRecord>());

export const idempotencyKeyOf = ({ switches }: ServerContext, { headers }: FastifyRequest): string | undefined =>
  (switches.idempotencyKeys && headers['idempotency-key']?.toString()) || undefined;

/**
 * Adds support for idempotency keys to all routes that are registered after this call. A request with a known key
 * changes nothing and gets the first response again.
 */
export function supportIdempotencyKeys(scope: FastifyInstance, server: ServerContext): void {
  scope.addHook('onRoute', (route) => {
    const { handler } = route;
    route.handler = function (request, reply) {
      const key = idempotencyKeyOf(server, request);
      const work = () => handler.call(this, request, reply);
      return key ? once(server, key, reply, work) : work();
    };
  });
}

/**
 * Responses with a voucher are kept for good. A terminal may be off for days before it asks for its lost voucher again.
 */
const hasVoucher = (body: unknown): boolean => isRecord(body) && 'cashvioVoucher' in body;

async function once(server: ServerContext, key: string, reply: FastifyReply, work: () => unknown): Promise<unknown> {
  const { clock, sessions } = server;
  const { request } = reply;
  const records = recordsOf(server);
  for (const [id, { at, answer }] of records) {
    if (at < clock.now() - KEPT && !hasVoucher(answer?.body)) records.delete(id);
  }

  const sender = sessions.find(request);
  const ofCookie = (cookie: string) => `cookie ${cookie} ${key}`;
  const ofSession = ofCookie(cookieOf(request));
  const ofOwner = sender?.account ? `account ${sender.account.login} ${key}` : ofSession;
  const sessionsOwn = records.get(ofSession);
  if (sessionsOwn && !mayAskFor(sessionsOwn, sender, clock.now())) throw refuse.request('Ta sesja już wygasła', 401);
  const known = sessionsOwn ?? records.get(ofOwner);
  if (known) return tellAgain(known, reply);

  const record: IdempotencyRecord = { at: clock.now(), sender, isOnItsWay: !reply.raw.destroyed };
  records.set(ofOwner, record);
  reply.raw.once('close', () => (record.isOnItsWay = false));
  try {
    const body = await work();
    record.answer = { status: reply.statusCode, body: structuredClone(body) };
    return body;
  } catch (error) {
    // A refusal is stored like any other response. After other errors, such as an interrupted upload, nothing is
    // stored, and the client can send the request again.
    if (error instanceof HttpError && !NOT_STORED.includes(error.statusCode))
      record.answer = { status: error.statusCode, body: error.body };
    throw error;
  } finally {
    const session = sessions.givenTo(request);
    // A response with session cookies is only for the browser that sent the request. Other browsers of the same player
    // must not get it.
    if (session || !record.answer) records.delete(ofOwner);
    if (record.answer && session) {
      record.given = { session, live: session.live };
      records.set(ofCookie(session.key), record);
    }
    // After a login or logout, the stored response can't be found by account when the request is repeated. So it is
    // also stored under the cookie with which the request was sent.
    if (record.answer && (session || !sender?.account)) records.set(ofSession, record);
  }
}

/**
 * Whether the sender of a repeated request may get the response to the original request. A response with a login's
 * cookies is only for the browser that logged in, and only until that login ends.
 */
function mayAskFor({ at, sender, given }: IdempotencyRecord, asker: Session | undefined, now: number): boolean {
  if (!given) return asker === sender;
  if (given.session.live !== given.live) return false;
  return asker === given.session || (now - at <= LOGIN_KEPT && (!asker || asker.endedBy === given.session));
}

function tellAgain({ isOnItsWay, answer, given }: IdempotencyRecord, reply: FastifyReply): unknown {
  if (isOnItsWay || !answer) {
    reply.header('retry-after', '1');
    throw refuse.request('Ta operacja jeszcze trwa', 409);
  }
  if (given) giveCookies(given.session, reply);
  reply.code(answer.status);
  return answer.body;
}

import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { refuse } from './accounts/requests.ts';
import { type Session, cookieOf, giveCookies } from './accounts/sessions.ts';
import { HttpError } from './errors.ts';
import { lazyState, type Office } from './office.ts';

const KEPT = 24 * 60 * 60 * 1000;
/** How long a browser that still has the cookie from before a login may ask for that login's answer again. */
const LOGIN_KEPT = 60_000;
/**
 * A request that is refused with one of these statuses stays open: it may still be carried out after a login or with a
 * fresh token.
 */
const NOT_BOOKED = [401, 403];

interface IdempotencyRecord {
  at: number;
  sender?: Session;
  /**
   * The first request's connection is still open: its client may yet get the answer, so repeated requests have to wait.
   */
  isOnItsWay: boolean;
  answer?: { status: number; body: unknown };
  /**
   * The session whose cookies the answer has set, as after a login, and the `live` key that this session had then. Each
   * login has a new `live` key, so another key means that this login is over.
   */
  given?: { session: Session; live: string };
}

/** Requests by their sender and their idempotency key. */
const recordsOf = lazyState((_office: Office) => new Map<string, IdempotencyRecord>());

export const idempotencyKeyOf = ({ switches }: Office, { headers }: FastifyRequest): string | undefined =>
  (switches.idempotencyKeys && headers['idempotency-key']?.toString()) || undefined;

/**
 * Makes every route that is added to the scope from now on idempotent: a request that comes again under its idempotency
 * key changes nothing and gets the first answer. Without a key each request is carried out.
 */
export function supportIdempotencyKeys(scope: FastifyInstance, office: Office): void {
  scope.addHook('onRoute', (route) => {
    const { handler } = route;
    route.handler = function (request, reply) {
      const key = idempotencyKeyOf(office, request);
      const work = () => handler.call(this, request, reply);
      return key ? once(office, key, reply, work) : work();
    };
  });
}

async function once(office: Office, key: string, reply: FastifyReply, work: () => unknown): Promise<unknown> {
  const { clock, sessions } = office;
  const { request } = reply;
  const records = recordsOf(office);
  for (const [id, { at }] of records) if (at < clock.now() - KEPT) records.delete(id);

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
    // A refusal counts as the answer. After any other error, such as an upload that broke off half-way, the request can
    // still be carried out.
    if (error instanceof HttpError && !NOT_BOOKED.includes(error.statusCode))
      record.answer = { status: error.statusCode, body: error.body };
    throw error;
  } finally {
    const session = sessions.givenTo(request);
    // An answer that brings cookies is only for the browser that asked, not for others with the same player logged in.
    if (session || !record.answer) records.delete(ofOwner);
    if (record.answer && session) {
      record.given = { session, live: session.live };
      records.set(ofCookie(session.key), record);
    }
    // Some requests end the player's login, such as a break from playing. When such a request is repeated, only its
    // cookie shows whose it is.
    if (record.answer && (session || !sender?.account)) records.set(ofSession, record);
  }
}

/**
 * Whether a repeated request may get the first request's answer. An answer with a login's cookies is only for the
 * browser that has logged in, and only while that login lasts.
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

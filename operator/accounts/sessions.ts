import { randomBytes } from 'node:crypto';
import type { FastifyReply, FastifyRequest } from 'fastify';
import type { RealityCheckData } from '../../src/records/session.model.ts';
import type { Grosz } from '../wallet/money.ts';
import { type Account, AccountKind } from './account.ts';
import { refuse } from './requests.ts';

/** The cookie session of one browser or device. It exists even if nobody is logged in. */
export interface Session {
  /** Value of the session cookie. Each login changes it, to prevent session fixation. */
  key: string;
  /**
   * The CSRF token, which every request that changes data must carry. Logins don't change it, because clients keep the
   * first token that they read.
   */
  readonly csrf: string;
  account?: Account;
  /** Key of the live channel for this login. Each login gets a new key, and a logout clears it. */
  live: string;
  loggedInAt: number;
  staked: Grosz;
  /** The latest reality check of this login. */
  realityCheck?: RealityCheckData;
  /** The account whose password was right, but whose second login step is still missing. */
  pending?: Account;
  /** Whether this device is still approved as a till. Set after the device has logged in with its signature. */
  maySell?: () => boolean;
  /**
   * Why the login was ended, by the operator or by the player's self-exclusion. Session checks return this reason until
   * the moment `until`.
   */
  endedWith?: { reason: string; until: number };
  /** The logged-in session that has replaced this guest session. */
  endedBy?: Session;
  lastSeen: number;
}

const COOKIE = 'operator_session';
/**
 * The session cookie for pages that are opened as files. Browsers treat them as a foreign site, so it needs
 * `SameSite=None`. Normal pages need a separate cookie with `SameSite=Lax`. Otherwise, other sites could send requests
 * with the player's login.
 */
const FILE_COOKIE = 'operator_file_session';
const CSRF_COOKIE = 'csrftoken';
const FORGET_AFTER = 24 * 60 * 60 * 1000;
const randomKey = () => randomBytes(24).toString('base64url');

/**
 * Whether a cashier is logged in at an approved till. Cashiers can sell bets, pay out winnings and read reports only
 * there.
 */
export const isAtTill = ({ account, maySell }: Session): boolean =>
  account?.kind === AccountKind.Cashier && !!maySell?.();

/** Refuses changes to a terminal's own account, which all customers of the terminal share. */
export function ofPerson<Given extends Session & { account: Account }>(session: Given): Given {
  if (session.account.kind === AccountKind.Terminal) throw refuse.request('Zaloguj się na swoje konto.');
  return session;
}

export function blockMessage(until: number): string {
  if (until === Infinity) return 'Konto jest zablokowane na stałe.';
  const date = new Date(until).toLocaleString('pl-PL', { dateStyle: 'short', timeStyle: 'short' });
  return `Konto jest zablokowane do ${date}.`;
}

const isFromFile = ({ headers }: FastifyRequest): boolean => headers.origin === 'null';

export const cookieOf = (request: FastifyRequest): string =>
  request.cookies[isFromFile(request) ? FILE_COOKIE : COOKIE] ?? '';

export function giveCookies({ key, csrf }: Session, reply: FastifyReply): void {
  const common = { path: '/', httpOnly: true } as const;
  if (isFromFile(reply.request)) {
    reply.setCookie(FILE_COOKIE, key, { ...common, sameSite: 'none', secure: true });
    return;
  }
  const secure = reply.request.protocol === 'https';
  reply.setCookie(COOKIE, key, { ...common, sameSite: 'lax', secure });
  reply.setCookie(CSRF_COOKIE, csrf, { path: '/', sameSite: 'lax', secure });
}

export class Sessions {
  readonly #byKey = new Map<string, Session>();
  readonly #given = new WeakMap<FastifyRequest, Session>();
  readonly #now: () => number;

  constructor(now: () => number) {
    this.#now = now;
  }

  find(request: FastifyRequest): Session | undefined {
    const session = this.#byKey.get(cookieOf(request));
    if (session) session.lastSeen = this.#now();
    return session;
  }

  /** Returns the request's session. If there is none yet, creates it. */
  open(request: FastifyRequest, reply: FastifyReply): Session {
    const known = this.find(request);
    if (known) return known;
    this.#forgetOld();
    const session = this.#guest(randomKey(), randomKey());
    this.#give(session, reply);
    return session;
  }

  /** The session whose cookies are set by the response to this request. */
  givenTo(request: FastifyRequest): Session | undefined {
    return this.#given.get(request);
  }

  checkBlock(account: Account): void {
    if (account.blockedUntil > this.#now()) throw refuse.action(blockMessage(account.blockedUntil), 406);
  }

  logIn(session: Session, account: Account, reply: FastifyReply): void {
    this.checkBlock(account);
    // After a login, the browser's old cookie still works, but only for a guest session. Requests that were sent before
    // the login still carry the old cookie. If the server no longer knew the old cookie, it would respond with a new
    // guest cookie, and the browser would lose the login.
    this.#guest(session.key, session.csrf).endedBy = session;
    session.key = randomKey();
    this.#byKey.set(session.key, session);
    this.#give(session, reply);
    session.account = account;
    session.live = randomKey();
    session.loggedInAt = this.#now();
    session.staked = 0;
    delete session.realityCheck;
    delete session.pending;
    delete session.endedWith;
    delete session.endedBy;
    delete session.maySell;
    account.lastLogin = this.#now();
  }

  logOut(session: Session, reason?: string, until = Infinity): void {
    delete session.account;
    delete session.pending;
    delete session.maySell;
    delete session.endedBy;
    session.live = '';
    if (reason) session.endedWith = { reason, until };
  }

  /**
   * Logs the account out in all other sessions. After a password change, this stops anybody who knew the old password.
   */
  endOthers(own: Session): void {
    for (const session of own.account ? [...this.of(own.account)] : []) if (session !== own) this.logOut(session);
  }

  account(request: FastifyRequest): Account | undefined {
    return this.find(request)?.account;
  }

  /** Returns the request's session. Refuses the request if nobody is logged in. */
  loggedIn(request: FastifyRequest): Session & { account: Account } {
    const session = this.find(request);
    if (!session?.account) throw refuse.request('Zaloguj się, aby kontynuować', 401);
    return session as Session & { account: Account };
  }

  /**
   * Like `loggedIn`, but a cashier must also be at an approved till. The refusal has status 400, because the app
   * repeats a request after a 403.
   */
  authorized(request: FastifyRequest): Session & { account: Account } {
    const session = this.loggedIn(request);
    if (session.account.kind === AccountKind.Cashier && !isAtTill(session))
      throw refuse.request('Tylko na zatwierdzonym urządzeniu kasy.');
    return session;
  }

  *of(account: Account): Iterable<Session> {
    for (const session of this.#byKey.values()) if (session.account === account) yield session;
  }

  /** Refuses the request if it doesn't carry the session's CSRF token. */
  checkToken(request: FastifyRequest): void {
    const session = this.find(request);
    if (!session || request.headers['x-csrftoken'] !== session.csrf) {
      throw refuse.request('Sesja wygasła. Odśwież stronę i spróbuj ponownie', 403);
    }
  }

  #give(session: Session, reply: FastifyReply): void {
    giveCookies(session, reply);
    this.#given.set(reply.request, session);
  }

  #guest(key: string, csrf: string): Session {
    const session: Session = {
      key,
      csrf,
      live: '',
      loggedInAt: 0,
      staked: 0,
      lastSeen: this.#now(),
    };
    this.#byKey.set(key, session);
    return session;
  }

  #forgetOld(): void {
    const oldest = this.#now() - FORGET_AFTER;
    for (const [key, session] of this.#byKey) if (session.lastSeen < oldest) this.#byKey.delete(key);
  }
}

import { randomBytes } from 'node:crypto';
import type { FastifyReply, FastifyRequest } from 'fastify';
import type { Grosz } from '../wallet/money.ts';
import { type Account, AccountKind } from './account.ts';
import { refuse } from './requests.ts';

/** One browser's or device's cookie session, with or without a login. */
export interface Session {
  /** The cookie's value, new with every login: whoever knew the old one is not logged in with the player. */
  key: string;
  /** The token that changing requests carry. It outlives the logins: clients keep using the first one they read. */
  readonly csrf: string;
  account?: Account;
  /** Key of the login's own live channel; new with every login and forgotten at its end. */
  live: string;
  loggedInAt: number;
  staked: Grosz;
  realityChecked: boolean;
  /** The account whose password was right, while its second login step is still to come. */
  pending?: Account;
  /** Whether this session's device, which has proved itself by its signature, may still be used as a till. */
  maySell?: () => boolean;
  /** Why the operator has ended the login. Each session check returns the reason until the given moment. */
  endedWith?: { reason: string; until: number };
  /**
   * After a login, a guest's session keeps the old cookie, and this names the session that has logged in. A browser
   * that missed the login's answer still sends the old cookie.
   */
  endedBy?: Session;
  lastCheck: number;
  lastSeen: number;
}

const COOKIE = 'operator_session';
/**
 * The session cookie of pages opened as files. They count as a foreign site, so browsers must send this cookie from any
 * site. The browser's tabs have another cookie, and so no other site can use their login.
 */
const FILE_COOKIE = 'operator_file_session';
const CSRF_COOKIE = 'csrftoken';
const FORGET_AFTER = 24 * 60 * 60 * 1000;
const randomKey = () => randomBytes(24).toString('base64url');

/** Only a cashier at an approved till sells, pays out and reports: her login alone would let her do so at home. */
export const isAtTill = ({ account, maySell }: Session): boolean =>
  account?.kind === AccountKind.Cashier && !!maySell?.();

/** The message that a player sees while his account is blocked. */
export function blockMessage(until: number): string {
  if (until === Infinity) return 'Konto jest zablokowane na stałe.';
  const date = new Date(until).toLocaleDateString('pl-PL', { day: '2-digit', month: '2-digit', year: 'numeric' });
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
  // Behind a gateway that terminates https the server must trust the gateway's headers, or it sees "http" here.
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

  /** The session that the request's cookie names. */
  find(request: FastifyRequest): Session | undefined {
    const session = this.#byKey.get(cookieOf(request));
    if (session) session.lastSeen = this.#now();
    return session;
  }

  /** The request's session, opened when there is none yet. */
  open(request: FastifyRequest, reply: FastifyReply): Session {
    const known = this.find(request);
    if (known) return known;
    this.#forgetOld();
    const session = this.#guest(randomKey(), randomKey());
    this.#give(session, reply);
    return session;
  }

  /** The session whose cookies the answer to this request sets; undefined when it sets none. */
  givenTo(request: FastifyRequest): Session | undefined {
    return this.#given.get(request);
  }

  /** Nobody gets into a blocked account, whatever way he logs in. */
  checkBlock(account: Account): void {
    if (account.blockedUntil > this.#now()) throw refuse.action(blockMessage(account.blockedUntil), 406);
  }

  logIn(session: Session, account: Account, reply: FastifyReply): void {
    this.checkBlock(account);
    // Requests under way still send the old cookie, which now belongs to a guest's session. If it belonged to none,
    // their answers would replace the new cookie.
    this.#guest(session.key, session.csrf).endedBy = session;
    session.key = randomKey();
    this.#byKey.set(session.key, session);
    this.#give(session, reply);
    session.account = account;
    session.live = randomKey();
    session.loggedInAt = session.lastCheck = this.#now();
    session.staked = 0;
    session.realityChecked = false;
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

  /** Ends an account's other logins after a change of its password: whoever knew the old one is out. */
  endOthers(own: Session): void {
    for (const session of own.account ? [...this.of(own.account)] : []) if (session !== own) this.logOut(session);
  }

  account(request: FastifyRequest): Account | undefined {
    return this.find(request)?.account;
  }

  /** The session of a request that needs somebody to be logged in; refuses the request when nobody is. */
  loggedIn(request: FastifyRequest): Session & { account: Account } {
    const session = this.find(request);
    if (!session?.account) throw refuse.request('Zaloguj się, aby kontynuować', 401);
    return session as Session & { account: Account };
  }

  /**
   * Finds the session of a request that needs a login; a cashier must also be at an approved till. The refusal is a
   * 400: after a 403 the app would send a changing request again.
   */
  atWork(request: FastifyRequest): Session & { account: Account } {
    const session = this.loggedIn(request);
    if (session.account.kind === AccountKind.Cashier && !isAtTill(session))
      throw refuse.request('Tylko na zatwierdzonym urządzeniu kasy.');
    return session;
  }

  *of(account: Account): Iterable<Session> {
    for (const session of this.#byKey.values()) if (session.account === account) yield session;
  }

  /** Refuses a changing request that doesn't carry the session's own token. */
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
      realityChecked: false,
      lastCheck: 0,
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

import type { FastifyInstance } from 'fastify';
import { GetInfoStatus, LoginStatus } from '../../src/records/account.enums.ts';
import type { LoginAnswer, UserInfo } from '../../src/records/session.model.ts';
import { lazyState, type ServerContext, type Service } from '../server-context.ts';
import { registrationsOf } from '../registration/registrations.ts';
import { type Account, AccountKind, SecondStep } from './account.ts';
import { CODE_ATTEMPTS, DEMO_CODE, send } from './codes.ts';
import { fields, refuse, text } from './requests.ts';
import type { Session, Sessions } from './sessions.ts';

export const TERMS_VERSION = '2027.1';
const LOCK_AFTER = 3;
const LOCK_TIME = 60_000;
/**
 * Number of consecutive wrong codes at an account's second login step. All sessions share this count, so a new session
 * gives no extra attempts.
 */
const wrongCodesOf = lazyState((_account: Account) => ({ wrong: 0 }));

/** What `checkPassword` needs of an account. */
interface PasswordLock {
  readonly password?: string;
  wrongPasswords: number;
  lockedUntil: number;
}
/**
 * Wrong passwords for logins that nobody has. They are counted like all others, so that the responses don't reveal who
 * has an account.
 */
const unknownLoginsOf = lazyState((_server: ServerContext) => new Map<string, PasswordLock>());

export const user: Service = { base: '/user-api', register: registerUser };

function registerUser(app: FastifyInstance, server: ServerContext): void {
  const { clock, sessions, accounts } = server;
  app.get('/user/info/', (request, reply) => userInfo(sessions.open(request, reply)));

  app.get('/user/check-session/', (request, reply) => {
    const session = sessions.find(request);
    if (!session?.account) {
      reply.code(401);
      return session?.endedWith && session.endedWith.until > clock.now()
        ? { status: GetInfoStatus.LOGOUT, error_message: session.endedWith.reason }
        : { status: GetInfoStatus.NOT_LOGGED };
    }
    session.account.limits.play(session.loggedInAt, clock.now());
    return { status: GetInfoStatus.LOGGED };
  });

  app.post('/user/login/', (request, reply) => {
    const sent = fields(request);
    const login = text(sent, 'login');
    const password = text(sent, 'password');
    const account = accounts.get(login);
    if (!account && registrationsOf(server).resume(sessions.open(request, reply), login, password))
      return { status: LoginStatus.REGISTER_PERSONAL } satisfies LoginAnswer;
    const refusal = refuse.action('Nieprawidłowy login lub hasło.', 406);
    if (!account || account.kind === AccountKind.Terminal) {
      const unknownLogins = unknownLoginsOf(server);
      const lock = unknownLogins.get(login) ?? { wrongPasswords: 0, lockedUntil: 0 };
      unknownLogins.set(login, lock);
      checkPassword(lock, password, clock.now(), refusal);
      throw refusal;
    }
    checkPassword(account, password, clock.now(), refusal);
    sessions.checkBlock(account);
    const session = sessions.open(request, reply);
    if (account.secondStep) {
      sessions.logOut(session);
      session.pending = account;
      const byPhone = account.secondStep === SecondStep.Phone;
      send(byPhone ? 'SMS' : 'e-mail', byPhone ? account.telephone : account.email, `Kod logowania: ${DEMO_CODE}`);
      return { status: LoginStatus.TWO_FACTOR_AUTHENTICATION, channel: account.secondStep } satisfies LoginAnswer;
    }
    sessions.logIn(session, account, reply);
    return { status: LoginStatus.SUCCESS, user: loginInOtherCase(account.login) } satisfies LoginAnswer;
  });

  app.post('/2fa/check_2fa_token/', (request, reply) => {
    const session = sessions.find(request);
    const account = session?.pending;
    if (!account || account.lockedUntil > clock.now())
      throw refuse.field('email_token', 'Logowanie wygasło. Zaloguj się ponownie.');
    const wrongCodes = wrongCodesOf(account);
    if (text(fields(request), 'email_token') !== DEMO_CODE) {
      if (++wrongCodes.wrong >= CODE_ATTEMPTS) {
        wrongCodes.wrong = 0;
        account.lockedUntil = clock.now() + LOCK_TIME;
      }
      throw refuse.field('email_token', 'Nieprawidłowy kod.');
    }
    wrongCodes.wrong = 0;
    sessions.logIn(session, account, reply);
    return { status: LoginStatus.SUCCESS, user: loginInOtherCase(account.login) } satisfies LoginAnswer;
  });

  app.get('/user/logout/', (request) => {
    const session = sessions.find(request);
    if (session) sessions.logOut(session);
    return {};
  });

  registerDueAnswers(app, sessions);
}

/**
 * Refuses a wrong password. Three wrong passwords in a row lock the account for a minute. Logins and password changes
 * are counted together.
 */
export function checkPassword(account: PasswordLock, typed: string, now: number, refusal: Error): void {
  if (account.lockedUntil <= now) {
    if (typed === account.password) {
      account.wrongPasswords = 0;
      return;
    }
    if (++account.wrongPasswords < LOCK_AFTER) throw refusal;
    account.wrongPasswords = 0;
    account.lockedUntil = now + LOCK_TIME;
  }
  const seconds = Math.ceil((account.lockedUntil - now) / 1000);
  throw refuse.action(`Zbyt wiele nieudanych prób. Spróbuj ponownie za ${seconds} s.`, 406);
}

/** The response to a login returns the player's login in capitals, unlike the user info. Clients must accept both. */
const loginInOtherCase = (login: string) => login.toUpperCase();

function userInfo(session: Session) {
  const { account } = session;
  return {
    status: account ? GetInfoStatus.LOGGED : GetInfoStatus.NOT_LOGGED,
    session: session.live,
    csrf_token: session.csrf,
    login: account?.login ?? '',
    user_type: account?.kind ?? AccountKind.Player,
    country: 'PL',
    last_login_at: account ? new Date(account.lastLogin).toISOString() : '',
    terms_version: TERMS_VERSION,
    accept_new_terms: account?.due.terms ?? false,
    gdpr_agreements: !account?.due.consents,
    has_limits: !account?.due.limits,
    restore_password: account?.due.password ?? false,
    parallel_limits_popup: account?.due.limitRenewal ?? false,
  } satisfies UserInfo;
}

/** Routes for the compulsory dialogs after a login. */
function registerDueAnswers(app: FastifyInstance, sessions: Sessions): void {
  app.post('/user/accept_terms/', (request) => {
    const { account } = sessions.loggedIn(request);
    const sent = fields(request);
    if (text(sent, 'accept_terms').toLowerCase() !== 'true') return {};
    if (text(sent, 'terms_version') !== TERMS_VERSION) {
      throw refuse.action('Regulamin zmienił się w międzyczasie. Przeczytaj aktualną wersję.');
    }
    account.due.terms = false;
    return { status: 'success' };
  });

  app.post('/user/gdpr_agreements/', (request) => {
    const { account } = sessions.loggedIn(request);
    account.dataConsent = text(fields(request), 'gdpr_personal_data_processing') === '1';
    // A player who consents to the processing of his data isn't asked again. A player who refuses is asked again until
    // he confirms his refusal.
    if (account.dataConsent) account.due.consents = false;
    return { gdpr_personal_data_processing: account.dataConsent };
  });

  app.post('/user/gdpr_confirm/', (request) => {
    const { account } = sessions.loggedIn(request);
    account.dataConsent ??= false;
    account.due.consents = false;
    return {};
  });

  app.post('/user/parallel_limits_accept/', (request) => {
    sessions.loggedIn(request).account.due.limitRenewal = false;
    return {};
  });
}

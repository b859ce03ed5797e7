import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { PlayClock } from '../context.ts';
import { type Query, textOf } from '../query.ts';
import type { Account } from './account.ts';
import { AccountKind, SecondStep } from './account.ts';
import { DEMO_CODE } from './demo-accounts.ts';
import { fields, paged, refuse, text } from './requests.ts';
import type { Session, Sessions } from './sessions.ts';

export interface UserDesk {
  clock: PlayClock;
  sessions: Sessions;
  accounts: ReadonlyMap<string, Account>;
}

/** Version of the terms that players accept now. */
const TERMS_VERSION = '2027.1';
const LOCK_AFTER = 3;
const LOCK_TIME = 60_000;
const SECOND_STEP_ATTEMPTS = 5;

/** Stands in for the operator's mail and SMS gateways. */
const send = (channel: 'SMS' | 'e-mail', to: string, message: string) => console.log(`[${channel}] ${to}: ${message}`);

export function registerUser(app: FastifyInstance, { clock, sessions, accounts }: UserDesk): void {
  app.get('/user/info/', (request, reply) => userInfo(sessions.open(request, reply)));

  app.get('/user/check-session/', (request, reply) => {
    const session = sessions.find(request);
    if (!session?.account) {
      reply.code(401);
      return session?.endedWith ? { status: 'logout', error_message: session.endedWith } : { status: 'not_logged' };
    }
    const now = clock.now();
    session.account.limits.play(now - session.lastCheck, now);
    session.lastCheck = now;
    return { status: 'logged' };
  });

  app.post('/user/login/', (request, reply) => {
    const sent = fields(request);
    const login = text(sent, 'login').trim();
    const account = accounts.get(login);
    const now = clock.now();
    if (account && account.lockedUntil > now) {
      const seconds = Math.ceil((account.lockedUntil - now) / 1000);
      throw refuse.action(`Zbyt wiele nieudanych prób logowania. Spróbuj ponownie za ${seconds} s.`, 406);
    }
    if (!account || account.kind === AccountKind.Terminal || account.password !== text(sent, 'password')) {
      if (account && ++account.failedLogins >= LOCK_AFTER) {
        account.failedLogins = 0;
        account.lockedUntil = now + LOCK_TIME;
        throw refuse.action(`Zbyt wiele nieudanych prób logowania. Spróbuj ponownie za ${LOCK_TIME / 1000} s.`, 406);
      }
      throw refuse.action('Nieprawidłowy login lub hasło.', 406);
    }
    account.failedLogins = 0;
    const session = sessions.open(request, reply);
    if (account.secondStep) {
      sessions.logOut(session);
      session.pending = { account, attempts: 0 };
      const byPhone = account.secondStep === SecondStep.Phone;
      send(byPhone ? 'SMS' : 'e-mail', byPhone ? account.telephone : account.email, `Kod logowania: ${DEMO_CODE}`);
      return { status: 'ask_for_email_token', channel: account.secondStep };
    }
    sessions.logIn(session, account);
    return { status: 'success', user: account.login };
  });

  app.post('/2fa/check_2fa_token/', (request) => {
    const session = sessions.find(request);
    if (!session?.pending) throw refuse.field('email_token', 'Logowanie wygasło. Zaloguj się ponownie.');
    if (text(fields(request), 'email_token').trim() !== DEMO_CODE) {
      if (++session.pending.attempts >= SECOND_STEP_ATTEMPTS) delete session.pending;
      throw refuse.field('email_token', 'Nieprawidłowy kod.');
    }
    const { account } = session.pending;
    sessions.logIn(session, account);
    return { status: 'success', user: account.login };
  });

  app.get('/user/logout/', (request) => {
    const session = sessions.find(request);
    if (session) sessions.logOut(session);
    return {};
  });

  registerDueAnswers(app, sessions);
  registerPasswords(app, sessions, accounts);
  registerInbox(app, sessions);
}

function userInfo(session: Session) {
  const { account } = session;
  return {
    status: account ? 'logged' : 'not_logged',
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
  };
}

/** The dialogs that a player must answer before playing on. */
function registerDueAnswers(app: FastifyInstance, sessions: Sessions): void {
  app.post('/user/accept_terms/', (request) => {
    const { account } = sessions.loggedIn(request);
    const sent = fields(request);
    if (text(sent, 'accept_terms').toLowerCase() !== 'true') return { status: 'declined' };
    if (text(sent, 'terms_version') !== TERMS_VERSION) {
      throw refuse.action('Regulamin zmienił się w międzyczasie. Przeczytaj aktualną wersję.');
    }
    account.due.terms = false;
    return { status: 'success' };
  });

  app.post('/user/gdpr_agreements/', (request) => {
    const { account } = sessions.loggedIn(request);
    account.dataConsent = text(fields(request), 'gdpr_personal_data_processing') === '1';
    // A refusal counts only after the player has confirmed it.
    if (account.dataConsent) account.due.consents = false;
    return { gdpr_personal_data_processing: account.dataConsent };
  });

  app.post('/user/gdpr_confirm/', (request) => {
    const { account } = sessions.loggedIn(request);
    account.dataConsent ??= false;
    account.due.consents = false;
    return {};
  });

  app.post('/user/change_password/force', (request) => {
    const { account } = sessions.loggedIn(request);
    if (!account.due.password) throw refuse.action('Zmiana hasła nie jest teraz wymagana.');
    const next = newPassword(request);
    if (next === account.password) throw refuse.action('Nowe hasło musi się różnić od poprzedniego.');
    account.password = next;
    account.due.password = false;
    return {};
  });

  app.post('/user/parallel_limits_accept/', (request) => {
    sessions.loggedIn(request).account.due.limitRenewal = false;
    return {};
  });
}

function newPassword(request: FastifyRequest): string {
  const sent = fields(request);
  const next = text(sent, 'new_password');
  if (next.length < 8) throw refuse.action('Hasło musi mieć co najmniej 8 znaków.');
  if (!/\p{L}/u.test(next) || !/\d/.test(next)) throw refuse.action('Hasło musi zawierać literę i cyfrę.');
  if (next !== text(sent, 'new_password_repeat')) throw refuse.action('Podane hasła nie są takie same.');
  return next;
}

function registerPasswords(app: FastifyInstance, sessions: Sessions, accounts: ReadonlyMap<string, Account>): void {
  app.get('/user/register/is_sms_verification_enabled/', () => ({ sms_verification: true }));

  /** Accounts that asked for a code, by cookie session. */
  const reminded = new WeakMap<Session, { account?: Account; attempts: number }>();

  app.post('/user/restore_password/', (request, reply) => {
    const sent = fields(request);
    const session = sessions.open(request, reply);
    if (Object.hasOwn(sent, 'code')) {
      const reminder = reminded.get(session);
      if (!reminder || reminder.attempts >= SECOND_STEP_ATTEMPTS) {
        throw refuse.form('Kod wygasł. Poproś o nowy.');
      }
      if (!reminder.account || text(sent, 'code').trim() !== DEMO_CODE) {
        reminder.attempts++;
        throw refuse.form('Nieprawidłowy kod.');
      }
      reminded.delete(session);
      reminder.account.due.password = true;
      sessions.logIn(session, reminder.account);
      return { status: 'success' };
    }

    const mail = text(sent, 'mail').trim().toLowerCase();
    const telephone = text(sent, 'telephone').replace(/\D/g, '');
    if (!mail && !telephone) throw refuse.action('Podaj adres e-mail lub numer telefonu.');
    const account = [...accounts.values()].find(
      (one) => one.kind === AccountKind.Player && (telephone ? one.telephone === telephone : one.email === mail),
    );
    // The answer is the same for unknown people, so that nobody can try out who plays here.
    if (telephone) {
      reminded.set(session, { account, attempts: 0 });
      if (account) send('SMS', account.telephone, `Kod do zmiany hasła: ${DEMO_CODE}`);
      return { status: 'sms_password_recovery_step_2' };
    }
    if (account)
      send(
        'e-mail',
        account.email,
        `Twój login: ${account.login}. Hasło zmienisz, podając w przypomnieniu numer telefonu.`,
      );
    return { status: 'success' };
  });

  app.post('/user/change_password/', (request) => {
    const { account } = sessions.loggedIn(request);
    if (text(fields(request), 'old_password') !== account.password) {
      throw refuse.action('Dotychczasowe hasło jest nieprawidłowe.');
    }
    account.password = newPassword(request);
    return {};
  });
}

function registerInbox(app: FastifyInstance, sessions: Sessions): void {
  app.get('/inbox/me/', (request) => {
    const { inbox } = sessions.loggedIn(request).account;
    const full = textOf(request.query as Query, 'full');
    return paged(inbox, request, `/user-api/inbox/me/${full ? `?full=${encodeURIComponent(full)}` : ''}`);
  });

  const find = (request: FastifyRequest) => {
    const { inbox } = sessions.loggedIn(request).account;
    const index = inbox.findIndex((message) => String(message.id) === (request.params as { id: string }).id);
    if (index < 0) throw refuse.request('Nie ma takiej wiadomości', 404);
    return { inbox, index };
  };

  app.get('/inbox/me/:id/', (request) => {
    const { inbox, index } = find(request);
    const message = inbox[index]!;
    message.is_unread = false;
    return message;
  });

  app.delete('/inbox/me/:id/', (request) => {
    const { inbox, index } = find(request);
    inbox.splice(index, 1);
    return {};
  });
}

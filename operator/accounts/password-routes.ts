import type { FastifyInstance, FastifyRequest } from 'fastify';
import { lazyState, type ServerContext, type Service } from '../server-context.ts';
import { type Account, AccountKind, bareTelephone } from './account.ts';
import { CODE_ATTEMPTS, DEMO_CODE, send } from './codes.ts';
import { fields, refuse, text } from './requests.ts';
import { type Session, ofPerson } from './sessions.ts';
import { checkPassword } from './user-routes.ts';

export const passwords: Service = { base: '/user-api', register: registerPasswords };

/**
 * How long a new telephone number can't be used to reset the account's password. A stranger may have entered the number
 * while the player was logged in.
 */
const FRESH = 3 * 24 * 3_600_000;
const MOST_WRONG = 10;
const REST = 3_600_000;

/** Password resets under way, by the session that requested them. `attempts` counts the wrong codes. */
const reminders = new WeakMap<Session, { telephone: string; account?: Account; attempts: number }>();
/**
 * Consecutive wrong codes for password resets, by telephone number. Numbers without an account are counted, too, so
 * that the responses don't reveal who has one.
 */
const triesOf = lazyState((_server: ServerContext) => new Map<string, { wrong: number; last: number }>());

function registerPasswords(app: FastifyInstance, server: ServerContext): void {
  const { clock, sessions, accounts } = server;
  app.get('/user/register/is_sms_verification_enabled/', () => ({ sms_verification: true }));

  app.post('/user/restore_password/', (request, reply) => {
    const sent = fields(request);
    const session = sessions.open(request, reply);
    if (Object.hasOwn(sent, 'code')) {
      const reminder = reminders.get(session);
      if (!reminder || reminder.attempts >= CODE_ATTEMPTS) {
        throw refuse.form('Kod wygasł. Poproś o nowy.');
      }
      const tries = triesOf(server);
      const past = tries.get(reminder.telephone);
      const wrong = past && clock.now() - past.last < REST ? past.wrong : 0;
      if (wrong >= MOST_WRONG) throw refuse.form('Zbyt wiele prób. Spróbuj ponownie za godzinę.');
      if (!reminder.account || text(sent, 'code') !== DEMO_CODE) {
        reminder.attempts++;
        tries.set(reminder.telephone, { wrong: wrong + 1, last: clock.now() });
        throw refuse.form('Nieprawidłowy kod.');
      }
      tries.delete(reminder.telephone);
      reminders.delete(session);
      reminder.account.due.password = true;
      sessions.logIn(session, reminder.account, reply);
      sessions.endOthers(session);
      return { status: 'success' };
    }

    const mail = text(sent, 'mail').toLowerCase();
    const telephone = bareTelephone(text(sent, 'telephone'));
    if (!mail && !telephone) throw refuse.action('Podaj adres e-mail lub numer telefonu.');
    const players = [...accounts.values()].filter(({ kind }) => kind === AccountKind.Player);
    const fitting = players.filter(
      (one) => (!telephone || one.telephone === telephone) && (!mail || one.email.toLowerCase() === mail),
    );
    const account = fitting.length === 1 ? fitting[0] : undefined;
    // The response is the same whether or not an account was found. Otherwise anybody could find out who plays here.
    if (telephone) {
      const sharing = players.filter((one) => one.telephone === telephone);
      const isFresh = !!account?.telephoneSince && clock.now() - account.telephoneSince < FRESH;
      reminders.set(session, { telephone, account: isFresh ? undefined : account, attempts: 0 });
      if (isFresh)
        send(
          'SMS',
          telephone,
          'Ten numer jest na koncie krócej niż 3 dni. Hasło pomoże zmienić Biuro Obsługi Klienta.',
        );
      else if (account) send('SMS', telephone, `Kod do zmiany hasła: ${DEMO_CODE}`);
      else if (sharing.length)
        send(
          'SMS',
          telephone,
          `Podaj w przypomnieniu ${sharing.length > 1 ? 'adres e-mail swojego konta' : 'sam numer telefonu'}.`,
        );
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
    const session = ofPerson(sessions.authorized(request));
    const { account } = session;
    const refusal = refuse.action('Dotychczasowe hasło jest nieprawidłowe.');
    checkPassword(account, text(fields(request), 'old_password'), clock.now(), refusal);
    const next = newPassword(request);
    // When a player changes only his PIN, the app sends his old password as the new one. That isn't an error.
    if (next === account.password) return {};
    account.password = next;
    sessions.endOthers(session);
    return {};
  });

  app.post('/user/change_password/force', (request) => {
    const session = sessions.loggedIn(request);
    const { account } = session;
    if (!account.due.password) throw refuse.action('Zmiana hasła nie jest teraz wymagana.');
    const next = newPassword(request);
    if (next === account.password) throw refuse.action('Nowe hasło musi się różnić od poprzedniego.');
    account.password = next;
    account.due.password = false;
    sessions.endOthers(session);
    return {};
  });
}

function newPassword(request: FastifyRequest): string {
  const sent = fields(request);
  const next = text(sent, 'new_password');
  const problem = passwordProblem(next);
  if (problem) throw refuse.action(problem);
  if (next !== text(sent, 'new_password_repeat')) throw refuse.action('Podane hasła nie są takie same.');
  return next;
}

export function passwordProblem(password: string): string | undefined {
  if (password.length < 8) return 'Hasło musi mieć co najmniej 8 znaków.';
  return /\p{L}/u.test(password) && /\d/.test(password) ? undefined : 'Hasło musi zawierać literę i cyfrę.';
}

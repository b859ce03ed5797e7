import type { FastifyReply } from 'fastify';
import { RegistrationStatus } from '../../src/records/account.enums.ts';
import { DocumentsType } from '../../src/records/documents.model.ts';
import { bareTelephone, openAccount } from '../accounts/account.ts';
import { CODE_ATTEMPTS, DEMO_CODE, send } from '../accounts/codes.ts';
import { takeDocument } from '../accounts/document-routes.ts';
import { refuse } from '../accounts/requests.ts';
import type { Session } from '../accounts/sessions.ts';
import { lazyState, type Office } from '../office.ts';
import { usePromotion } from '../payments/statement-routes.ts';
import { keepAccount, wrongAccount } from '../payments/withdrawal-methods.ts';
import { LimitPeriod, LimitType, Limits } from '../wallet/limits.ts';
import { toGrosz } from '../wallet/money.ts';

/** How long after a registration by e-mail its activation link counts as opened. */
const ACTIVATION_TIME = 60_000;
/** After this time an unfinished registration can't be confirmed any more, and others may use its login and e-mail. */
const WAITING_TIME = 24 * 3_600_000;
/** The answer to a player who has excluded himself. It accuses nobody: names and birthday may also be a namesake's. */
const IS_EXCLUDED = 'Nie możemy otworzyć tego konta. Zadzwoń do Biura Obsługi Klienta.';
/** How long a telephone number waits for its next SMS code. */
const CODE_PAUSE = 30_000;

export interface Registration {
  texts: Record<string, string>;
  /** File names of the pictures of the player's identity card. */
  pictures: readonly string[];
  /**
   * What the registration waits for: the personal data, the code from the player's phone, or the link in the e-mail.
   */
  status: RegistrationStatus;
  /** How many wrong SMS codes were typed so far. */
  attempts: number;
  startedAt: number;
  /** The telephone that got the last SMS code, and when. It becomes the player's own only once the code is right. */
  code?: { telephone: string; sentAt: number };
}

const isSame = (one = '', other = ''): boolean => one.toLowerCase() === other.toLowerCase();

/** Compares two people by their PESEL or, where one of the forms had none, by names and birthday. */
const isSamePerson = (one: Registration['texts'], other: Registration['texts']): boolean => {
  const hasPesel = [one, other].every((texts) => texts['national_id_number']);
  const names = hasPesel ? ['national_id_number'] : ['first_name', 'last_name', 'birth_date'];
  return names.every((name) => one[name] && isSame(one[name], other[name]));
};

/** Registrations under way, each in the cookie session that it was begun in. */
class Registrations {
  readonly #office: Office;
  readonly #current = new Map<Session, Registration>();
  /** Registrations that another one has replaced in their session: who knows the password can still finish them. */
  #replaced: [Session, Registration][] = [];
  /** Registrations whose activation link is on its way. The link opens the account whatever their session does next. */
  readonly #byMail = new Set<Registration>();

  constructor(office: Office) {
    this.#office = office;
  }

  of(session: Session): Registration | undefined {
    this.#forgetOld();
    const registration = this.#current.get(session);
    // Somebody has logged in since the registration began. It may be another person's, so the session no longer uses
    // it.
    if (registration && session.loggedInAt > registration.startedAt) this.#detach(session);
    return this.#current.get(session);
  }

  #detach(session: Session): void {
    const last = this.#current.get(session);
    // A registration that waits for its activation link is kept already, in `#byMail`.
    if (last && last.status !== RegistrationStatus.openMail) this.#replaced.push([session, last]);
    this.#current.delete(session);
  }

  #forgetOld(): void {
    const earliest = this.#office.clock.now() - WAITING_TIME;
    for (const [session, { startedAt }] of this.#current) if (startedAt < earliest) this.#current.delete(session);
    this.#replaced = this.#replaced.filter(([, { startedAt }]) => startedAt >= earliest);
  }

  /**
   * Whoever enters the login and password of an unfinished registration can continue it, on any device. This isn't
   * possible for a registration that only waits for the link in its e-mail.
   */
  resume(session: Session, login: string, password: string): boolean {
    this.#forgetOld();
    for (const [before, registration] of [...this.#current, ...this.#replaced]) {
      const { status, texts } = registration;
      const isTheirs = texts['login']?.trim() === login && texts['password'] === password;
      if (status === RegistrationStatus.openMail || !isTheirs) continue;
      this.#replaced = this.#replaced.filter(([, one]) => one !== registration);
      if (this.#current.get(before) === registration) this.#current.delete(before);
      this.#detach(session);
      this.#current.set(session, { ...registration, startedAt: this.#office.clock.now() });
      return true;
    }
    return false;
  }

  /**
   * Whether this login or e-mail is taken, by an account or by another registration than the one that the session sends
   * now.
   */
  isTaken(key: 'login' | 'email', value: string, session: Session, texts: Registration['texts']): boolean {
    const replaced = this.#replacedBy(session, texts);
    return (
      [...this.#office.accounts.values()].some((account) => isSame(account[key], value)) ||
      [
        ...this.#current.values(),
        ...this.#byMail,
        ...this.#replaced.flatMap(([by, one]) => (by === session ? [] : [one])),
      ].some((one) => one !== replaced && isSame(one.texts[key], value))
    );
  }

  /** Whether the person has excluded himself, whatever login he had. */
  #isExcluded(texts: Registration['texts']): boolean {
    const { accounts, clock } = this.#office;
    return [...accounts.values()].some(
      (one) => one.blockedUntil > clock.now() && isSamePerson(registeredWith(one).texts, texts),
    );
  }

  continue(
    session: Session,
    texts: Record<string, string>,
    status: RegistrationStatus,
    pictures: readonly string[] = [],
  ): void {
    if (this.#isExcluded(texts)) throw refuse.form(IS_EXCLUDED);
    const { clock } = this.#office;
    const replaced = this.#replacedBy(session, texts);
    if (replaced) this.#byMail.delete(replaced);
    this.#detach(session);
    // An earlier registration with the same login or e-mail from this session is the player's own: he has started
    // again.
    const isHis = (one: Registration) => ['login', 'email'].some((name) => isSame(one.texts[name], texts[name]));
    this.#replaced = this.#replaced.filter(([by, one]) => by !== session || !isHis(one));
    const registration = { texts, pictures, status, attempts: 0, startedAt: clock.now() };
    this.#current.set(session, registration);
    if (status !== RegistrationStatus.openMail) return;
    send('e-mail', texts['email']!, 'Link aktywacyjny. Konto aktywuje się samo po minucie.');
    this.#byMail.add(registration);
    const stop = clock.every(ACTIVATION_TIME, () => {
      stop();
      if (this.#byMail.delete(registration) && !this.#isExcluded(texts)) this.#open(session, registration);
    });
  }

  /**
   * The session's last registration, which the new one replaces. A registration that waits for its activation link is
   * replaced only when the same form is sent again.
   */
  #replacedBy(session: Session, texts: Registration['texts']): Registration | undefined {
    const last = this.of(session);
    const isAgain = ['login', 'email', 'password'].every((name) => last?.texts[name] === texts[name]);
    return last?.status !== RegistrationStatus.openMail || isAgain ? last : undefined;
  }

  /** Sends a code by SMS; false where this number has just got one. */
  sendCode(registration: Registration, telephone: string): boolean {
    const now = this.#office.clock.now();
    const last = registration.code;
    if (last && bareTelephone(last.telephone) === bareTelephone(telephone) && now - last.sentAt < CODE_PAUSE)
      return false;
    registration.code = { telephone, sentAt: now };
    registration.attempts = 0;
    send('SMS', telephone, `Kod aktywacyjny: ${DEMO_CODE}`);
    return true;
  }

  /** Logs the new player in when the code is right; otherwise says what is wrong. */
  confirm(session: Session, registration: Registration, code: string, reply: FastifyReply): string | undefined {
    if (++registration.attempts > CODE_ATTEMPTS) return 'Zbyt wiele prób. Poproś o nowy kod.';
    if (code !== DEMO_CODE) return 'Nieprawidłowy kod. <a href="/pomoc">Pomoc</a>';
    const { texts, code: sent } = registration;
    // The player may have excluded himself since he sent the form.
    if (this.#isExcluded(texts)) return IS_EXCLUDED;
    // The telephone number stays as the player wrote it in the form, unless the code went to another one.
    if (sent && bareTelephone(sent.telephone) !== bareTelephone(texts['telephone'] ?? ''))
      texts['telephone'] = sent.telephone;
    this.#office.sessions.logIn(session, this.#open(session, registration), reply);
    return undefined;
  }

  #open(session: Session, registration: Registration) {
    const { texts, pictures } = registration;
    const { accounts, clock } = this.#office;
    const limits = new Limits(true);
    const amount = (name: string) => Number(texts[name] ?? 0);
    for (const period of [LimitPeriod.Day, LimitPeriod.Month]) {
      limits.set(LimitType.Wager, period, toGrosz(amount(`wager_${period}`)), clock.now());
      limits.set(LimitType.GameTime, period, 60 * amount(`game_session_time_${period}`), clock.now());
    }
    const account = openAccount({
      id: accounts.size + 1,
      login: texts['login']!,
      password: texts['password']!,
      email: texts['email']!,
      telephone: bareTelephone(texts['telephone'] ?? ''),
      firstName: texts['first_name']!,
      lastName: texts['last_name']!,
      limits,
    });
    // The registration forms don't ask for consents to marketing, so the app asks after the login.
    account.due.consents = true;
    accounts.set(account.login, account);
    registeredWith(account).texts = texts;
    for (const name of pictures) takeDocument(account, DocumentsType.identity, name, clock);
    const iban = texts['iban'] ?? '';
    if (!Object.keys(wrongAccount(iban)).length) keepAccount(account, iban);
    if (texts['promocode']) usePromotion(account, clock.now());
    if (this.#current.get(session) === registration) this.#current.delete(session);
    return account;
  }
}

export const registrationsOf = lazyState((office: Office) => new Registrations(office));

/** What a player typed into the registration form, by the names of its fields; empty for demo accounts. */
export const registeredWith = lazyState((_account: object): { texts: Record<string, string> } => ({ texts: {} }));

import type { FastifyReply } from 'fastify';
import { RegistrationStatus } from '../../src/records/account.enums.ts';
import { DocumentsType } from '../../src/records/documents.model.ts';
import { type Account, bareTelephone, openAccount } from '../accounts/account.ts';
import { CODE_ATTEMPTS, DEMO_CODE, send } from '../accounts/codes.ts';
import { takeDocument } from '../accounts/document-routes.ts';
import { refuse } from '../accounts/requests.ts';
import type { Session } from '../accounts/sessions.ts';
import { lazyState, type ServerContext } from '../server-context.ts';
import { usePromotion } from '../payments/statement-routes.ts';
import { keepAccount, wrongAccount } from '../payments/withdrawal-methods.ts';
import { LimitPeriod, LimitType, Limits } from '../wallet/limits.ts';
import { toGrosz } from '../wallet/money.ts';

/** No real e-mail is sent. After this time, the server acts as if the player had opened the activation link. */
const ACTIVATION_TIME = 60_000;
/** How long an unfinished registration is kept. After that, its login and e-mail are free again. */
const WAITING_TIME = 24 * 3_600_000;
/**
 * The message for a person who seems to have an account. It is the same for blocked accounts. Otherwise anybody could
 * find out whether a person he knows has excluded himself.
 */
const IS_KNOWN = 'Nie możemy otworzyć tego konta. Zadzwoń do Biura Obsługi Klienta.';
/** Shortest time between two SMS codes to the same telephone number. */
const CODE_PAUSE = 30_000;

export interface Registration {
  texts: Record<string, string>;
  /** File names of the photos of the player's identity document. */
  pictures: readonly string[];
  /** The next step: personal data, the SMS code, or the link in the e-mail. */
  status: RegistrationStatus;
  /** How many times the player has tried to enter the latest SMS code. */
  attempts: number;
  startedAt: number;
  /**
   * Where and when the latest SMS code was sent. The number is saved for the account only after the player has entered
   * the right code.
   */
  code?: { telephone: string; sentAt: number };
}

const isSame = (one = '', other = ''): boolean => one.toLowerCase() === other.toLowerCase();

/** The PESEL alone doesn't tell: foreigners have none, and not every form asks for it. */
const isSamePerson = (one: Registration['texts'], other: Registration['texts']): boolean =>
  [['national_id_number'], ['first_name', 'last_name', 'birth_date']].some((names) =>
    names.every((name) => one[name] && isSame(one[name], other[name])),
  );

/** All unfinished registrations. A session works on one of them at a time. */
class Registrations {
  readonly #server: ServerContext;
  readonly #current = new Map<Session, Registration>();
  /**
   * Registrations that were replaced by a later registration in the same session. Players can still continue them by
   * entering the login and password.
   */
  #replaced: [Session, Registration][] = [];
  /**
   * Registrations whose activation link has been sent by e-mail but not opened yet. The link stays valid even if a
   * different registration is started in the same session.
   */
  readonly #byMail = new Set<Registration>();

  constructor(server: ServerContext) {
    this.#server = server;
  }

  of(session: Session): Registration | undefined {
    this.#forgetOld();
    const registration = this.#current.get(session);
    // If somebody has logged in after the registration started, the registration may belong to another person. So it is
    // detached from this session.
    if (registration && session.loggedInAt > registration.startedAt) this.#detach(session);
    return this.#current.get(session);
  }

  #detach(session: Session): void {
    const last = this.#current.get(session);
    // A registration that waits for its activation link isn't added here, because `#byMail` already contains it.
    if (last && last.status !== RegistrationStatus.openMail) this.#replaced.push([session, last]);
    this.#current.delete(session);
  }

  #forgetOld(): void {
    const earliest = this.#server.clock.now() - WAITING_TIME;
    for (const [session, { startedAt }] of this.#current) if (startedAt < earliest) this.#current.delete(session);
    this.#replaced = this.#replaced.filter(([, { startedAt }]) => startedAt >= earliest);
  }

  /**
   * Continues an unfinished registration if its login and password are right. Returns false if there is none, or if the
   * player only has to open its activation link.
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
      this.#current.set(session, { ...registration, startedAt: this.#server.clock.now() });
      return true;
    }
    return false;
  }

  /**
   * Whether this login or e-mail belongs to an account or to another registration. A registration that the new form
   * replaces doesn't count.
   */
  isTaken(key: 'login' | 'email', value: string, session: Session, texts: Registration['texts']): boolean {
    const replaced = this.#replacedBy(session, texts);
    return (
      [...this.#server.accounts.values()].some((account) => isSame(account[key], value)) ||
      [
        ...this.#current.values(),
        ...this.#byMail,
        ...this.#replaced.flatMap(([by, one]) => (by === session ? [] : [one])),
      ].some((one) => one !== replaced && isSame(one.texts[key], value))
    );
  }

  /** Whether this person has an account, under any login. */
  #isKnown(texts: Registration['texts']): boolean {
    return [...this.#server.accounts.values()].some((one) => isSamePerson(registeredWith(one).texts, texts));
  }

  continue(
    session: Session,
    texts: Record<string, string>,
    status: RegistrationStatus,
    pictures: readonly string[] = [],
  ): void {
    if (this.#isKnown(texts)) throw refuse.form(IS_KNOWN);
    const { clock } = this.#server;
    const replaced = this.#replacedBy(session, texts);
    if (replaced) this.#byMail.delete(replaced);
    this.#detach(session);
    // If an earlier registration in this session has the same login or e-mail, the same player has started again. So
    // the earlier one is dropped.
    const isHis = (one: Registration) => ['login', 'email'].some((name) => isSame(one.texts[name], texts[name]));
    this.#replaced = this.#replaced.filter(([by, one]) => by !== session || !isHis(one));
    const registration = { texts, pictures, status, attempts: 0, startedAt: clock.now() };
    this.#current.set(session, registration);
    if (status !== RegistrationStatus.openMail) return;
    send('e-mail', texts['email']!, 'Link aktywacyjny. Konto aktywuje się samo po minucie.');
    this.#byMail.add(registration);
    const stop = clock.every(ACTIVATION_TIME, () => {
      stop();
      if (this.#byMail.delete(registration) && !this.#isKnown(texts)) this.#open(session, registration);
    });
  }

  /**
   * Returns the session's earlier registration if the new form replaces it. A registration that is waiting for its
   * activation link is replaced only by a form with the same login, e-mail and password.
   */
  #replacedBy(session: Session, texts: Registration['texts']): Registration | undefined {
    const last = this.of(session);
    const isAgain = ['login', 'email', 'password'].every((name) => last?.texts[name] === texts[name]);
    return last?.status !== RegistrationStatus.openMail || isAgain ? last : undefined;
  }

  /** Sends an SMS code. Returns false if a code was sent to this number less than `CODE_PAUSE` ago. */
  sendCode(registration: Registration, telephone: string): boolean {
    const now = this.#server.clock.now();
    const last = registration.code;
    if (last && bareTelephone(last.telephone) === bareTelephone(telephone) && now - last.sentAt < CODE_PAUSE)
      return false;
    registration.code = { telephone, sentAt: now };
    registration.attempts = 0;
    send('SMS', telephone, `Kod aktywacyjny: ${DEMO_CODE}`);
    return true;
  }

  /** Opens the account and logs the player in if the code is right. Otherwise, returns an error message. */
  confirm(session: Session, registration: Registration, code: string, reply: FastifyReply): string | undefined {
    if (++registration.attempts > CODE_ATTEMPTS) return 'Zbyt wiele prób. Poproś o nowy kod.';
    if (code !== DEMO_CODE) return 'Nieprawidłowy kod. <a href="/pomoc">Pomoc</a>';
    const { texts, code: sent } = registration;
    // The player may have opened another account after sending the form.
    if (this.#isKnown(texts)) return IS_KNOWN;
    // The account gets the number to which the code was sent, even if the form contains another number.
    if (sent && bareTelephone(sent.telephone) !== bareTelephone(texts['telephone'] ?? ''))
      texts['telephone'] = sent.telephone;
    this.#server.sessions.logIn(session, this.#open(session, registration), reply);
    return undefined;
  }

  #open(session: Session, registration: Registration) {
    const { texts, pictures } = registration;
    const { accounts, clock } = this.#server;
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
    // The registration in two steps doesn't ask for limits, either.
    account.due.limits = !limits.all.length;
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

export const registrationsOf = lazyState((server: ServerContext) => new Registrations(server));

/** The data from a player's registration form, by field name. Demo accounts have only what identifies a person. */
export const registeredWith = lazyState(({ firstName, lastName }: Account): { texts: Record<string, string> } => ({
  texts: { first_name: firstName, last_name: lastName, birth_date: '1990-05-17' },
}));

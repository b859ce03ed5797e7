import type { UserInfo } from '../../../src/records/session.model.ts';
import { Codes, fieldsOf } from './codes.ts';
import type { Dialog, Sight } from './hands.ts';
import type { Answered, Asked, Listener } from './fault-proxy.ts';
import { type People, type Person, TERMINAL, codeOf } from './people.ts';
import type { Tab } from './tab.ts';

/**
 * Milliseconds for which other tabs may still show a person after his logout. This is enough even on a busy machine.
 */
const PROPAGATION_TIME = 1_500;
const SIGNED = /betslip|change_password/;

/** A person's attempt to log in, for example with a password or a PIN. */
interface Entry {
  login: string;
  tab: Tab;
  dialog: Dialog;
  /**
   * Whether a response has told the browser that this person is logged in. Until then, closing the login dialog cancels
   * the login. Afterwards, closing the dialog may be too late.
   */
  isKnownToBrowser: boolean;
  /**
   * Whether the browser has received the response to the login itself, not just a later response that names the user.
   */
  isAnswered?: boolean;
  /**
   * Whether this person has closed the login dialog or left the page. This may have been too late to cancel the login.
   */
  isLeft?: boolean;
  end?: { at: number; why: string };
}

/**
 * Works out who may be logged in on a device. A person may be logged in from the moment he sends his password until he
 * cancels the login, logs out or somebody else logs in.
 */
export class Judge implements Listener {
  readonly complaints: string[] = [];
  readonly story: string[] = [];
  /** Counts events, such as a placed bet. The counts are printed at the end. */
  readonly count: (what: string) => void;
  readonly #operator: string;
  readonly #people: People;
  readonly #codes: Codes;
  readonly #entries: Entry[] = [];
  readonly #keys = new Set<string>();
  readonly #signerByTabAndAction = new Map<string, Promise<string | undefined>>();
  readonly #signers = new WeakMap<Asked, Promise<string | undefined> | undefined>();
  readonly #begun = Date.now();
  /**
   * The latest login. Reset to undefined before any action that may end it. `isSeen` says whether the screen has shown
   * this person as logged in.
   */
  #newest?: { entry: Entry; isSeen: boolean };

  constructor(operator: string, people: People, count: (what: string) => void) {
    this.#operator = operator;
    this.#people = people;
    this.#codes = new Codes(people);
    this.count = count;
  }

  note(what: string): void {
    this.story.push(`${((Date.now() - this.#begun) / 1000).toFixed(2).padStart(7)}  ${what}`);
  }

  complain(what: string): void {
    if (this.complaints.includes(what)) return;
    this.complaints.push(what);
    this.note(`!!! ${what}`);
  }

  /**
   * Must be called before any action that may end a login. From then on, the latest login is no longer expected to
   * last.
   */
  loginMayEnd(): void {
    this.#newest = undefined;
  }

  /** Records a login before `press` sends it, because the response may arrive before `press` has finished. */
  async enters({ login }: Person, tab: Tab, dialog: Dialog, press: () => Promise<unknown>): Promise<void> {
    const entry: Entry = { login, tab, dialog, isKnownToBrowser: false };
    // If this person was already logged in, seeing him on the screen doesn't prove that the new login has worked.
    const wasThere = this.#entries.some((one) => one.login === login && one.isKnownToBrowser && !one.end);
    this.loginMayEnd();
    this.#entries.push(entry);
    try {
      await press();
    } catch (missed) {
      this.#entries.splice(this.#entries.indexOf(entry), 1);
      throw missed;
    }
    if (!wasThere) this.#newest = { entry, isSeen: false };
    if (entry.isKnownToBrowser) this.#outdate(entry);
  }

  /**
   * Marks the login attempts of this tab as abandoned, because their dialog was closed or the page was left. Attempts
   * whose dialog is in `open` continue.
   */
  leaves(tab: Tab, open: readonly Dialog[] = []): void {
    for (const entry of this.#entries) {
      if (entry.tab !== tab || open.includes(entry.dialog)) continue;
      entry.isLeft = true;
      if (entry.isKnownToBrowser || entry.end) continue;
      this.#end(entry, `has given up his login by ${entry.dialog}`);
      this.count(`given up: ${entry.dialog}`);
    }
  }

  logsOut(): void {
    this.loginMayEnd();
    for (const entry of this.#entries) if (entry.isKnownToBrowser) this.#end(entry, 'has logged out');
  }

  /** Records which account was on the screen when a bet or a new password was sent. */
  async signs(tab: Tab, what: 'betslip' | 'change_password', press: () => Promise<Sight>): Promise<void> {
    const signer = press().then(({ balanceOwner }) =>
      !balanceOwner || balanceOwner === TERMINAL || this.#entryOf(balanceOwner)
        ? balanceOwner
        : `${balanceOwner}, who had gone,`,
    );
    const place = `${tab.name} ${what}`;
    const before = this.#signerByTabAndAction.get(place);
    this.#signerByTabAndAction.set(
      place,
      signer.catch(() => before),
    );
    await signer;
  }

  sees(tab: Tab, { isCovered, balanceOwner, menuLogin, text, isBusy }: Sight, since: number): void {
    if (isCovered) return;
    for (const login of [balanceOwner, menuLogin]) {
      if (!login || login.startsWith(TERMINAL) || this.#entryOf(login, since - PROPAGATION_TIME)) continue;
      this.complain(`${tab.name} shows ${login}, who ${this.#fateOf(login)}`);
    }
    const newest = this.#newest;
    if (
      newest?.entry.tab === tab &&
      newest.entry.login === balanceOwner &&
      newest.entry.isKnownToBrowser &&
      !isBusy &&
      !newest.isSeen
    ) {
      newest.isSeen = true;
      this.count(`came in: ${newest.entry.dialog}`);
    }
    for (const { login, phone, surname } of this.#people.newcomers)
      if (login !== tab.user?.login && (text.includes(surname) || text.replace(/[ -]/g, '').includes(phone)))
        this.complain(`${tab.name} shows name or number of ${login} to ${tab.user?.login ?? 'the next person'}`);
  }

  /** Describes what is wrong with a device after all its requests have ended. Returns undefined if nothing is wrong. */
  faultOf(server: string | undefined, sights: Map<Tab, Sight>, mustHaveLogin: boolean): string | undefined {
    const there = server ?? 'nobody';
    if (server && server !== TERMINAL && !this.#entryOf(server))
      return `the server has ${server}, who ${this.#fateOf(server)}`;
    for (const [{ name: tab }, { isCovered, isBusy, isLoggedIn, balanceOwner, menuLogin }] of sights) {
      if (isCovered || isBusy) return `${tab} stays ${isBusy ? 'busy' : 'covered'}`;
      const shown = isLoggedIn ? (balanceOwner ?? 'somebody without his money') : 'nobody';
      if (shown !== there) return `${tab} shows ${shown}, the server has ${there}`;
      if (menuLogin !== undefined && menuLogin !== there)
        return `the menu of ${tab} names "${menuLogin}", the server has ${there}`;
    }
    const { entry, isSeen } = this.#newest ?? {};
    const isIn = isSeen || (entry?.isAnswered && !entry.isLeft);
    if (entry && isIn && !entry.end && entry.login !== server)
      return `${entry.login} was in, and has been replaced by ${there} though nobody asked for it`;
    return mustHaveLogin && !server ? "the terminal hasn't got its own login back" : undefined;
  }

  asks(asked: Asked): void {
    this.#signers.set(asked, this.#signerByTabAndAction.get(`${asked.tab} ${SIGNED.exec(asked.address)?.[0]}`));
  }

  passes(asked: Asked): Buffer {
    return this.#codes.translate(asked);
  }

  tells(login: string, startsSession: boolean): void {
    const entry = this.#entryOf(login);
    if (!entry || entry.isKnownToBrowser) return;
    entry.isAnswered = startsSession;
    entry.isKnownToBrowser = true;
    this.#outdate(entry);
  }

  async acted(asked: Asked, { status, text, sender, given }: Answered): Promise<void> {
    // If the server already knows the idempotency key, it only repeats its first response and changes nothing.
    if (status >= 300 || this.#keys.has(asked.key!)) return;
    if (asked.key) this.#keys.add(asked.key);
    this.#codes.note(asked, text);
    if (asked.method !== 'POST') return;
    if (asked.address.includes('sms_verification') && given) await this.#checkNewAccount(asked, given);
    const what = SIGNED.exec(asked.address)?.[0];
    if (!what) return;
    this.count(what === 'betslip' ? 'booked: bet' : 'booked: new password');
    const signer = await this.#signers.get(asked);
    if (signer && signer !== sender) this.complain(`${what} of ${signer} went to the account of ${sender}`);
    if (what === 'change_password') this.#people.named(sender)!.password = fieldsOf(asked).get('new_password')!;
  }

  async #checkNewAccount(asked: Asked, { cookie, login }: NonNullable<Answered['given']>): Promise<void> {
    this.count('booked: new account');
    const typist = this.#people.newcomers.find((one) => codeOf(one) === fieldsOf(asked).get('code'))!;
    if (login !== typist.login) return this.complain(`the code of ${typist.login} has opened the account ${login}`);
    const call = (path: string, init?: RequestInit) => fetch(`${this.#operator}/user-api/user/${path}/`, init);
    const details = await (await call('details', { headers: { cookie } })).text();
    if (!details.includes(typist.surname) || !details.includes(typist.phone))
      this.complain(`the new account ${login} has another's name or number: ${details}`);
    const guest = await call('info');
    const { ok } = await call('login', {
      method: 'POST',
      headers: {
        cookie: guest.headers.getSetCookie()[0]!.split(';')[0]!,
        'x-csrftoken': ((await guest.json()) as UserInfo).csrf_token,
      },
      body: new URLSearchParams({ login, password: typist.password }),
    });
    if (!ok) this.complain(`the new account ${login} has another's password`);
  }

  #entryOf(login: string, endedAfter = Infinity): Entry | undefined {
    return this.#entries.findLast((entry) => entry.login === login && (!entry.end || entry.end.at > endedAfter));
  }

  #fateOf(login: string): string {
    return this.#entries.findLast((entry) => entry.login === login)?.end?.why ?? 'has never asked to come in';
  }

  #outdate(entry: Entry): void {
    for (const older of this.#entries.slice(0, this.#entries.indexOf(entry)))
      if (older.login !== entry.login) this.#end(older, `was followed by ${entry.login}`);
  }

  #end(entry: Entry, why: string): void {
    entry.end ??= { at: Date.now(), why };
  }
}

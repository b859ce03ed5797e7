import type { UserInfo } from '../../../src/records/session.model.ts';
import { Codes, fieldsOf } from './codes.ts';
import type { Dialog, Sight } from './hands.ts';
import type { Answered, Asked, Listener } from './line.ts';
import { type People, type Person, TERMINAL, codeOf } from './people.ts';
import type { Tab } from './tab.ts';

/**
 * In ms: when somebody has logged out in one tab, the other tabs may show him for this long, as the machine is busy.
 */
const PROPAGATION_TIME = 1_500;
const SIGNED = /betslip|change_password/;

/** A person's attempt to log in, by a password, a PIN or the like. */
interface Entry {
  login: string;
  tab: Tab;
  dialog: Dialog;
  /**
   * An answer has told the browser that this person is logged in. If he closes the login dialog only after that, he may
   * stay logged in.
   */
  isKnownToBrowser: boolean;
  /**
   * The browser learned of this login from the login's own answer, and not only from a later request for the user info.
   */
  isAnswered?: boolean;
  /**
   * This person has closed the dialog of his login or left its page, whether or not that was in time to stop the login.
   */
  isLeft?: boolean;
  end?: { at: number; why: string };
}

/**
 * Knows who may be logged in on a device: by what people did and what went between device and server, not by the app's
 * inner state. Whoever has sent a password or the like may be logged in until he gives that up, logs out, or somebody
 * logs in after him.
 */
export class Judge implements Listener {
  readonly complaints: string[] = [];
  readonly story: string[] = [];
  /** Counts what has really happened in the test, such as a booked bet, for the list at its end. */
  readonly count: (what: string) => void;
  readonly #operator: string;
  readonly #people: People;
  readonly #codes: Codes;
  readonly #entries: Entry[] = [];
  readonly #keys = new Set<string>();
  /** In whose name the last bet or new password was sent, by tab and address. */
  readonly #signed = new Map<string, Promise<string | undefined>>();
  readonly #signers = new WeakMap<Asked, Promise<string | undefined> | undefined>();
  readonly #begun = Date.now();
  /**
   * The latest login, until something is done that may end it. `isSeen` tells whether the screen has shown that person.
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

  /** To be called before a press that logs nobody in, but may end somebody's login. */
  disturbs(): void {
    this.#newest = undefined;
  }

  /** Notes a person's login before it is sent, as the answer may come while `press` is still under way. */
  async enters({ login }: Person, tab: Tab, dialog: Dialog, press: () => Promise<unknown>): Promise<void> {
    const entry: Entry = { login, tab, dialog, isKnownToBrowser: false };
    // When this person was logged in already, a screen that shows him doesn't prove that his new login has worked.
    const wasThere = this.#entries.some((one) => one.login === login && one.isKnownToBrowser && !one.end);
    this.disturbs();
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

  /** The tab's user has closed a dialog or left the page; `open` are the dialogs that are left. */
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
    this.disturbs();
    for (const entry of this.#entries) if (entry.isKnownToBrowser) this.#end(entry, 'has logged out');
  }

  /** Notes in whose name a bet or a new password is sent: that of the account on the screen. */
  async signs(tab: Tab, what: 'betslip' | 'change_password', press: () => Promise<Sight>): Promise<void> {
    const signer = press().then(({ money }) =>
      !money || money === TERMINAL || this.#entryOf(money) ? money : `${money}, who had gone,`,
    );
    const place = `${tab.name} ${what}`;
    const before = this.#signed.get(place);
    this.#signed.set(
      place,
      signer.catch(() => before),
    );
    await signer;
  }

  sees(tab: Tab, { isCovered, money, name, text, isBusy }: Sight, since: number): void {
    if (isCovered) return;
    for (const login of [money, name]) {
      if (!login || login.startsWith(TERMINAL) || this.#entryOf(login, since - PROPAGATION_TIME)) continue;
      this.complain(`${tab.name} shows ${login}, who ${this.#fateOf(login)}`);
    }
    const newest = this.#newest;
    if (
      newest?.entry.tab === tab &&
      newest.entry.login === money &&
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

  /** What is wrong with a device on which all is quiet. */
  faultOf(server: string | undefined, sights: Map<Tab, Sight>, mustHaveLogin: boolean): string | undefined {
    const there = server ?? 'nobody';
    if (server && server !== TERMINAL && !this.#entryOf(server))
      return `the server has ${server}, who ${this.#fateOf(server)}`;
    for (const [{ name: tab }, { isCovered, isBusy, isLoggedIn, money, name }] of sights) {
      if (isCovered || isBusy) return `${tab} stays ${isBusy ? 'busy' : 'covered'}`;
      const shown = isLoggedIn ? (money ?? 'somebody without his money') : 'nobody';
      if (shown !== there) return `${tab} shows ${shown}, the server has ${there}`;
      if (name !== undefined && name !== there) return `the menu of ${tab} names "${name}", the server has ${there}`;
    }
    const { entry, isSeen } = this.#newest ?? {};
    const isIn = isSeen || (entry?.isAnswered && !entry.isLeft);
    if (entry && isIn && !entry.end && entry.login !== server)
      return `${entry.login} was in, and has been replaced by ${there} though nobody asked for it`;
    return mustHaveLogin && !server ? "the terminal hasn't got its own login back" : undefined;
  }

  asks(asked: Asked): void {
    this.#signers.set(asked, this.#signed.get(`${asked.tab} ${SIGNED.exec(asked.address)?.[0]}`));
  }

  passes(asked: Asked): Buffer {
    return this.#codes.translate(asked);
  }

  tells(login: string, letsIn: boolean): void {
    const entry = this.#entryOf(login);
    if (!entry || entry.isKnownToBrowser) return;
    entry.isAnswered = letsIn;
    entry.isKnownToBrowser = true;
    this.#outdate(entry);
  }

  async acted(asked: Asked, { status, text, sender, given }: Answered): Promise<void> {
    // A request with an idempotency key that is already known only gets the first answer again, and does nothing more.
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

  /** This person's latest login that had not ended by the time `at`. */
  #entryOf(login: string, at = Infinity): Entry | undefined {
    return this.#entries.findLast((entry) => entry.login === login && (!entry.end || entry.end.at > at));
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

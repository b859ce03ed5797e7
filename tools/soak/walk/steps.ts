import { setTimeout as sleep } from 'node:timers/promises';
import { pick } from '../../../operator/random.ts';
import type { Device } from './device.ts';
import type { Dialog, Sight } from './hands.ts';
import type { Judge } from './judge.ts';
import { CASHIER, type Newcomer, PIN, type People, type Person, TERMINAL, codeOf } from './people.ts';
import { StepSkipped, type Tab } from './tab.ts';

export interface Step {
  name: string;
  /** How likely this step is, compared with the others. */
  weight: number;
  take: () => Promise<unknown>;
}

interface Stage {
  device: Device;
  people: People;
  judge: Judge;
  random: () => number;
  /** The cashier's QR code for logging in, as a data URL. */
  qrCode: string;
  /** Factor for how often people register. 1 is the usual rate. */
  newcomers: number;
  /** May cause a random network fault for the next request that matches the pattern. */
  endanger: (request: RegExp) => void;
}

const MOST_TABS = 3;
const TAP_PAUSE = 700;
const PROVIDERS_CODE = `LOGIN:${'a'.repeat(24)}`;

const step = (name: string, weight: number, take: Step['take']): Step => ({ name, weight, take });
const named = (fields: Record<string, string>) =>
  Object.fromEntries(Object.entries(fields).map(([name, value]) => [`[name=${name}]`, value]));

/** All actions that a simulated person can take in a tab in its current state. */
export class Steps {
  readonly #stage: Stage;
  readonly #tab: Tab;
  readonly #sight: Sight;

  constructor(stage: Stage, tab: Tab, sight: Sight) {
    this.#stage = stage;
    this.#tab = tab;
    this.#sight = sight;
  }

  all(): Step[] {
    const { dialog, isBusy, isCovered } = this.#sight;
    const here = isCovered ? [] : !dialog ? this.#onPage() : isBusy ? [] : this.#inDialog(dialog);
    return [...here, ...this.#waysOut()].filter(({ weight }) => weight > 0);
  }

  #waysOut(): Step[] {
    const { device, judge } = this.#stage;
    const { dialog, isBusy, isCovered, isClosable } = this.#sight;
    const tab = this.#tab;
    const haste = isBusy || isCovered ? 2 : 1;
    const isWeb = device.setting.edition === 'web';
    return [
      step('closed dialog', isClosable && !isCovered ? (isBusy ? 5 : 1) : 0, () =>
        this.#leave(() => tab.press(dialog, '^Zamknij$')),
      ),
      step('back button', isCovered ? 0.3 : dialog ? 0.6 * haste ** 2 : 0.2, () => this.#leave(() => this.#goBack())),
      step('reload', 0.45 * haste, () => device.load(tab)),
      step('new tab', isWeb && device.tabs.length < MOST_TABS ? 2.4 / device.tabs.length ** 2 : 0, () =>
        device.openTab(),
      ),
      step('closed tab', (isWeb ? 0.25 : 0.12) * haste, async () => {
        // A terminal restarts when its page is closed, and logs the customer out. So the judge must no longer expect
        // him to be logged in.
        if (device.isTerminal) judge.loginMayEnd();
        await device.closeTab(tab);
        if (!device.tabs.length) await device.openTab();
      }),
      step('a while of waiting', isBusy || isCovered ? 3 : 0, () => sleep(500)),
    ];
  }

  #onPage(): Step[] {
    const { device, newcomers } = this.#stage;
    const { isLoggedIn, balanceOwner } = this.#sight;
    const isFree = !isLoggedIn || balanceOwner === TERMINAL;
    const { edition } = device.setting;
    const others = [
      step('logout', isFree || (device.isTerminal && !balanceOwner) ? 0 : 7, () => this.#logOut()),
      step('name in the menu', isFree ? 0 : 0.7, () => this.#readName()),
      step('login', isFree ? 6 : 0, async () => {
        const { dialog } = await this.#openLogin();
        await (dialog === 'PIN' ? this.#typePin() : this.#typePassword());
      }),
      step('reminder begun', isFree ? 1.3 : 0, () => this.#remind()),
      step('registration begun', isFree ? 1.5 * newcomers : 0, () => this.#beginRegistration()),
      step('cash provider', (edition === 'web' ? 0.6 : 1.5) * (isFree ? 1 : 0.4), () => this.#visitProvider()),
      step("cashier's QR code", device.isTerminal && balanceOwner !== CASHIER.login ? 1.5 : 0, async () => {
        await this.#openScanner();
        await this.#tab.page.evaluate((picture) => holdBeforeCamera(picture), this.#stage.qrCode);
        await this.#tab.shows("cashier's PIN");
        await this.#typeCashiersPin();
      }),
    ];
    const besideSlip = ({ name, weight, take }: Step) =>
      step(name, weight, async () => {
        if (await this.#tab.has('[inert] header, header[inert]')) await this.#tab.press(undefined, '^kupon');
        await take();
      });
    return [step('bet', balanceOwner ? (isFree ? 1 : 3) : 0, () => this.#bet()), ...others.map(besideSlip)];
  }

  #inDialog(dialog: Dialog): Step[] {
    const { device, endanger, judge, people } = this.#stage;
    const { text, balanceOwner } = this.#sight;
    const tab = this.#tab;
    const { user } = tab;
    const newcomer = people.newcomers.find((one) => one === user);
    const goOn = (name: string, take: Step['take'], isHis = true) => step(name, isHis ? 7 : 0, take);
    const typeCode = (field: string, request: RegExp) =>
      goOn(
        dialog,
        () => this.#enter(user!, dialog, request, () => tab.submit(dialog, { [field]: codeOf(user!) })),
        !!user,
      );
    switch (dialog) {
      case 'password':
        return [goOn('login', () => this.#typePassword())];
      case 'PIN':
        return [
          text.includes('Ustaw pin')
            ? goOn('PIN chosen', () => this.#pressPin())
            : goOn('login', () => this.#typePin()),
        ];
      case 'second factor':
        return [typeCode('#token', /check_2fa_token/)];
      case 'reminder':
        return [goOn('reminder begun', () => this.#askForReminder())];
      case "reminder's code":
        return [typeCode('#code', /restore_password/)];
      case 'new password':
        return [goOn(dialog, () => this.#choosePassword(), !!balanceOwner)];
      case 'cash provider':
        return [goOn(dialog, () => this.#confirmAtProvider())];
      case "cashier's PIN":
        return [goOn("cashier's QR code", () => this.#typeCashiersPin())];
      case 'waiting registration':
        return [goOn('registration begun', () => this.#answerQuestion(text))];
      case 'step 1':
      case 'five tabs':
        return [goOn('registration begun', () => this.#sendFirstForm())];
      case 'step 2':
        return [goOn('registration: step 2', () => this.#sendPerson(newcomer!), !!newcomer)];
      case 'other number':
        return [goOn('registration: other number', () => this.#sendNumber(newcomer!), !!newcomer)];
      case "registration's code":
        return [
          // The step of typing the registration's code. If several tabs are open, this step is less likely to be
          // chosen, so the simulated player more often uses another tab first.
          {
            ...typeCode('[name=code]', /POST .*sms_verification/),
            weight: newcomer ? (device.tabs.length > 1 ? 3 : 6) : 0,
          },
          step('registration: code once more', newcomer ? 2 : 0, async () => {
            judge.loginMayEnd();
            if (!text.includes('Wyślij ponownie')) await tab.submit(dialog, { '[name=code]': '000000' });
            endanger(/sms_verification\/\?phone/);
            await tab.press(dialog, 'Wyślij ponownie');
          }),
          step('registration: other number', newcomer && text.includes('Zmiana numeru') ? 1.5 : 0, async () => {
            await tab.press(dialog, 'Zmiana numeru');
            const next = await tab.shows('other number', 'step 2');
            await (next.dialog === 'step 2' ? this.#sendPerson(newcomer!) : this.#sendNumber(newcomer!));
          }),
        ];
      default:
        return [step('notice read', 12, () => this.#leave(() => tab.press(dialog, '^(Zamknij|ok|Tak, zgadzam się)$')))];
    }
  }

  async #enter(person: Person, dialog: Dialog, request: RegExp, press: () => Promise<unknown>): Promise<void> {
    const { judge, endanger } = this.#stage;
    this.#tab.user = person;
    judge.note(`    by ${person.login}: ${dialog}`);
    endanger(request);
    await judge.enters(person, this.#tab, dialog, press);
    judge.count(`sent: ${dialog}`);
  }

  /** Closes a dialog or goes back. Any login sent from the closed dialog counts as cancelled. */
  async #leave(act: () => Promise<Sight>): Promise<void> {
    const { judge } = this.#stage;
    const before = await act();
    if (!before.dialog) return;
    const { dialogs } = await this.#tab.waitFor('the end of the dialog', (now) => now.dialog !== before.dialog);
    judge.leaves(this.#tab, dialogs);
  }

  async #goBack(): Promise<Sight> {
    const tab = this.#tab;
    const press = () =>
      tab.page
        .evaluate((isPhone) => {
          if (isPhone) document.dispatchEvent(new Event('backbutton'));
          // Without the delay, the page would be gone before this call returns.
          else setTimeout(() => history.back());
        }, this.#stage.device.setting.edition === 'browser')
        .catch(() => Promise.reject(new StepSkipped('the page')));
    const before = await tab.look();
    await press();
    // The app ignores the back button for a moment after a dialog has opened. If nothing happens, the button is pressed
    // again.
    if (before.dialog) await tab.waitFor('a step back', (now) => now.dialog !== before.dialog, TAP_PAUSE).catch(press);
    return before;
  }

  async #openLogin(): Promise<Sight> {
    const tab = this.#tab;
    if (!this.#sight.isLoggedIn) await tab.press(undefined, '^login$');
    else {
      // While its own account is logged in, a terminal has no login button. So the test opens the login dialog by its
      // address.
      await tab.page.evaluate(() => {
        history.pushState({ height: 1 }, '', `${location.pathname.split('(')[0]}(modal:login)`);
        dispatchEvent(new PopStateEvent('popstate'));
      });
    }
    const sight = await tab.shows('password', 'PIN');
    tab.user = undefined;
    return sight;
  }

  async #openPasswordForm(): Promise<void> {
    if ((await this.#openLogin()).dialog !== 'PIN') return;
    // The button "Użyj innego konta" deletes the PIN that is stored on the phone. The test presses this button only
    // sometimes, so that enough logins by PIN are tested, too.
    if (this.#stage.random() < 0.7) throw new StepSkipped('a login form that keeps the stored PIN');
    await this.#tab.press('PIN', 'Użyj innego konta');
  }

  async #typePassword(): Promise<void> {
    const { people, random, judge, endanger } = this.#stage;
    const chance = random();
    const group = chance < 0.3 ? people.withSecondFactor : chance < 0.42 ? people.newcomers.slice(-2) : [];
    const person = pick(random, group.length ? group : people.players);
    const fields = { '#login-name': person.login, '#login-password': person.password };
    const submit = () => this.#tab.submit('password', fields);
    if (!people.withSecondFactor.includes(person)) return this.#enter(person, 'password', /user\/login/, submit);
    this.#tab.user = person;
    judge.note(`    by ${person.login}: password before a second factor`);
    judge.loginMayEnd();
    endanger(/user\/login/);
    await submit();
  }

  async #typePin(): Promise<void> {
    const { people, random, judge, endanger } = this.#stage;
    const { text } = await this.#tab.shows('PIN');
    const owner = people.find(({ login }) => new RegExp(`(?<![a-z])${login}(?![a-z])`).test(text));
    if (!owner || random() < 0.2) {
      await this.#tab.press('PIN', 'Użyj innego konta');
      return this.#typePassword();
    }
    if (!people.withSecondFactor.includes(owner))
      return this.#enter(owner, 'PIN', /user\/login/, () => this.#pressPin());
    this.#tab.user = owner;
    judge.loginMayEnd();
    endanger(/user\/login/);
    await this.#pressPin();
  }

  async #pressPin(): Promise<void> {
    for (const digit of PIN) await this.#tab.press('PIN', `^${digit}$`);
  }

  async #remind(): Promise<void> {
    await this.#openPasswordForm();
    await this.#tab.press('password', 'przypomnij hasło');
    await this.#askForReminder();
  }

  async #askForReminder(): Promise<void> {
    const { people, random, endanger, judge } = this.#stage;
    await this.#tab.shows('reminder');
    const { phone, login } = (this.#tab.user = pick(random, people.players));
    judge.note(`    by ${login}`);
    endanger(/restore_password/);
    await this.#tab.submit('reminder', { '#telephone': phone });
  }

  async #choosePassword(): Promise<void> {
    const { judge, random, endanger } = this.#stage;
    const password = `Nowe+${Math.floor(1e6 + random() * 1e6)}`;
    endanger(/change_password/);
    await judge.signs(this.#tab, 'change_password', () =>
      this.#tab.submit('new password', { '[type=password]': password }),
    );
  }

  async #openScanner(): Promise<void> {
    await this.#pressInMenu('Sprawdź zakład');
    await this.#tab.shows('scanner');
    this.#tab.user = undefined;
  }

  #typeCashiersPin(): Promise<void> {
    return this.#enter(CASHIER, "cashier's PIN", /user\/login/, () =>
      this.#tab.submit("cashier's PIN", { input: PIN }),
    );
  }

  async #visitProvider(): Promise<void> {
    if (this.#stage.device.setting.edition !== 'browser' || this.#sight.isLoggedIn) {
      await this.#openScanner();
      await this.#tab.press('scanner', 'Następny', { fields: { input: PROVIDERS_CODE } });
    } else {
      await this.#openPasswordForm();
      await this.#tab.press('password', 'Cashvio');
    }
    await this.#confirmAtProvider();
  }

  async #confirmAtProvider(): Promise<void> {
    const { people, random } = this.#stage;
    const { balanceOwner } = await this.#tab.waitFor(
      "the provider's page",
      ({ dialog, isBusy }) => dialog === 'cash provider' && !isBusy,
    );
    const person = pick(
      random,
      people.players.filter(({ login }) => login !== balanceOwner),
    );
    const button = this.#tab.page
      .frameLocator('iframe.cashvio-iframe')
      .locator('body:has(script) [data-event=SESSION_SUCCEEDED]');
    const miss = (): never => {
      throw new StepSkipped("the provider's button");
    };
    await button.waitFor({ state: 'attached', timeout: 3_000 }).catch(miss);
    const confirm = (button: HTMLElement, login: string) => {
      document.querySelector<HTMLInputElement>('[name=login]')!.value = login;
      // Pressing the button closes the iframe in which this code runs. The delay lets this call return first.
      setTimeout(() => button.click());
    };
    await this.#enter(person, 'cash provider', /terminal\/login/, () =>
      button.evaluate(confirm, person.login, { timeout: 1_000 }).catch(miss),
    );
  }

  async #beginRegistration(): Promise<void> {
    const tab = this.#tab;
    if (this.#stage.device.isTerminal) await this.#openLogin();
    await tab.press(this.#stage.device.isTerminal ? 'password' : undefined, '^Rejestracja$');
    // A reopened registration form may still show the name and phone number that were typed earlier. This line keeps
    // the test from reporting them as a data leak.
    tab.user = tab.registrant;
    const { dialog, text } = await tab.shows('waiting registration', 'step 1', 'five tabs');
    await (dialog === 'waiting registration' ? this.#answerQuestion(text) : this.#sendFirstForm());
  }

  async #answerQuestion(text: string): Promise<void> {
    const { people, random, endanger, judge } = this.#stage;
    const owner = people.newcomers.find(({ phone }) => text.includes(`końcówką ${phone.slice(-3)}`));
    if (owner && random() < 0.35) {
      this.#tab.user = owner;
      judge.note(`    by ${owner.login}, who goes on with his`);
      endanger(/sms_verification/);
      await this.#tab.press('waiting registration', 'Dokończ');
      return judge.count('sent: registration gone on with');
    }
    this.#tab.user = this.#tab.registrant;
    await this.#tab.press('waiting registration', 'Nowa rejestracja');
    await this.#sendFirstForm();
  }

  async #sendFirstForm(): Promise<void> {
    const { people, judge, endanger } = this.#stage;
    const tab = this.#tab;
    const { dialog, text } = await tab.shows('step 1', 'five tabs');
    const registrantPastFirstTab = dialog === 'five tabs' && !/nazwisko/i.test(text) && tab.registrant;
    const newcomer = registrantPastFirstTab || people.addNewcomer();
    const { login, password, surname, phone, pesel } = newcomer;
    judge.note(`    by ${login}`);
    const email = `${login}@example.com`;
    const fields = named({
      ...{ login, password, password_repeat: password, email, email_repeat: email },
      ...{ ...ADDRESS, last_name: surname, telephone: `+48 ${phone}` },
      ...{ national_id_number: pesel, iban: '61109010140000071219812874' },
    });
    const submit = async () => {
      const sight = await tab.submit(dialog!, fields);
      tab.user = tab.registrant = newcomer;
      return sight;
    };
    for (let now = text; dialog === 'five tabs' && !now.includes('Zakończ');) {
      const sent = labelsOf((await submit()).text);
      const isNext = (next: Sight) => next.dialog === dialog && !next.isBusy && labelsOf(next.text) !== sent;
      now = (await tab.waitFor('the next tab', isNext)).text;
    }
    endanger(/POST .*register\/(basic|singlestep)/);
    await submit();
    judge.count("sent: a registration's first form");
  }

  async #sendPerson({ surname, phone }: Newcomer): Promise<void> {
    const tab = this.#tab;
    for (const [list, option] of Object.entries(CHOICES)) {
      await tab.press('step 2', list);
      await tab.press('list', `^${option}$`);
    }
    this.#stage.endanger(/POST .*register\/personal/);
    await tab.submit('step 2', named({ ...ADDRESS, last_name: surname, telephone: `+48 ${phone}` }));
  }

  async #sendNumber({ phone }: Newcomer): Promise<void> {
    this.#stage.endanger(/sms_verification\/\?phone/);
    await this.#tab.submit('other number', named({ telephone: `+48 ${phone}` }));
  }

  async #bet(): Promise<void> {
    const { judge, endanger } = this.#stage;
    const tab = this.#tab;
    if (!(await tab.has('betslip article'))) await tab.press(undefined, '', { among: 'match-item .qv-odds' });
    if (await tab.has('mobile-menu-bottom [aria-expanded=false]')) await tab.press(undefined, '^kupon');
    await tab.press(undefined, '', { among: 'betslip .qv-stake' });
    for (const key of ['Wyczyść', '5', 'ok']) await tab.press(undefined, `^${key}$`, { among: 'keypad button' });
    endanger(/POST .*betslip/);
    await judge.signs(tab, 'betslip', () => tab.press(undefined, 'Postaw zakład|Bonusowy zakład|^potwierdź$'));
  }

  async #logOut(): Promise<void> {
    const { judge, endanger, device } = this.#stage;
    endanger(/user\/logout/);
    judge.loginMayEnd();
    const { balanceOwner } = await (device.isTerminal
      ? this.#tab.press(undefined, 'Wyloguj')
      : this.#pressInMenu('Wyloguj'));
    judge.note(`    by ${balanceOwner ?? 'whoever is there'}`);
    judge.logsOut();
    this.#tab.user = undefined;
  }

  /** Opens the menu, which is the only place that names the logged-in person, and checks the name. */
  async #readName(): Promise<void> {
    await this.#openMenu();
    await this.#stage.device.comeToRest();
    await this.#tab.press(undefined, 'menu', { among: '.qv-menu[aria-expanded=true]' });
  }

  async #pressInMenu(label: string): Promise<Sight> {
    await this.#openMenu();
    return this.#tab.press(undefined, label, { among: '.qv-drawer button' });
  }

  async #openMenu(): Promise<void> {
    if (!(await this.#tab.has('.qv-drawer'))) await this.#tab.press(undefined, 'menu', { among: '.qv-menu' });
  }
}

const ADDRESS = { first_name: 'Ola', address_1: 'Lipowa 1', postal_code: '90-001', city: 'Łódź' };
const CHOICES = { '^wybierz rok': '1985', '^wybierz miesiąc': '02', '^wybierz dzień': '11' };

/** Returns a word that identifies the current tab of the five-tab registration form. */
const labelsOf = (text: string): string | undefined => /nazwisko|Miasto|Typ dokumentu|PESEL|Zakończ/i.exec(text)?.[0];

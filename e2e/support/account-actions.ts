import type { Locator, Page } from '@playwright/test';
import type { Fault } from '../../operator/control/faults.ts';
import type { GrantedBonus, QueuedBonus } from '../../src/records/bonuses.model.ts';
import type { UserDocuments } from '../../src/records/documents.model.ts';
import type { Paged } from '../../src/records/paged.model.ts';
import type { EditableProfile } from '../../src/records/profile.model.ts';
import type { OperatorControl } from './operator-control.ts';
import { peselOf } from './pesel.ts';
import { Registration } from './registration.ts';

/** A change that a player is about to make to his account. The form is filled in, and a tap on `button` sends it. */
export interface AccountAction {
  button: Locator;
  request: Pick<Fault, 'path' | 'method'>;
  /** Message that confirms the change. If there is none, a function checks the screen for the change. */
  yes: RegExp | (() => Promise<boolean>);
  /** How many times the server has made the change, or just whether it has made it. */
  acted: () => Promise<number | boolean>;
}

export interface Story {
  reported: 'yes' | 'yes, twice' | 'no' | 'unknown';
  words: string;
  acted: number;
}

declare global {
  var wordsRead: Set<string>;
}

const SETTINGS = '/pl/ustawienia/';
const QUEUE = '/wallet-api/api/user/get-user-bonus-queue/';
const UNKNOWN = /Nie wiemy, czy|może być już założone/;
const NO =
  /nie powiodła się|Nie udało się|Problemy z połączeniem|nieprawidłow|Nie ma taki|wykorzystany|Niepoprawny|nie jest teraz|Zaloguj się, aby|najwyżej|wygasła/i;
/** Longest time until the app shows a result, in ms, even on a busy machine. */
const TIMEOUT = 90_000;

/**
 * Makes changes to a player's account in the phone app. `send()` returns what the app has told him and what the server
 * has done.
 */
export class AccountActions {
  /** Current password of the logged-in player. */
  password = '';
  readonly #page: Page;
  readonly #control: OperatorControl;
  #count = 0;

  constructor(page: Page, control: OperatorControl) {
    this.#page = page;
    this.#control = control;
  }

  async send(
    { button, request, yes, acted }: AccountAction,
    trouble?: Omit<Fault, 'path'>,
    tap = (button: Locator) => button.click(),
  ): Promise<Story> {
    const page = this.#page;
    if (trouble) await this.#control.failNext(request.path, { ...request, ...trouble });
    // Collects all messages as soon as they appear, because the next tap may close them before the test reads them.
    await page.evaluate(() => {
      const read = (globalThis.wordsRead = new Set());
      const places = '[role=dialog], [role=alert], [role=status], .mat-mdc-snack-bar-container';
      setInterval(() => {
        for (const one of document.querySelectorAll<HTMLElement>(places)) if (one.offsetHeight) read.add(one.innerText);
      }, 30);
    });
    await tap(button);
    const read = () => page.evaluate(() => [...globalThis.wordsRead].join(' ').replace(/\s+/g, ' '));
    const isYes = async () => (yes instanceof RegExp ? yes.test(await read()) : yes());
    for (const until = Date.now() + TIMEOUT; ; await page.waitForTimeout(100)) {
      const words = await read();
      if (UNKNOWN.test(words) || NO.test(words) || (await isYes())) break;
      if (Date.now() > until) throw new Error(`Nothing was told: ${words}`);
    }
    // Waits a moment, because more messages may follow the first one.
    await page.waitForTimeout(1_000);
    await this.#control.reset();
    const words = await read();
    const times = Number(await acted());
    const done = words.includes('dwa razy') ? 'yes, twice' : 'yes';
    return { reported: UNKNOWN.test(words) ? 'unknown' : NO.test(words) ? 'no' : done, words, acted: times };
  }

  async promoCode(): Promise<AccountAction> {
    await this.open('/pl/platnosci/kod promocyjny');
    await this.#page.getByLabel('Wprowadź swój kod promocyjny').fill('BONUS10');
    return {
      button: this.#button('ODBIERZ'),
      request: { path: 'promocodes/use' },
      yes: /Dodaliśmy 10 PLN/,
      acted: await this.#growthOf(QUEUE),
    };
  }

  async newPassword(): Promise<AccountAction> {
    const next = this.#nextPassword();
    await this.open(`${SETTINGS}change-password`);
    await this.#fill({ 'Aktualne hasło:': this.password, 'Nowe hasło:': next, 'Powtórz hasło:': next });
    return { ...this.#passwordAction(next), yes: /Dane zostały pomyślnie zapisane/ };
  }

  async newPasswordAndPin(): Promise<AccountAction> {
    const next = this.#nextPassword();
    await this.open(`${SETTINGS}zmien-haslo-i-pin`);
    await this.#fill({ 'Hasło bieżące:': this.password, 'Nowe hasło:': next, 'Powtórz hasło:': next });
    await this.#fill({ 'Nowy pin:': '0099', 'Potwórz pin:': '0099' });
    return { ...this.#passwordAction(next), yes: /Zmiana zakończona sukcesem/ };
  }

  /** The new password that a player must choose after he has logged in with the code from a password reminder. */
  async forcedPassword(): Promise<AccountAction> {
    const next = this.#nextPassword();
    const { personal } = await this.#read<EditableProfile>('/user-api/user/edit_profile/');
    await this.post('restore_password/', { telephone: personal.telephone });
    await this.post('restore_password/', { code: '123456' });
    await this.open('/pl');
    for (const name of ['nowe hasło', 'powtórz nowe hasło'])
      await this.#page.getByPlaceholder(name, { exact: true }).fill(next);
    return { ...this.#passwordAction(next), button: this.#button('Reset'), yes: /Twoje hasło zostało zmienione/ };
  }

  async telephone(): Promise<AccountAction> {
    const number = String(600_700_000 + ++this.#count);
    await this.open(`${SETTINGS}edytuj-profil`);
    await this.#fill({ 'Telefon:': `+48 ${number}` });
    const sent = this.#page.waitForResponse(/edit_sms_code/);
    await this.#page.getByLabel('Miasto').focus();
    await sent;
    await this.#page.getByLabel('Kod z SMS').fill('123456');
    return {
      button: this.#button('zapisz zmiany'),
      request: { path: 'user/edit_profile/', method: 'POST' },
      yes: /Dane zostały pomyślnie zapisane/,
      acted: async () => (await this.#read<EditableProfile>('/user-api/user/edit_profile/')).personal.telephone === number, // prettier-ignore
    };
  }

  async document(): Promise<AccountAction> {
    const name = `rachunek-${++this.#count}.pdf`;
    await this.open(`${SETTINGS}moje-dokumenty`);
    const section = this.#page.locator('section', { hasText: 'WAŻNE POTWIERDZENIE ADRESU' });
    await section
      .locator('[type=file]')
      .setInputFiles({ name, mimeType: 'application/pdf', buffer: Buffer.alloc(2e6) });
    const read = () => this.#read<UserDocuments>('/user-api/user/get_user_documents/');
    return {
      button: this.#button('akceptuj'),
      request: { path: 'upload_document' },
      yes: /Dokument został poprawnie wysłany/,
      acted: async () => (await read()).documents.p!.filter((one) => one.name === name).length,
    };
  }

  async deleteMessage(): Promise<AccountAction> {
    const INBOX = '/user-api/inbox/me/';
    const { results } = await this.#read<Paged<{ id: number }>>(INBOX);
    await this.open(`${SETTINGS}inbox/${results[0]!.id}`);
    await this.#button('wykasuj').click();
    const growth = await this.#growthOf(INBOX);
    return {
      button: this.#button('Tak'),
      request: { path: 'inbox/me/', method: 'DELETE' },
      yes: () => this.#page.locator('inbox-details-page').isHidden(),
      acted: async () => 0 - (await growth()),
    };
  }

  /**
   * Moves the third of at least five bonuses. That leaves room in both directions, so the test notices if the server
   * moves the bonus twice.
   */
  async moveBonus(button: 'W GÓRĘ' | 'W DÓŁ'): Promise<AccountAction> {
    const { id, bonus_amount } = (await this.#openQueue())[2]!;
    const place = async () => (await this.#read<Paged<QueuedBonus>>(QUEUE)).results.findIndex((one) => one.id === id);
    return {
      button: this.#page.locator('.actions').nth(2).getByRole('button', { name: button }),
      request: { path: 'reorder-user-bonus' },
      // Without idempotency keys, a browser that repeats the request moves the bonus two places.
      yes: async () => ![-1, 2].includes((await this.#shownAmounts()).indexOf(bonus_amount)),
      acted: async () => Math.abs((await place()) - 2),
    };
  }

  async rejectBonus(): Promise<AccountAction> {
    const [first] = await this.#openQueue();
    const growth = await this.#growthOf(QUEUE);
    return {
      button: this.#button('ODRZUĆ').first(),
      request: { path: 'cancel-user-bonus-queue-item' },
      yes: async () => (await this.#shownAmounts())[0] !== first!.bonus_amount,
      acted: async () => 0 - (await growth()),
    };
  }

  async cancelBonus(): Promise<AccountAction> {
    const GRANTED = '/wallet-api/api/user/list_bonuses/';
    // The app can only cancel casino bonuses, but the stand-in server only grants sportsbook bonuses. So the test
    // relabels them as casino bonuses.
    await this.#page.route(`**${GRANTED}*`, async (route) =>
      route.fulfill({ body: (await (await route.fetch()).text()).replaceAll('sportsbook', 'casino') }),
    );
    await this.open(`${SETTINGS}saldo-i-bonusy`);
    const list = this.#page.locator('my-bonuses');
    await list.getByRole('button', { name: 'Anuluj' }).click();
    return {
      button: this.#button('Tak, chcę anulować bonus'),
      request: { path: 'cancel-bonus' },
      yes: () => list.getByText('Anulowany').isVisible(),
      acted: async () => (await this.#read<Paged<GrantedBonus>>(GRANTED)).results[0]!.raw_status === 'C',
    };
  }

  async withdrawal(amount: number): Promise<AccountAction> {
    await this.open('/pl/platnosci/wypłata');
    await this.#button('Wypłata BANK_TRANSFER').click();
    await this.#page.getByRole('button', { name: /^Konto/ }).click();
    await this.#page.getByRole('dialog').getByRole('button', { name: /\d{4}/ }).click();
    await this.#page.getByLabel('Kwota').fill(String(amount));
    return {
      button: this.#button('Potwierdź'),
      request: { path: 'api/withdraw/31', method: 'POST' },
      yes: () => this.#page.locator('withdrawals-in-progress').isVisible(),
      acted: await this.#growthOf('/payment-api/rest/userwithdrawals/'),
    };
  }

  async shortBreak(): Promise<AccountAction> {
    await this.open(`${SETTINGS}odpowiedzialna-gra`);
    await this.#page.getByRole('tab', { name: 'Krótka Przerwa' }).click();
    return this.#block(() => this.#page.getByRole('button', { name: /^login$/i }).isVisible());
  }

  async selfExclusion(): Promise<AccountAction> {
    await this.open(`${SETTINGS}samowykluczenie`);
    await this.#page.getByRole('button', { name: /^Na jak długo/ }).click();
    await this.#button('3 miesiące').click();
    return this.#block(/success|Konto jest zablokowane do/);
  }

  /** The last step of a new player's registration. If it succeeds, he is logged in. */
  async registration(): Promise<AccountAction> {
    const login = `zofia${++this.#count}`;
    await this.leave();
    await this.open('/pl');
    const registration = new Registration(this.#page, {
      name: 'Zofia',
      login,
      telephone: `50${100_000 + this.#count}1`,
    });
    await registration.open();
    const sent = this.#page.waitForResponse(/sms_verification\/\?phone/, { timeout: TIMEOUT });
    await Promise.all([registration.fillAll(peselOf(this.#count)), sent]);
    await this.#fill({ 'Wprowadź swój kod:': '123456' });
    return {
      button: this.#button('Kontynuuj'),
      request: { path: 'register/sms_verification/', method: 'POST' },
      yes: /Zarejestrowano poprawnie/,
      acted: async () => {
        await this.leave();
        // This login succeeds only if the account exists.
        await this.post('login/', { login, password: 'Zofia+2027' });
        return (await this.#read<{ status: string }>('/user-api/user/info/')).status === 'logged';
      },
    };
  }

  /** Removes everything that the last person has left on the device, including cookies. */
  async leave(): Promise<void> {
    await this.#page.goto('/installation.js');
    await this.#page.evaluate(() => [localStorage, sessionStorage].forEach((store) => store.clear()));
    await this.#page.context().clearCookies();
  }

  async open(address: string): Promise<void> {
    const page = this.#page;
    // Disables `history.go`. A dialog that is still closing would call it, and take the browser back to the page that
    // the test is leaving.
    await page.evaluate(() => (history.go = () => undefined));
    await page.goto('about:blank');
    await page.goto(`/#${address}`);
    await page.locator('.qv-splash').waitFor({ state: 'hidden' });
  }

  async post(path: string, form: Record<string, string>): Promise<boolean> {
    const { csrf_token } = await this.#read<{ csrf_token: string }>('/user-api/user/info/');
    const headers = { 'X-CSRFToken': csrf_token };
    return (await this.#page.request.post(`/user-api/user/${path}`, { form, headers })).ok();
  }

  async #block(yes: AccountAction['yes']): Promise<AccountAction> {
    await this.#page.getByRole('button', { name: 'Zablokuj konto' }).click();
    return {
      button: this.#page.getByRole('dialog').getByRole('button', { name: 'Zablokuj konto' }),
      request: { path: 'user/time_block/', method: 'POST' },
      yes,
      acted: async () => (await this.#read<{ status: string }>('/user-api/user/check-session/')).status === 'logout',
    };
  }

  #passwordAction(next: string): Omit<AccountAction, 'yes'> {
    return {
      button: this.#button('zapisz zmiany'),
      request: { path: 'change_password' },
      acted: async () => {
        // Asks the server to change a password to the same password, which works only if the password is right.
        const isCurrent = (password: string) =>
          this.post('change_password/', {
            old_password: password,
            new_password: password,
            new_password_repeat: password,
          });
        // Don't shorten this to `isCurrent(next)`. After a failed change, `next` is a wrong password, and three wrong
        // passwords in a row lock the account.
        const isChanged = !(await isCurrent(this.password)) && (await isCurrent(next));
        if (isChanged) this.password = next;
        return isChanged;
      },
    };
  }

  async #openQueue(): Promise<QueuedBonus[]> {
    await this.open('/pl/moje-bonusy/dostępny');
    await this.#button('ODRZUĆ').first().waitFor();
    return (await this.#read<Paged<QueuedBonus>>(QUEUE)).results;
  }

  async #shownAmounts(): Promise<number[]> {
    return (await this.#page.locator('available .amount').allInnerTexts()).map((text) => parseFloat(text));
  }

  async #growthOf(list: string): Promise<() => Promise<number>> {
    const count = async () => (await this.#read<Paged<unknown>>(list)).count;
    const before = await count();
    return async () => (await count()) - before;
  }

  async #fill(texts: Record<string, string>): Promise<void> {
    for (const [label, text] of Object.entries(texts)) await this.#page.getByLabel(label, { exact: true }).fill(text);
  }

  #nextPassword = () => `Inne+${2028 + ++this.#count}`;
  #button = (name: string) => this.#page.getByRole('button', { name: new RegExp(`^\\s*${name}\\s*$`, 'i') });
  #read = async <T>(address: string) => (await (await this.#page.request.get(address)).json()) as T;
}

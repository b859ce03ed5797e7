/*
 * Checks who ends up logged in when logins and logouts overlap, answer late, fail or are
 * interrupted. A table of login methods runs through one scenario: fill in everything, delay the
 * answer, close the dialog, then compare the account at the server with the one on the page.
 * Further tests cover a terminal's own login, and several tabs of one browser context, which share
 * cookies and storage. Delays and failures are arranged through `control` before the step that
 * sends the request, and `control.reset()` ends those that are meant to last.
 */
import type { Page } from '@playwright/test';
import { BetslipPanel, LEAGUE } from './support/betslip.ts';
import { logIn, logInByRequest, sendPassword, typePin } from './support/log-in.ts';
import type { OperatorControl } from './support/operator-control.ts';
import { pointCameraAtTray } from './support/receipt-tray.ts';
import { Registration, fill, sendCode } from './support/registration.ts';
import { PRESS, Terminal } from './support/terminal.ts';
import { type Options, expect, test as base } from './support/test.ts';

/**
 * The window follows from `edition`, so a test that sets the edition needs no size of its own.
 * Everything except the terminal gets 390 × 844, and that includes `web`.
 */
const test = base.extend({
  viewport: async ({ edition }, use) =>
    use(edition === 'terminal' ? { width: 1080, height: 1920 } : { width: 390, height: 844 }),
});

/**
 * Must leave enough time to close the dialog and log in somebody else before the delayed answer
 * arrives.
 */
const LATE = 8_000;
/**
 * The two accounts have different balances, so the amount on the page tells which of them it
 * shows.
 */
const PREMIA = '250.00 + 20.00 PLN';
const GRACZ = '500.00 + 0.00 PLN';

/**
 * A string matches any part of a button's name and ignores case, so several buttons can match.
 * `last()` takes the last one in the document, where a plain locator would fail for being
 * ambiguous.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last();
const openLogin = (page: Page) => button(page, /^login$/i).click();
/**
 * Asks the server directly. `page.request` shares the cookies of the page's context but doesn't
 * run in the page, so it works even while the tab is frozen, and it can contradict what the page
 * displays.
 */
const atServer = async (page: Page) =>
  ((await (await page.request.get('/user-api/user/info/')).json()) as { login: string }).login;

async function logOut(page: Page): Promise<void> {
  await button(page, /^menu$/i).click();
  await button(page, 'Wyloguj').click();
}

/**
 * Sends a request whose response takes `LATE` ms. Resolves when the request has been sent. The returned function waits
 * for the response.
 */
async function sendSlowly(page: Page, control: OperatorControl, path: string, send: () => Promise<unknown>) {
  await control.failNext(path, { method: 'POST', delay: LATE, processed: true });
  // Starts to wait before `send()` runs, because the request may leave before `send()` has
  // returned.
  const sent = page.waitForRequest((request) => request.method() === 'POST' && request.url().includes(path));
  await send();
  await sent;
  // The time counts from the moment the request was sent, with one second to spare for the app to
  // react. If the test spends 3 s on other steps, the returned function waits for the remaining 9
  // − 3 = 6 s; after more than 9 s it doesn't wait at all.
  const due = Date.now() + LATE + 1_000;
  return () => page.waitForTimeout(Math.max(0, due - Date.now()));
}

/** Freezes the tab's scripts, as browsers do with background tabs. The returned function resumes them. */
async function freeze(page: Page): Promise<() => Promise<unknown>> {
  // The DevTools protocol is available in Chromium only, so the tests that use this function need
  // that browser.
  const session = await page.context().newCDPSession(page);
  await session.send('Debugger.enable');
  // The listener must exist before the pause is requested. The pause takes effect when the tab
  // next runs a script, so waiting for the event makes sure that the tab has really stopped. Until
  // it is resumed, `page.evaluate()` on this tab would hang.
  const paused = new Promise((resolve) => session.once('Debugger.paused', resolve));
  await session.send('Debugger.pause');
  await paused;
  return () => session.send('Debugger.resume');
}

interface Way {
  name: string;
  edition: Options['edition'];
  /**
   * A part of the address to which the last button posts. `sendSlowly()` delays the request that
   * contains it.
   */
  path: string;
  /** Fills in everything for this kind of login. The returned function presses the last button. */
  prepare: (page: Page, open: (address: string) => Promise<Page>) => Promise<() => Promise<unknown>>;
}

const byPassword = (edition: Way['edition']): Way => ({
  name: 'a password',
  edition,
  path: 'user/login/',
  prepare: async (page, open) => {
    await open(`/pl(modal:${edition === 'browser' ? 'login-mobile' : 'login'})`);
    // Lets the terminal's own login finish first, so that it doesn't mix with the customer's login
    // under test.
    if (edition === 'terminal') await new Terminal(page).hasCredit('200.00');
    return () => sendPassword(page, 'gracz');
  },
});

const ways: Way[] = [
  byPassword('browser'),
  byPassword('web'),
  byPassword('terminal'),
  {
    name: 'a PIN',
    edition: 'browser',
    path: 'user/login/',
    // A PIN login needs a PIN, so the player first logs in by password, chooses one and logs out.
    // This first login is over before `sendSlowly()` arranges its delay, so the delay hits the
    // login by PIN.
    prepare: async (page) => {
      await openLogin(page);
      await sendPassword(page, 'gracz');
      await typePin(page, '1234');
      await logOut(page);
      await openLogin(page);
      return () => typePin(page, '1234');
    },
  },
  {
    name: 'a second factor',
    edition: 'web',
    path: 'check_2fa_token',
    // The password is accepted during the preparation. What gets delayed is the check of the
    // token, the second of the two requests.
    prepare: async (page) => {
      await openLogin(page);
      await sendPassword(page, 'dwa');
      await page.getByLabel('Token').fill('123456');
      return () => button(page, 'Potwierdź').click();
    },
  },
  {
    name: "a reminder's code",
    edition: 'web',
    path: 'restore_password',
    prepare: async (page, open) => {
      await open('/pl(modal:remind-password)');
      await page.getByLabel('Telefon').fill('500100201');
      await button(page, /^Przypomnij$/).click();
      await page.getByLabel('Kod :').fill('123456');
      return () => button(page, 'Potwierdź').click();
    },
  },
  {
    name: 'the cash provider',
    edition: 'browser',
    path: 'cashvio/terminal/login',
    // The button is inside the provider's iframe. `sendSlowly()` still notices its request,
    // because a page reports the requests of its frames, too.
    prepare: async (page, open) => {
      await open('/pl(modal:cashvio)');
      return () => page.frameLocator('iframe.cashvio-iframe').getByRole('button', { name: 'Zatwierdź' }).press('Enter');
    },
  },
  {
    name: "a new account's code",
    edition: 'browser',
    path: 'register/sms_verification',
    prepare: async (page) => {
      const registration = new Registration(page);
      await registration.open();
      await registration.fillAll();
      return () => sendCode(page);
    },
  },
  {
    name: "a cashier's printed code",
    edition: 'terminal',
    path: 'user/login/',
    // The cashier's credentials and PIN first produce a code in the generator's dialog. After that
    // dialog has closed, `Sprawdź zakład` leads to the field for the same PIN, and the last button
    // sends the login.
    prepare: async (page, open) => {
      await pointCameraAtTray(page);
      await open('/pl(modal:qr-login-generator)');
      await new Terminal(page).hasCredit('200.00');
      await fill(page.getByRole('dialog'), { Login: 'kasjer', Hasło: 'Kasjer+2027', PIN: '1234' });
      await button(page, 'Wygeneruj').click(PRESS);
      await page.getByRole('dialog').waitFor({ state: 'hidden' });
      await button(page, 'menu').click();
      await button(page, 'Sprawdź zakład').click();
      await page.getByPlaceholder('Provide pin').fill('1234');
      return () => button(page, 'Zaloguj się').click(PRESS);
    },
  },
];

for (const { name, edition, path, prepare } of ways)
  test.describe(edition, () => {
    // `test.use()` applies to the whole group around it. That is why every way gets a group of its
    // own, even if another way uses the same edition.
    test.use({ edition });

    test(`a login by ${name} that was given up logs nobody in when its answer comes late`, async ({
      open,
      control,
    }) => {
      const page = await open();
      // `prepare()` is awaited as an argument, so it has finished before `sendSlowly()` starts.
      // Requests made during the preparation are neither delayed nor mistaken for the one under
      // test.
      const answered = await sendSlowly(page, control, path, await prepare(page, open));
      // Closing the dialog gives the login up while its answer is still on the way.
      await page.getByRole('dialog').getByRole('button', { name: 'Zamknij' }).first().click(PRESS);
      // A terminal doesn't stay logged out: after the customer has given up, it returns to its own
      // account. This takes a moment, hence the polling.
      if (edition === 'terminal') {
        await answered();
        await expect.poll(() => atServer(page)).toBe('terminal:default_terminal');
        return new Terminal(page).hasCredit('200.00');
      }
      // These ways end without a second player: after the late answer, the server must know nobody
      // and the page must show no balance.
      if (name === 'a PIN' || path.includes('register')) {
        await answered();
        expect(await atServer(page)).toBe('');
        return expect(page.getByText('Stan konta')).toBeHidden();
      }
      // Another player logs in before the late answer arrives. The answer must replace her neither
      // at the server nor on the page, so both are checked after it.
      await logIn(page, 'premia');
      await answered();
      expect(await atServer(page)).toBe('premia');
      await expect(page.getByText(PREMIA).first()).toBeVisible();
    });
  });

test.describe('terminal', () => {
  test.use({ edition: 'terminal' });

  test("its own login gives way to a customer's", async ({ open, control, page }) => {
    // Opening the page is what sends the terminal's own login here. The customer's password
    // follows while that login is unanswered, and the late answer must not bring back the
    // terminal's account.
    const answered = await sendSlowly(page, control, 'auth/terminal/', () => open('/pl(modal:login)'));
    await sendPassword(page, 'gracz');
    await answered();
    await new Terminal(page).hasCredit('500.00');
    expect(await atServer(page)).toBe('gracz');
  });

  test('its own login waits while a customer is asked for his second factor, and no longer', async ({ open }) => {
    const page = await open('/pl(modal:login)');
    await new Terminal(page).hasCredit('200.00');
    await sendPassword(page, 'dwa');
    await expect(page.getByLabel('Token')).toBeVisible();
    // While the token is awaited, neither the terminal nor the customer is logged in. Closing the
    // dialog ends the wait, and the terminal's 200.00 must come back without any further step.
    await expect(page.getByText('Stan konta')).toBeHidden();
    expect(await atServer(page)).toBe('');
    await page.getByRole('dialog').getByRole('button', { name: 'Zamknij' }).click(PRESS);
    await new Terminal(page).hasCredit('200.00');
  });
});

test.describe('web', () => {
  test.use({ edition: 'web' });
  const cover = (page: Page) => page.getByRole('dialog', { name: 'Wylogowanie' });

  test('the later login of two tabs wins, and a reload cancels a login', async ({ open, control, context }) => {
    const page = await open();
    const other = await context.newPage();
    await other.goto('/pl(modal:login)');
    await openLogin(page);
    let answered = await sendSlowly(page, control, 'user/login/', () => sendPassword(page, 'gracz'));
    await page.reload();
    await answered();
    expect(await atServer(page)).toBe('');

    // There is no `openLogin()` here, so the test also relies on the login dialog being open again
    // after the reload.
    answered = await sendSlowly(page, control, 'user/login/', () => sendPassword(page, 'gracz'));
    await sendPassword(other, 'premia');
    await answered();
    expect(await atServer(page)).toBe('premia');
    for (const tab of [page, other]) await expect(tab.getByText(PREMIA).first()).toBeVisible();
  });

  // Each function leaves the tab in the middle of its work and returns. The failures are numerous
  // enough to last until `control.reset()`, so the work can't finish before the tab is frozen.
  const sleepers = {
    'a login': async (page: Page, control: OperatorControl) => {
      await control.failNext('user/login/', { status: 503, times: 1_000 });
      await openLogin(page);
      // Waiting and sending start together, so the first 503 can't be missed. When it has arrived,
      // the login has been tried but is still unfinished.
      await Promise.all([page.waitForResponse(/user\/login/), sendPassword(page, 'gracz')]);
    },
    'a logout': async (page: Page, control: OperatorControl) => {
      await logIn(page);
      await control.failNext('user/logout/', { status: 503, times: 1_000 });
      await Promise.all([page.waitForResponse(/user\/logout/), logOut(page)]);
    },
    'the tidying after a login': async (page: Page, control: OperatorControl) => {
      await openLogin(page);
      await control.failNext('user/info/', { status: 503, times: 1_000 });
      await sendPassword(page, 'gracz');
      // The entry `door` records unfinished work. Once it mentions `tidy`, the password step is
      // over and the failing `user/info/` holds up the rest. `atServer()` asks the same path, so
      // it is called only after the reset.
      await page.waitForFunction(() => localStorage.getItem('door')?.includes('tidy'));
    },
  };

  for (const [name, begin] of Object.entries(sleepers))
    test(`a tab frozen during ${name} leaves the next person logged in when it wakes`, async ({
      open,
      control,
      context,
    }) => {
      const page = await open();
      await begin(page, control);
      // The tab must be frozen before the failures end. Otherwise it could complete its work and
      // have nothing left to do when it wakes.
      const wake = await freeze(page);
      await control.reset();
      const hers = await context.newPage();
      await hers.goto('/pl');
      // The frozen tab can't clear the entry, so the new tab has to deal with the unfinished work.
      // The next player logs in only after that.
      await expect.poll(() => hers.evaluate(() => localStorage.getItem('door'))).toBeNull();
      await logIn(hers, 'premia');
      await expect(hers.getByText(PREMIA).first()).toBeVisible();
      await wake();
      // Gives the woken tab time to repeat its old request. If it did, the server would no longer
      // answer with `premia`.
      await hers.waitForTimeout(5_000);
      expect(await atServer(hers)).toBe('premia');
      for (const tab of [page, hers]) await expect(tab.getByText(PREMIA).first()).toBeVisible();
    });

  test('a frozen tab completes its login when it wakes, if nobody else has logged in', async ({ open, control }) => {
    const page = await open();
    await sleepers['a login'](page, control);
    const wake = await freeze(page);
    await control.reset();
    await page.waitForTimeout(6_000);
    await wake();
    await expect(page.getByText(GRACZ).first()).toBeVisible();
  });

  test('a slow logout covers the account in every tab, and continues after a reload', async ({
    open,
    control,
    context,
    page,
  }) => {
    await logInByRequest(page);
    const other = await context.newPage();
    await other.goto(LEAGUE);
    // Puts a bet on the slip of the second tab. The end of the test expects this row to be gone
    // after the logout.
    await other.locator('match-item .qv-odds:enabled').first().click();
    await expect(other.getByText(GRACZ).first()).toBeVisible();
    await open('/pl/ustawienia/edytuj-profil');
    await control.failNext('user/logout/', { status: 502, times: 1_000 });
    await logOut(page);
    const areCovered = async () => {
      for (const tab of [page, other]) {
        await expect(cover(tab)).toHaveText('Trwa wylogowanie…');
        // Escape closes ordinary dialogs, but it must not uncover the account while the logout is
        // pending.
        await tab.keyboard.press('Escape');
        await expect(tab.getByText(GRACZ).first()).toBeHidden();
      }
    };
    await areCovered();
    await page.reload();
    await areCovered();
    // `textContent()` includes hidden elements. After the reload, the name and the balance must be
    // absent from the document, not merely covered.
    expect(await page.locator('body').textContent()).not.toMatch(/500\.00|gracz/);

    await control.reset();
    for (const tab of [page, other]) await expect(cover(tab)).toBeHidden();
    expect(await atServer(page)).toBe('');
    await expect(button(other, /^login$/i)).toBeVisible();
    await expect(new BetslipPanel(other).rows).toHaveCount(0);
  });

  test('tabs log in one at a time and notice a logout, even when the storage is full', async ({
    open,
    control,
    context,
  }) => {
    // Runs before the page's own scripts at every load, so storing also fails after the reload
    // below. The prototype is shared by `localStorage` and `sessionStorage`, so the tabs can use
    // neither to tell each other about logins.
    await context.addInitScript(() => {
      Storage.prototype.setItem = () => {
        throw new DOMException('full', 'QuotaExceededError');
      };
    });
    const page = await open('/pl(modal:login)');
    const other = await context.newPage();
    await other.goto('/pl(modal:login)');
    const answered = await sendSlowly(page, control, 'user/login/', () => sendPassword(page, 'gracz'));
    await sendPassword(other, 'premia');
    await answered();
    expect(await atServer(page)).toBe('premia');

    await control.failNext('user/logout/', { status: 502, times: 1_000 });
    await logOut(page);
    await expect(cover(other)).toBeVisible();
    // The pending logout must survive this reload although nothing could be written to the
    // storage.
    await page.reload();
    await expect(cover(page)).toBeVisible();
    await control.reset();
    for (const tab of [page, other]) await expect(button(tab, /^login$/i)).toBeVisible();
  });

  test('a logout that fails for good says so, even when no more code can be loaded', async ({
    open,
    context,
    page,
  }) => {
    await logInByRequest(page);
    // The clock must be replaced before the app starts, so that the app's timers run on it. This
    // lets the test skip 45 s later without waiting.
    await page.clock.install();
    await open();
    await expect(page.getByText(GRACZ).first()).toBeVisible();
    // The menu is opened while the page is still online, because its scripts couldn't be loaded
    // afterwards.
    await button(page, /^menu$/i).click();
    await context.setOffline(true);
    await button(page, 'Wyloguj').click();
    await expect(cover(page)).toHaveText('Trwa wylogowanie…');
    await page.clock.fastForward(45_000);
    await expect(cover(page).getByRole('alert')).toContainText('Nadal jesteś zalogowany');
    await button(page, 'Wróć do konta').click();
    await expect(button(page, /^menu$/i)).toBeFocused();
    await expect(page.getByText(GRACZ).first()).toBeVisible();
  });

  test('a player whose password reminder code has expired can request a new one', async ({ open, control }) => {
    const page = await open('/pl(modal:remind-password)');
    await page.getByLabel('Telefon').fill('500100201');
    await button(page, /^Przypomnij$/).click();
    await page.getByLabel('Kod :').fill('123456');
    await control.failNext('restore_password', { processed: true, status: 400, body: { error: 'Kod wygasł.' } });
    await button(page, 'Potwierdź').click();
    await expect(page.getByRole('alert')).toHaveText('Kod wygasł.');
    await button(page, 'Wyślij nowy kod').click();
    await expect(page.getByText('Wysłaliśmy nowy kod.')).toBeVisible();
    await page.getByLabel('Kod :').fill('123456');
    await button(page, 'Potwierdź').click();
    await expect.poll(() => atServer(page)).toBe('gracz');
  });
});

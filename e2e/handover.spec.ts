/*
 * Runs one test for each way in which a device passes from one person to the next, and checks that
 * the second person finds no trace of the first. Each entry of `handovers` supplies a `leave`
 * function that plays the first person and may return another tab. The shared test at the end then
 * searches the page, its storage and the server's answer about the user, and repeats the search
 * after a step back and on the profile page. Outside the terminal it goes on to the registration
 * and a second login. Personal data that a new handover enters must match `TRACES`, or the search
 * can't notice it.
 */
import type { BrowserContext, Page } from '@playwright/test';
import { BetslipPanel, LEAGUE } from './support/betslip.ts';
import { logInByRequest } from './support/log-in.ts';
import type { OperatorControl } from './support/operator-control.ts';
import { Registration, ZOFIA, fill, sendFirstStep } from './support/registration.ts';
import { Terminal } from './support/terminal.ts';
import { type Options, expect, test as base } from './support/test.ts';

type Edition = Options['edition'];

/**
 * The viewport follows the option `edition`, so `test.use({ edition })` sets both. The terminal
 * gets 1080 × 1920, the two other editions 390 × 844.
 */
const test = base.extend({
  viewport: async ({ edition }, use) =>
    use(edition === 'terminal' ? { width: 1080, height: 1920 } : { width: 390, height: 844 }),
});

interface Device {
  page: Page;
  context: BrowserContext;
  control: OperatorControl;
  edition: Edition;
  /** Opens a path of the app in this tab. The phone app needs a "#" before the path. */
  go: (page: Page, address: string) => Promise<void>;
}

const MY_BETS = '/pl/zaklady/moje-zaklady';
const PROFILE = '/pl/ustawienia/edytuj-profil';
/** Personal data of the player and of the person who registers. The next person must not find any of it. */
const TRACES = /\bgracz\b|Sosnowy|5001002\d\d|500[.,]00|Zofia|Lipowa|500600701|600 701|850101|tajemnica/;

/**
 * The logout button is looked up after the menu has been opened. `last()` is needed if several
 * buttons have this name, because Playwright refuses to click a locator that matches more than one
 * element.
 */
const logOut = async (page: Page) => {
  await page.getByRole('button', { name: 'menu' }).click();
  await page.getByRole('button', { name: 'Wyloguj' }).last().click();
};
/**
 * `:enabled` skips odds that can't be tapped, and the click waits until the page has at least one
 * that can.
 */
const pickOdds = (page: Page) => page.locator('match-item .qv-odds:enabled').first().click();

/**
 * Callers log in first. The final check waits until the coupon is really on screen. Without it,
 * the device could change hands before there was anything to leave behind.
 */
async function openCoupon({ page, go }: Device): Promise<void> {
  await go(page, MY_BETS);
  await page.locator('my-bets-list-item-mobile').first().click();
  await expect(page.locator('my-bets-details-info')).toBeVisible();
}

/**
 * Ways in which a device passes from one person to the next. `leave` returns the next person's tab if it isn't the one
 * that the first person used.
 */
const handovers: { edition: Edition; after: string; leave: (device: Device) => Promise<Page | void> }[] = [
  {
    edition: 'browser',
    after: 'a logout, with a coupon, a betslip and a chat open',
    leave: async (device) => {
      const { page, go } = device;
      await logInByRequest(page);
      await go(page, LEAGUE);
      await pickOdds(page);
      await openCoupon(device);
      await page.getByRole('button', { name: 'menu' }).click();
      await page.locator('.qv-drawer').getByRole('link', { name: 'pomoc' }).click();
      await page.getByRole('button', { name: 'czat na żywo' }).click();
      await page.getByLabel('Wiadomość').fill('tajemnica');
      await page.getByLabel('Wiadomość').press('Enter');
      // This message is typed but not sent, so the test covers a draft as well as a sent message.
      // Both contain "tajemnica", which `TRACES` looks for.
      await page.getByLabel('Wiadomość').fill('druga tajemnica');
      await logOut(page);
    },
  },
  {
    edition: 'browser',
    after: 'a session that the operator has ended',
    leave: async ({ page, go, control }) => {
      await logInByRequest(page);
      await go(page, LEAGUE);
      await pickOdds(page);
      await go(page, PROFILE);
      // The changed city is never saved. It exists only in the form, so the page itself has to
      // drop it when the session ends.
      await page.getByLabel('Miasto').fill('tajemnica');
      // Nothing is tapped after this. The page has to notice by itself that the login is over.
      await control.endLogins('gracz');
    },
  },
  {
    edition: 'browser',
    after: 'a registration that waits for its code',
    leave: async ({ page, go }) => {
      const registration = new Registration(page);
      await go(page, '/pl');
      await registration.open();
      await registration.fillPerson();
      await registration.fillDocuments();
      await registration.fillRest('85120312343');
      const code = page.getByRole('dialog', { name: 'weryfikacja konta' });
      await code.getByRole('button', { name: 'Zamknij' }).click();
    },
  },
  {
    edition: 'web',
    after: 'a logout with a coupon open',
    leave: async (device) => {
      await logInByRequest(device.page);
      await openCoupon(device);
      await logOut(device.page);
    },
  },
  {
    edition: 'web',
    after: 'a logout in another tab',
    leave: async ({ page, go, context }) => {
      await logInByRequest(page);
      await go(page, PROFILE);
      await page.getByLabel('Miasto').fill('tajemnica');
      // Both tabs belong to one context and share its cookies and `localStorage`. The logout
      // happens in the new tab, but `leave` returns nothing, so the shared test examines the first
      // tab, with its half-edited profile.
      const other = await context.newPage();
      await go(other, LEAGUE);
      await pickOdds(other);
      await logOut(other);
    },
  },
  {
    edition: 'web',
    after: 'a crash of the browser, which ends the session',
    leave: async (device) => {
      const { page, context, go } = device;
      await logInByRequest(page);
      await go(page, LEAGUE);
      await pickOdds(page);
      await openCoupon(device);
      const address = page.url();
      const restored = await context.newPage();
      await page.close();
      // Without cookies the session is gone, while `localStorage` stays in the context. So the
      // restored tab starts with the stored data of a player who is no longer logged in.
      await context.clearCookies();
      // Two addresses are opened in turn, so that the later `history.back()` finds a page of the
      // app to return to. A new tab has no such history.
      await restored.goto('/pl');
      await restored.goto(address);
      return restored;
    },
  },
  {
    edition: 'terminal',
    after: "a player's logout",
    leave: async (device) => {
      await logInByRequest(device.page);
      await openCoupon(device);
      await device.page.getByRole('button', { name: 'Wyloguj' }).click();
    },
  },
  {
    edition: 'terminal',
    after: "a session that the operator has ended, with the player's bets open",
    leave: async ({ page, go, control }) => {
      // An init script runs only in documents that load after it was added, so it has to come
      // before `go`.
      await page.addInitScript(() => void Object.assign(globalThis, { hasShopSession: true }));
      await logInByRequest(page);
      await go(page, MY_BETS);
      // The bets must have been on screen once. Otherwise the check below, that the list is gone,
      // would also pass if it had never loaded.
      await page.locator('my-bets-list-item-mobile').first().waitFor();
      await control.endLogins('gracz');
      await new Terminal(page).takesNotes();
      await expect(page.locator('my-bets-list')).toHaveCount(0);
    },
  },
  {
    edition: 'terminal',
    after: 'a registration closed half-way',
    leave: async ({ page }) => {
      const dialog = page.getByRole('dialog');
      // Logs the terminal's own account out. Only then is there a login button, which leads to the registration.
      await page.getByRole('button', { name: 'Wyloguj' }).click();
      // Used twice: first to begin the registration, then to look at it again after it was closed.
      const open = async () => {
        const login = page.getByRole('button', { name: /^login$/i });
        await login.waitFor();
        // The login button appears where "Wyloguj" was, and ignores taps for a moment. This protects against double
        // taps.
        await page.waitForTimeout(1_000);
        await login.click();
        await dialog.getByRole('button', { name: 'Rejestracja' }).click();
      };
      await open();
      await sendFirstStep(page, ZOFIA);
      await fill(dialog, { 'Imię:': 'Zofia', 'Adres 1:': 'Lipowa 1' });
      await dialog.getByRole('button', { name: 'Zamknij' }).click();
      // The dialog stays open when `leave` ends, so its fields are among those that `everything`
      // reads.
      await open();
      await dialog.waitFor();
    },
  },
  {
    edition: 'terminal',
    after: 'a payout',
    leave: async ({ page, go }) => {
      const terminal = new Terminal(page);
      await go(page, LEAGUE);
      await terminal.takesNotes();
      await terminal.insert(100);
      // Leaves chosen odds behind, so that the shared check for pressed odds also covers what
      // happens to the betslip at a payout.
      await pickOdds(page);
      await page.getByRole('button', { name: 'Wypłać' }).click();
      await page.getByRole('dialog').getByRole('button', { name: 'potwierdź' }).click();
      await terminal.tray.has(1);
    },
  },
  {
    edition: 'terminal',
    after: 'a crash while a player is logged in',
    leave: async ({ page, context, go }) => {
      await logInByRequest(page);
      await go(page, LEAGUE);
      await pickOdds(page);
      await expect(page.getByRole('button', { name: 'Wyloguj' })).toBeVisible();
      // The new tab opens before the old one closes. Unlike in the crash of the web edition, the
      // cookies stay, so the new tab starts with whatever session they hold.
      const restarted = await context.newPage();
      await page.close();
      await restarted.goto('/pl');
      await restarted.goto('/pl/wyniki');
      return restarted;
    },
  },
];

/**
 * Joins what a person could find in the tab into one string, so that a single pattern can search
 * it. Field values are added separately because `textContent` doesn't contain what was typed into
 * a field. It does contain the text of hidden elements, so hiding personal data isn't enough to
 * pass.
 */
const everything = (page: Page): Promise<string> =>
  page.evaluate(() => {
    const fields = [...document.querySelectorAll<HTMLInputElement>('input, textarea, select')];
    const stores = JSON.stringify([{ ...localStorage }, { ...sessionStorage }, history.state]);
    return [
      location.href,
      document.title,
      document.body.textContent,
      ...fields.map(({ value }) => value),
      stores,
    ].join();
  });

// The loop runs when the file is loaded and declares one test per entry. Playwright rejects equal
// full titles in a file, so `after` must differ within an edition.
for (const { edition, after, leave } of handovers)
  test.describe(edition, () => {
    test.use({ edition });

    test(`after ${after} the next person finds nothing of the last one`, async ({ context, control, page: first }) => {
      const go = async (page: Page, address: string) => {
        // Going from `/#/pl` to `/#/pl/wyniki` changes only the part after "#", which doesn't load
        // the document again. The detour through an empty page forces a fresh start of the app.
        if (edition === 'browser') await page.goto('about:blank');
        await page.goto(edition === 'browser' ? `/#${address}` : address);
      };
      await go(first, '/pl');
      if (edition === 'terminal') await new Terminal(first).takesNotes();
      // A `leave` without a result means that the next person goes on in the first tab.
      const page = (await leave({ page: first, context, control, edition, go })) ?? first;

      const findsNothing = async () => {
        // The searches below pass as soon as they find nothing, which is also true of a page that
        // is still starting. So the splash has to go first.
        await expect(page.locator('.qv-splash')).toBeHidden();
        await expect.poll(() => everything(page)).not.toMatch(TRACES);
        await expect(page.locator('my-bets-details-info, .qv-odds[aria-pressed=true]')).toHaveCount(0);
        if (edition !== 'terminal') await expect(page.locator('mobile-menu-bottom .qv-count')).toHaveText('0');
      };
      await findsNothing();
      // `page.request` sends the cookies of the tab's context, so the server answers as it would
      // to the page.
      const info = () => page.request.get('/user-api/user/info/').then((answer) => answer.text());
      await expect.poll(info).not.toMatch(TRACES);

      // The phone app gets the event of the device's back button. `history.back()` could end on
      // the empty page that `go` puts in between.
      await page.evaluate((isPhone) => {
        if (isPhone) document.dispatchEvent(new Event('backbutton'));
        else history.back();
      }, edition === 'browser');
      // A check that something is absent can pass before the step back has had any effect, so the
      // test gives it half a second.
      await page.waitForTimeout(500);
      await findsNothing();
      await go(page, PROFILE);
      await findsNothing();
      if (edition === 'terminal') return;
      await go(page, '/pl');
      await page.locator('mobile-menu-bottom').getByText('Rejestracja').click();
      await expect(page.getByRole('dialog')).toBeVisible();
      await findsNothing();

      await logInByRequest(page, 'premia');
      await go(page, LEAGUE);
      // Waits until the second player's balance is shown, so that the next search covers a page
      // with a login. "250.00" doesn't match `500[.,]00`, so this balance isn't taken for a trace.
      await expect(page.getByText('250.00 + 20.00 PLN').first()).toBeVisible();
      await findsNothing();
      // `count()` reads once and doesn't wait, so it comes after the checks that do.
      expect(await new BetslipPanel(page).rows.count()).toBe(0);
    });
  });

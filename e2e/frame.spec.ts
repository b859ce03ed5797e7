/*
 * Checks the app inside the phone's shell, which the page knows through a bridge. Most groups here
 * work with `bridgeImitation`, an object in the page that records what the app asks of the shell
 * and can open links or refuse permissions. The tests send the shell's events, then look at both
 * the page and the recorded calls. The last group opens the phone's package from a file with a
 * bridge of its own, for which the context, the installation's address and the ready event are
 * prepared first.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { pathToFileURL } from 'node:url';
import { type Page, chromium } from '@playwright/test';
import release from '../package.json' with { type: 'json' };
import { BetslipPanel } from './support/betslip.ts';
import { logIn } from './support/log-in.ts';
import { build, expect, test } from './support/test.ts';

/**
 * A type without a value: the object exists in the page, so it can be used only inside functions
 * passed to `evaluate()`.
 */
declare const bridgeImitation: { refusePermissions: boolean; calls: object[]; openLink(url: string): void };

const pressBack = (page: Page) => page.evaluate(() => document.dispatchEvent(new Event('backbutton')));
const dialog = (page: Page) => page.getByRole('dialog');
/**
 * Returns a copy of the calls recorded so far. Calls that may come later have to be polled for.
 */
const askedOfShell = (page: Page) => page.evaluate(() => bridgeImitation.calls);
const openLink = (page: Page, url: string) => page.evaluate((link) => bridgeImitation.openLink(link), url);

test("the phone's back button closes the dialog, then leaves the page, and finally the app", async ({ open }) => {
  const page = await open();
  await page.getByRole('button', { name: 'menu' }).click();
  await page.getByRole('link', { name: 'O nas' }).click();
  await expect(page.locator('.qv-drawer')).toBeHidden();
  await expect(page.locator('main')).toContainText('O nas');

  const login = page.getByRole('button', { name: 'login' });
  await login.click();
  // Focus shows that the dialog has taken over the keyboard. After closing, the focus must return
  // to the button that opened it.
  await expect(dialog(page)).toBeFocused();
  await expect(page.locator('body')).toHaveClass(/modal-open/);
  await pressBack(page);
  await expect(dialog(page)).toBeHidden();
  await expect(login).toBeFocused();
  await expect(page.locator('main')).toContainText('O nas');

  await pressBack(page);
  await expect(page.locator('main')).not.toContainText('O nas');
  // The step back has left the page `O nas`, but the app must still be running. Only the next one,
  // with nothing left to close or leave, may ask the shell to exit.
  expect(await askedOfShell(page)).not.toContainEqual(expect.objectContaining({ name: 'exit' }));
  await pressBack(page);
  expect(await askedOfShell(page)).toContainEqual(expect.objectContaining({ name: 'exit' }));
});

test("a dialog keeps the page's scroll position, and closes by its button, Escape or a tap beside it", async ({
  open,
}) => {
  const page = await open();
  await page.addStyleTag({ content: 'main { min-height: 3000px }' });
  await expect(page.locator('page-home')).toBeVisible();
  // The last way clicks near the upper edge of the window, at a point beside the dialog.
  const ways = [
    () => page.getByRole('button', { name: 'Zamknij' }).click(),
    () => page.keyboard.press('Escape'),
    () => page.mouse.click(200, 20),
  ];
  // Waits until the tap shield has gone. While the shield covers a button, Playwright scrolls the page to reach the
  // button.
  const canBeTapped = () => expect(page.locator('.qv-tap-shield')).toHaveCount(0);
  // Each way starts from the same scroll position of 600. The shield is awaited twice per round:
  // before the dialog is opened and again before it is closed.
  for (const close of ways) {
    await canBeTapped();
    await page.evaluate(() => scrollTo(0, 600));
    await page.getByRole('button', { name: 'login' }).click();
    await expect(dialog(page)).toBeFocused();
    await canBeTapped();
    await close();
    await expect(dialog(page)).toBeHidden();
    await expect(page.locator('body')).not.toHaveClass(/disable-scroll/);
    // The live list above may have gained a row, which shifts the page by less than 100 px.
    expect(Math.abs((await page.evaluate(() => scrollY)) - 600)).toBeLessThan(100);
  }
});

test('a universal link shows once how a payment ended', async ({ open, operator }) => {
  const page = await open();
  await page.route('**/rest/user-transaction-message/OK/', (route) =>
    route.fulfill({ json: { message: 'Wpłacono 50 PLN' } }),
  );
  // The address carries both a page and an action. The part after the last colon, `OK`, reappears
  // in the path of the request for the message, which the route above answers.
  await openLink(page, `${operator.url}/pl/wyniki?from=bank#action:payment.message:OK`);
  await expect(dialog(page)).toContainText('Wpłacono 50 PLN');
  await dialog(page).getByText('Zamknij').click();
  await expect(dialog(page)).toBeHidden();

  await pressBack(page);
  await expect(page.locator('results-page, results-sports-group').first()).toBeVisible();
  await page.getByRole('button', { name: 'login' }).click();
  await expect(page.getByLabel('hasło:')).toBeVisible();
  await dialog(page).getByRole('button', { name: 'Zamknij' }).click();
  // Steps back through the history that is left. Neither the payment's message nor the login may
  // open again on the way.
  for (let steps = 0; steps < 3; steps++) {
    await expect(dialog(page)).toBeHidden();
    await pressBack(page);
  }
});

test('a link to an unknown page opens in the browser once', async ({ open, operator, context }) => {
  const page = await open();
  await context.route('**/kampania', (route) => route.fulfill({ body: '' }));
  await openLink(page, `${operator.url}/kampania`);
  await expect
    .poll(() => askedOfShell(page))
    .toContainEqual({
      name: 'openBrowser',
      detail: { url: `${operator.url}/kampania`, target: '_self' },
    });
  await expect(page.locator('page-home')).toBeVisible();
});

test.describe('a new version', () => {
  // The third part of the version is dropped. A version 2.5.1 would give 2 and 5, so the tests
  // would publish 3.0.0 as the next major and 2.6.0 as the next minor version.
  const [major, minor] = release.version.split('.').map(Number) as [number, number];
  const publish = (page: Page, switches: object) => page.request.post('/control/switches', { data: switches });
  // The switches are kept by the server, not by the page, so without this step they would affect
  // later tests.
  test.afterEach(({ page }) => publish(page, { publishedVersion: null, failPackage: false }));

  test('blocks an outdated app', async ({ open, page }) => {
    await publish(page, { publishedVersion: `${major + 1}.0.0` });
    await open();
    await expect(page.getByText('Nowa wersja jest dostępna!')).toBeVisible();
    // Without the header and the buttons at the bottom, the player has no way round the notice.
    await expect(page.locator('mobile-menu header')).toHaveCount(0);
    await expect(page.locator('mobile-menu-bottom')).toBeEmpty();

    // Waits for the event from before the step back, so that a quick restart isn't missed. The
    // restarted app must show the same notice.
    const restart = page.waitForEvent('load');
    await pressBack(page);
    await restart;
    await expect(page.getByText('Nowa wersja jest dostępna!')).toBeVisible();
  });

  test('is downloaded and installed, even after a failed download', async ({ open, page, operator }) => {
    // The app downloads updates only over HTTPS. The stand-in server has no HTTPS, so the test forwards requests for a
    // made-up HTTPS address to it.
    await page.addInitScript(() => {
      Object.assign(globalThis, { quorvaInstallation: { gatewaysUrl: { cms: 'https://operator.test/site/' } } });
    });
    await page.route('https://operator.test/**', async (route) => {
      const url = route.request().url().replace('https://operator.test', operator.url);
      // The second function handles a failed fetch by aborting the page's request. The app then
      // sees a broken connection, and the route itself doesn't throw.
      await route.fetch({ url }).then(
        (response) => route.fulfill({ response }),
        () => route.abort(),
      );
    });
    // Only the minor number is higher, so the app stays usable and offers the update on its own
    // page.
    await publish(page, { publishedVersion: `${major}.${minor + 1}.0`, failPackage: true });
    await open('/pl/wersja-aplikacji');
    await page.getByText('Ściągnij najnowszą wersje').click();
    await expect(dialog(page).getByRole('alert')).not.toBeEmpty();
    // A broken package must not reach the shell. The download is repeated from the same dialog
    // once the server delivers it.
    expect(await askedOfShell(page)).not.toContainEqual(expect.objectContaining({ name: 'savePackage' }));

    await publish(page, { failPackage: false });
    await page.getByText('Spróbuj ponownie').click();
    await expect
      .poll(() => askedOfShell(page))
      .toContainEqual({
        name: 'installPackage',
        detail: { fileAddress: 'file:///external/quorva.apk', type: 'application/vnd.android.package-archive' },
      });
    await expect(page.getByText('Informacje o aktualizacjach')).toBeVisible();
    await expect(dialog(page)).toBeHidden();
  });
});

test('a refused camera is explained, and a typed code still works', async ({ open }) => {
  const page = await open();
  // Set after the app has opened, because the object lives in the page. It must precede the tap,
  // which is when the camera is requested.
  await page.evaluate(() => (bridgeImitation.refusePermissions = true));
  await page.getByRole('button', { name: 'menu' }).click();
  await page.getByRole('button', { name: 'Sprawdź zakład' }).click();
  await expect(dialog(page).getByRole('alert')).toContainText('Sprawdź dostępy swojej kamery');
  // `muted` is checked as a property, because the HTML attribute of that name reflects the default
  // and not the current state.
  await expect(dialog(page).locator('video')).toHaveJSProperty('muted', true);
  expect(await askedOfShell(page)).toContainEqual({ name: 'requestPermissions', detail: ['CAMERA'] });

  // The notice about the camera must give way to the answer for the typed code, which shows that
  // the code was really checked.
  await dialog(page).getByPlaceholder('Kod kuponu').fill('nie ma takiego');
  await page.keyboard.press('Enter');
  await expect(dialog(page).getByRole('alert')).toHaveText('Nieprawidłowy kod kuponu.');
});

test('when no service answers, the app starts with its header and a notice, and loads the rest later by itself', async ({
  open,
  control,
}) => {
  // Both groups of services must fail before the app opens. The number is high enough for the
  // failures to last until `control.reset()`.
  await control.failNext('/sportsbook/', { times: 1000, status: 502 });
  await control.failNext('/site/', { times: 1000, status: 502 });
  const page = await open();
  await expect(page.getByRole('button', { name: 'login' })).toBeVisible();
  await expect(page.getByRole('alert').first()).toContainText('Problemy z połączeniem');
  await control.reset();
  // The page isn't reloaded, so the app has to repeat its requests by itself. The longer limit
  // leaves room for the pauses between its attempts.
  await expect(page.locator('page-home match-item').first()).toBeVisible({ timeout: 20_000 });
  await expect(page.locator('carousel .qv-slide').first()).toBeAttached({ timeout: 20_000 });
  await expect(page.getByRole('alert')).toHaveCount(0, { timeout: 20_000 });
});

test.describe("the phone's package", () => {
  test.use({
    // Makes Chromium accept the services' cookies although the page is opened from a file. The phone's shell accepts
    // them, too.
    context: async ({}, use, info) => {
      // Inside the test's own output folder, so tests that run at the same time don't share a
      // profile.
      const profile = info.outputPath('profile');
      await mkdir(`${profile}/Default`, { recursive: true });
      // Chromium reads its preferences at the start, so the file must exist before the launch.
      await writeFile(`${profile}/Default/Preferences`, '{ "profile": { "cookie_controls_mode": 0 } }');
      const context = await chromium.launchPersistentContext(profile);
      await use(context);
      await context.close();
    },
  });

  test.beforeEach(async ({ control, operator, page }) => {
    await control.holdTime();
    await page.addInitScript((origin) => {
      // The getter takes precedence over a value the package assigns itself. The empty setter
      // ignores such an assignment, whereas a property without a setter would throw in strict
      // mode. The address comes in as an argument because the script can't see the test's
      // variables.
      Object.defineProperty(globalThis, 'quorvaInstallation', { get: () => ({ origin }), set: () => undefined });
      Object.assign(globalThis, {
        quorvaBridge: { device: { id: 'phone', model: 'Test Phone 7', platform: 'Android' } },
      });
      // Sent after the page has loaded, so that the app's scripts have had the chance to listen
      // for it.
      addEventListener('load', () => document.dispatchEvent(new Event('deviceready')));
    }, operator.url);
    await page.goto(pathToFileURL(`${build}/phone/index.html`).href);
  });

  test('shows the start page from a file', async ({ page }) => {
    await expect(page.locator('page-home match-item').first()).toBeVisible();
    // The class comes from the model `Test Phone 7` of the bridge above, with its spaces turned
    // into hyphens.
    await expect(page.locator('body')).toHaveClass(/Test-Phone-7/);
    await expect(page.getByRole('button', { name: 'login' })).toBeVisible();
  });

  test('lets a player log in and bet', async ({ page }) => {
    const slip = new BetslipPanel(page);
    await logIn(page);
    await page.locator('top-five .qv-odds').first().click();
    await slip.toggle();
    await slip.stake(slip.field('Stawka całkowita'), '10');
    await slip.placeButton.click();
    await expect(page.getByRole('dialog')).toContainText('Twój zakład został postawiony');
    // The stake of 10 has been taken from the balance: 500.00 − 10.00 = 490.00.
    await expect(page.locator('mobile-menu header')).toContainText('490.00');
  });
});

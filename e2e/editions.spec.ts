/*
 * Runs the built editions against operator processes started from `build` and checks what depends
 * on a real build: addresses, the reload after a release, printing and the browser's history. The
 * shared tests are generated for `web` and `terminal`, with some reserved for `web`. A second loop
 * starts four editions in a browser stripped of newer features, and a last test breaks the main
 * script. Routes and init scripts are set up before the step they are meant to affect.
 */
import type { Page } from '@playwright/test';
import { freePorts } from '../tools/lib/ports.ts';
import { startOperator } from '../tools/lib/processes.ts';
import { build, expect, test as base } from './support/test.ts';

/**
 * `liveAlias` is the last part of the address at which the live section opens. It is the one thing
 * in which the two editions differ for these tests.
 */
const editions = [
  { name: 'web', liveAlias: 'widok-konferencyjny' },
  { name: 'terminal', liveAlias: 'widok-pojedynczy' },
];

/** Imitates a new release. The app's scripts fail to load until the tab has requested the new index page. */
async function release(page: Page): Promise<{ hasFiles: boolean }> {
  // Shared with the caller. The routes read it at each request, so a test can set it back to
  // `false` to block scripts again.
  const server = { hasFiles: false };
  await page.route(/\/chunk-[^/]+\.js/, (route) => (server.hasFiles ? route.continue() : route.abort()));
  // Matches the start address alone, not deeper pages. A script called `main-AB12.js` becomes
  // `main-NEWER.js` in the answer, which makes the index page look like that of another release.
  await page.route('/', async (route) => {
    const old = await (await route.fetch()).text();
    await route.fulfill({ contentType: 'text/html', body: old.replace(/src="main-\w+/g, 'src="main-NEWER') });
    // Set after the new index page has been delivered, so scripts requested before that moment
    // still fail.
    server.hasFiles = true;
  });
  return server;
}

for (const { name, liveAlias } of editions) {
  const test = base.extend({
    // Playwright insists on a destructured first parameter, even an empty one. What follows
    // `use()` is the cleaning up: the operator stops when the tests no longer need it.
    operator: async ({}, use) => {
      const operator = await startOperator(await freePorts(2), '--app', `${build}/${name}`);
      await use(operator);
      operator.stop();
    },
  });

  test.describe(`the ${name} edition`, () => {
    test('starts, and opens its own sections by their addresses', async ({ page }) => {
      await page.goto('/');
      await expect(page.locator('page-home match-item').first()).toBeVisible();
      await page.goto('/en/live');
      await expect(page).toHaveURL(`/pl/zaklady-na-zywo/${liveAlias}`);
      await page.goto('/en/results/virtual');
      await expect(page).toHaveURL('/pl/wyniki');
      await expect(page.locator('results-sports-group').first()).toBeVisible();
      await page.goto('/nowhere/at/all');
      await expect(page.getByText('Strona nie znaleziona')).toBeVisible();
    });

    test('after a new release the app reloads once, at the requested page', async ({ page }) => {
      await page.goto('/');
      await expect(page.locator('top-five match-item').first()).toBeVisible();
      // The start page must be complete before this call. From here on, a section not loaded yet
      // lacks its script, so the tap below makes the app look for the new index page and reload.
      const server = await release(page);
      const tab = (name: string) => page.getByRole('link', { name }).first();
      await tab('na żywo').click();
      await expect(page.locator('live-single-view')).toBeAttached();
      await expect(page).toHaveURL('/pl/zaklady-na-zywo/widok-pojedynczy');

      // Waits until the quick menu's script has loaded. The next line is meant to block only the script of the page
      // "sporty".
      await expect(page.locator('mobile-app-quick-menu a').first()).toBeVisible();
      // Another request for the index page would set `hasFiles` again and let the page load. The
      // notice therefore shows that the app doesn't reload a second time.
      server.hasFiles = false;
      await tab('sporty').click();
      await expect(page.getByText('Problemy z połączeniem')).toBeVisible();
      await page.goBack();
      await expect(page.locator('page-home match-item').first()).toBeVisible();
    });

    if (name === 'web')
      test('after a new release the start page is complete, too', async ({ page }) => {
        await page.goto('/pl/wyniki');
        await expect(page.locator('results-sports-group').first()).toBeVisible();
        // The quick menu must be loaded before `release()` blocks all further scripts.
        await expect(page.locator('mobile-app-quick-menu a').first()).toBeVisible();
        await release(page);
        // The logo leads to the start page, whose scripts haven't been loaded in this tab. The
        // promoted matches must appear as well, not just the frame around them.
        await page.getByRole('link', { name: 'logo' }).click();
        await expect(page.locator('top-five match-item').first()).toBeVisible();
      });

    if (name === 'web')
      test('prints the page alone, at full width', async ({ page }) => {
        await page.setViewportSize({ width: 1280, height: 800 });
        await page.goto('/pl/wyniki');
        const main = page.locator('main');
        // Rounded because layout can yield fractions of a pixel. On screen, the columns beside it
        // leave `main` less than 700 of the 1280 px; on paper it must get them all.
        const widthOnPaper = async () => Math.round((await main.boundingBox())!.width);
        await expect.poll(widthOnPaper).toBeLessThan(700);
        await page.emulateMedia({ media: 'print' });
        await expect.poll(widthOnPaper).toBe(1280);
        await expect(page.locator('betslip .qv-panel')).toBeHidden();
      });

    if (name === 'web')
      test('the browser’s back button closes menu and betslip, and skips those that are already closed', async ({
        page,
      }) => {
        await page.goto('/pl/wyniki');
        const live = '/pl/zaklady-na-zywo/widok-pojedynczy';
        await page.getByRole('link', { name: 'na żywo' }).last().click();
        await expect(page).toHaveURL(live);
        const [menu, drawer] = [page.getByRole('button', { name: 'menu' }), page.locator('.qv-drawer')];
        const betslip = page.getByRole('region', { name: 'Kupon' });
        const betslipButton = page.locator('mobile-menu-bottom').getByRole('button', { name: /^kupon/i });
        // Checks the address together with the layer, because a step back that closes a layer must
        // not also leave the live page.
        const shows = async (layer: typeof drawer, isOpen: boolean) => {
          await expect(layer).toBeVisible({ visible: isOpen });
          await expect(page).toHaveURL(live);
        };

        for (const [button, layer] of [
          [menu, drawer],
          [betslipButton, betslip],
        ] as const) {
          await button.click();
          await shows(layer, true);
          await page.goBack();
          await shows(layer, false);
        }
        // The betslip was the last layer closed by going back, so a step forward must open it
        // again. It is then closed by its button, which must leave no extra step in the history.
        await page.goForward();
        await shows(betslip, true);
        await betslip.getByRole('button', { name: 'Zamknij' }).click();
        await shows(betslip, false);

        await menu.click();
        await drawer.getByRole('link', { name: 'faq' }).click();
        await expect(page).toHaveURL('/pl/faq');
        // One step leads from the FAQ to the live page with the menu closed, and the next one to
        // the results. Entries of layers that were closed earlier must not cost additional steps.
        await page.goBack();
        await shows(drawer, false);
        await page.goBack();
        await expect(page).toHaveURL('/pl/wyniki');

        // Closing the betslip must not cancel a navigation to another site that has just begun.
        await page.route('/bank', async (route) => {
          // Keeps the navigation unfinished for half a second. In that time, a change of history
          // by the closing betslip could cancel it.
          await new Promise((resolve) => setTimeout(resolve, 500));
          await route.fulfill({ body: 'bank' });
        });
        await betslipButton.click();
        await expect(betslip).toBeVisible();
        // Both happen in one script call, so the navigation begins before anything the click has
        // scheduled for later can run.
        await betslip.getByRole('button', { name: 'Zamknij' }).evaluate((button: HTMLElement) => {
          button.click();
          location.href = '/bank';
        });
        await expect(page).toHaveURL('/bank');

        await page.goBack();
        await betslipButton.click();
        const close = betslip.getByRole('button', { name: 'Zamknij' });
        // Waits until the betslip's opening animation has ended.
        await close.click({ trial: true });
        // The position is measured before the navigation begins, and the tap goes to plain
        // coordinates. This way no waiting for the button delays it. The 5 px move it from the
        // corner into the button.
        const { x, y } = (await close.boundingBox())!;
        await page.evaluate(() => void (location.href = '/bank'));
        await page.touchscreen.tap(x + 5, y + 5);
        await expect(page).toHaveURL('/bank');

        await page.goBack();
        await menu.click();
        await page.getByRole('button', { name: 'Sprawdź zakład' }).click();
        await expect(page.getByRole('dialog')).toBeVisible();
        await page.evaluate(() => void (location.href = '/bank'));
        await page.keyboard.press('Escape');
        await expect(page).toHaveURL('/bank');
      });

    test('the browser’s back button skips closed dialogs', async ({ page }) => {
      await page.goto('/pl/wyniki');
      const button = (name: string) => page.getByRole('button', { name });
      const dialog = page.getByRole('dialog');
      await page.getByRole('link', { name: 'Na żywo' }).first().click();
      await expect(page).toHaveURL('/pl/zaklady-na-zywo/widok-pojedynczy');
      // The first round closes the dialog by Escape, the second by going back. After both, a
      // single step back must reach the results, so neither round may leave an entry behind.
      for (const close of [() => page.keyboard.press('Escape'), () => page.goBack()]) {
        await button('menu').click();
        await button('Sprawdź zakład').click();
        await expect(dialog).toBeVisible();
        await close();
        await expect(dialog).toBeHidden();
        await expect(page).toHaveURL('/pl/zaklady-na-zywo/widok-pojedynczy');
      }
      await page.goBack();
      await expect(page).toHaveURL('/pl/wyniki');
      await expect(dialog).toBeHidden();
    });
  });
}

/** Removes the browser features that Chromium 109 lacks. Older tills can't get a newer version. */
const removeNewFeatures = () => {
  // This function is sent to the page as text, so it can't use anything declared outside its body.
  const newFeatures: [object, string[]][] = [
    [URL, ['parse', 'canParse']],
    [Array, ['fromAsync']],
    [Array.prototype, ['toSorted', 'toReversed', 'toSpliced', 'with']],
    [Object, ['groupBy']],
    [Map, ['groupBy']],
    [Promise, ['withResolvers', 'try']],
    [Set.prototype, ['union', 'intersection', 'difference', 'isSubsetOf', 'isSupersetOf', 'isDisjointFrom']],
    [String.prototype, ['isWellFormed', 'toWellFormed']],
    [RegExp, ['escape']],
    [AbortSignal, ['any']],
    [Document.prototype, ['startViewTransition']],
    [HTMLElement.prototype, ['popover', 'showPopover', 'hidePopover', 'togglePopover']],
    [globalThis, ['Iterator', 'scheduler', 'CloseWatcher']],
  ];
  // `Reflect.deleteProperty()` returns `false` where `delete` would throw in strict mode, so a
  // property that can't be removed doesn't stop the loop. Names the browser doesn't have do no
  // harm either.
  for (const [holder, names] of newFeatures) for (const name of names) Reflect.deleteProperty(holder, name);
  // Two steps up from an array's iterator is the prototype shared by all built-in iterators, where
  // helpers such as `map` and `filter` live.
  const iterator = Object.getPrototypeOf(Object.getPrototypeOf([].values())) as object;
  // Symbol keys stay, because `Symbol.iterator` is what lets `for…of` accept an iterator.
  for (const name of Reflect.ownKeys(iterator)) if (typeof name === 'string') Reflect.deleteProperty(iterator, name);
};

for (const { edition, address, shows } of [
  { edition: 'browser', address: '/', shows: 'page-home match-item' },
  { edition: 'web', address: '/pl/zaklady-na-zywo', shows: 'match-item' },
  { edition: 'terminal', address: '/', shows: 'page-home match-item' },
  { edition: 'tv', address: '/', shows: '[tv-match-item]' },
])
  base(`the ${edition} edition runs in a browser of 2023`, async ({ page }) => {
    const operator = await startOperator(await freePorts(2), '--app', `${build}/${edition}`);
    await page.addInitScript(removeNewFeatures);
    // The address is absolute because this operator was started by the test itself, not by the
    // fixture.
    await page.goto(operator.url + address);
    await expect(page.locator(shows).first()).toBeVisible();
    operator.stop();
  });

base('a browser that can’t start the app says so', async ({ context, operator }) => {
  // This test causes a page error on purpose. The `page` fixture fails on any page error, so the test opens a page
  // without it.
  const page = await context.newPage();
  // The browser rejects this text as a syntax error, so nothing of the main script runs. The
  // message must therefore come from something that works without it.
  await page.route(/\/main-[^/]+\.js/, (route) =>
    route.fulfill({ contentType: 'text/javascript', body: 'a syntax of tomorrow' }),
  );
  await page.goto(operator.url);
  await expect(page.locator('.qv-splash')).toContainText('Zaktualizuj przeglądarkę');
});

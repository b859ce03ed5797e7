import { type Locator, test as base, expect, type Page } from '@playwright/test';
import { freePorts } from '../../tools/lib/ports.ts';
import { type RunningOperator, startOperator } from '../../tools/lib/processes.ts';
import { OperatorControl } from './operator-control.ts';

export { expect };

/** Folder with the built editions of the app, such as `browser` and `phone`. */
export const build = process.env['E2E_BUILD'] ?? 'dist';

export interface Options {
  /** Edition of the app to test. `browser` is the phone app in a browser. */
  edition: 'browser' | 'web' | 'terminal';
  /** Start time of the stand-in server's clock, which the app follows. Default: the current time. */
  serverTime?: string;
}

interface Fixtures {
  /** A new stand-in server with the initial demo data. */
  operator: RunningOperator;
  control: OperatorControl;
  /** Opens an address of the app, such as "/pl/zaklady-na-zywo", and waits until the splash screen is gone. */
  open: (address?: string) => Promise<Page>;
}

export const test = base.extend<Fixtures & Options>({
  edition: ['browser', { option: true }],
  serverTime: [undefined, { option: true }],

  operator: async ({ edition, serverTime }, use) => {
    const time = serverTime ? ['--now', serverTime] : [];
    const operator = await startOperator(await freePorts(2), '--app', `${build}/${edition}`, ...time);
    await use(operator);
    operator.stop();
  },

  control: async ({ operator }, use) => use(new OperatorControl(operator.url)),

  baseURL: async ({ operator }, use) => use(operator.url),

  /** Makes the test fail if the page has an uncaught error or violates its content security policy. */
  page: async ({ page }, use) => {
    await page.addInitScript(countLostClicks);
    tapAsThumbsDo(page);
    const errors: Error[] = [];
    page.on('pageerror', (error) => errors.push(error));
    page.on('console', (message) => {
      if (message.text().includes('Content Security Policy')) errors.push(new Error(message.text()));
    });
    await use(page);
    expect(errors).toEqual([]);
  },

  open: async ({ page, edition }, use) => {
    await use(async (address = '/pl') => {
      if (page.url() !== 'about:blank') {
        // A dialog that is closing calls `history.go`, which would take the browser back to the page that the test is
        // leaving.
        await page.evaluate(() => (history.go = () => undefined));
        // The phone app's addresses differ only after the "#", so going from one to another doesn't reload the page.
        // Opening an empty page first forces a reload.
        await page.goto('about:blank');
      }
      await page.goto(edition === 'browser' ? `/#${address}` : address);
      await expect(page.locator('.qv-splash')).toBeHidden();
      return page;
    });
  },
});

declare global {
  /** Number of clicks that the app has blocked on this page. */
  var lostClicks: number;
}

function countLostClicks(): void {
  globalThis.lostClicks = 0;
  // A click that misses its button must not be counted, because Playwright repeats it. Playwright stops such a click at
  // the window, so a listener on the document never sees it.
  document.addEventListener(
    'click',
    ({ target }) => {
      globalThis.lostClicks++;
      target?.addEventListener('click', () => globalThis.lostClicks--, { capture: true, once: true });
    },
    { capture: true },
  );
}

/** Waits until all buttons react to taps. A button that has just moved ignores taps for a moment. */
const settled = () =>
  new Promise<void>((resolve) => {
    const look = (frames: number) => {
      if (frames > 0 || document.querySelector('[data-held]')) requestAnimationFrame(() => look(frames - 1));
      else resolve();
    };
    // The app needs a few frames to mark a moved button with `data-held`, so this waits for at least three.
    look(3);
    // A background page renders no frames, so the wait ends after 2 s at the latest.
    setTimeout(resolve, 2_000);
  });

const patient = new WeakSet<Locator>();
const SWALLOWED = 'swallowed tap';
/**
 * Makes each click wait until the buttons react, because the app ignores taps on buttons that have only just appeared.
 * If the app ignores a click anyway, the click is repeated. A second ignored click in the same test fails the test.
 */
function tapAsThumbsDo(page: Page): void {
  const locators = Object.getPrototypeOf(page.locator('html')) as Locator;
  if (patient.has(locators)) return;
  patient.add(locators);
  const { click } = locators;
  locators.click = async function (this: Locator, options) {
    // Other tabs have no `lostClicks`, because only the `page` fixture counts the clicks that the app ignores.
    const readLostClicks = () => this.page().evaluate(() => globalThis.lostClicks ?? 0);
    const { annotations } = base.info();
    for (;;) {
      await this.waitFor({ state: 'visible' }).catch(() => undefined);
      await this.page().evaluate(settled);
      const lostBefore = await readLostClicks();
      await click.call(this, options);
      // `readLostClicks` may fail if the click has opened another page. Such a click had an effect, so it doesn't count
      // as lost.
      const lostAfter = await readLostClicks().catch(() => lostBefore);
      if (options?.trial || lostAfter <= lostBefore) return;
      if (annotations.some(({ type }) => type === SWALLOWED))
        throw new Error(`The app has swallowed a second tap, on ${String(this)}`);
      annotations.push({ type: SWALLOWED, description: String(this) });
    }
  };
}

import { type Locator, test as base, expect, type Page } from '@playwright/test';
import { freePorts } from '../../tools/lib/ports.ts';
import { type RunningOperator, startOperator } from '../../tools/lib/processes.ts';
import { OperatorControl } from './operator-control.ts';

export { expect };

/** Folder with the built app: `browser` is served by the stand-in server, `phone` is opened from files. */
export const build = process.env['E2E_BUILD'] ?? 'dist';

export interface Options {
  /** The edition of the app that the stand-in server delivers; `browser` is the phone app. */
  edition: 'browser' | 'web' | 'terminal';
  /**
   * The time at which the stand-in server's clock starts, and with it the app's; undefined = the machine's own time.
   */
  serverTime?: string;
}

interface Fixtures {
  /** A stand-in server that nobody has used before: accounts, coupons and matches as seeded. */
  operator: RunningOperator;
  /** Controls the test's stand-in server: its time, matches, odds and faults. */
  control: OperatorControl;
  /** Opens an address of the app, such as "/pl/zaklady-na-zywo", and waits until the splash has gone. */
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

  /** Every test fails on an error that the page didn't catch, and on anything that its content policy refused. */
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
        // A dialog that has just closed goes back in the history, which would reopen the app that the test is leaving.
        await page.evaluate(() => (history.go = () => undefined));
        // The phone app's addresses differ only after the "#": without an empty page in between, the running app would
        // stay.
        await page.goto('about:blank');
      }
      await page.goto(edition === 'browser' ? `/#${address}` : address);
      await expect(page.locator('.qv-splash')).toBeHidden();
      return page;
    });
  },
});

declare global {
  /** How many clicks on this page the app has stopped before they reached the element they hit. */
  var lostClicks: number;
}

function countLostClicks(): void {
  globalThis.lostClicks = 0;
  // Listens on the document, not on the window: on the window the test runner stops clicks that would miss their
  // button, and repeats them.
  document.addEventListener(
    'click',
    ({ target }) => {
      globalThis.lostClicks++;
      target?.addEventListener('click', () => globalThis.lostClicks--, { capture: true, once: true });
    },
    { capture: true },
  );
}

/** Waits until all buttons react to taps again: those that an answer has just moved ignore taps for a moment. */
const settled = () =>
  new Promise<void>((resolve) => {
    const look = (frames: number) => {
      if (frames > 0 || document.querySelector('[data-held]')) requestAnimationFrame(() => look(frames - 1));
      else resolve();
    };
    // The app needs a few frames to see which buttons have moved, and only then marks them as held.
    look(3);
    // A page in the background draws no frames, so the wait ends by the clock.
    setTimeout(resolve, 2_000);
  });

const patient = new WeakSet<Locator>();
const SWALLOWED = 'swallowed tap';
/**
 * The test runner clicks in the very frame in which a button appears, and the app rightly ignores such a click. So this
 * makes clicks wait, as a thumb would. A click that is lost all the same is repeated and noted on the test. A second
 * lost click in one test is a fault of the app.
 */
function tapAsThumbsDo(page: Page): void {
  const locators = Object.getPrototypeOf(page.locator('html')) as Locator;
  if (patient.has(locators)) return;
  patient.add(locators);
  const { click } = locators;
  locators.click = async function (this: Locator, options) {
    // A tab that the test has opened without the fixture doesn't count its lost clicks.
    const lost = () => this.page().evaluate(() => globalThis.lostClicks ?? 0);
    const { annotations } = base.info();
    for (;;) {
      await this.waitFor({ state: 'visible' }).catch(() => undefined);
      await this.page().evaluate(settled);
      const before = await lost();
      await click.call(this, options);
      // The tap may have led to another page, where the count can't be read: then the app has taken it.
      const after = await lost().catch(() => before);
      if (options?.trial || after <= before) return;
      if (annotations.some(({ type }) => type === SWALLOWED))
        throw new Error(`The app has swallowed a second tap, on ${String(this)}`);
      annotations.push({ type: SWALLOWED, description: String(this) });
    }
  };
}

import { type BrowserContext, type Page, chromium } from '@playwright/test';
import { BetslipPanel, LEAGUE } from './support/betslip.ts';
import { logInByRequest } from './support/log-in.ts';
import { Terminal, test as base } from './support/terminal.ts';
import { expect } from './support/test.ts';

interface Running {
  page: Page;
  terminal: Terminal;
  cutPower: () => Promise<void>;
}

const test = base.extend<{ switchOn: (...scripts: (() => void)[]) => Promise<Running> }>({
  /**
   * Starts the terminal. If it is still running, the test first cuts its power, so that the browser can't save its data.
   * `scripts` run before the app, and may define functions of the terminal's host.
   */
  switchOn: async ({ launchOptions, baseURL, viewport }, use, info) => {
    let running: BrowserContext | undefined;
    let cutPower = async () => {};
    await use(async (...scripts) => {
      if (running) {
        await new Promise((resolve) => setTimeout(resolve, 2_000));
        await cutPower();
      }
      const context = await chromium.launchPersistentContext(info.outputPath('profile'), {
        ...launchOptions,
        baseURL,
        viewport,
      });
      running = context;
      const browser = await processOf(context);
      cutPower = async () => {
        const closed = context.waitForEvent('close');
        // Kills the browser's whole process group, because a separate process writes its storage.
        process.kill(-browser, 'SIGKILL');
        await closed;
        running = undefined;
      };
      const page = await context.newPage();
      for (const script of scripts) await page.addInitScript(script);
      await page.goto('/pl');
      return { page, terminal: new Terminal(page), cutPower };
    });
    await running?.close();
  },
});

async function processOf(context: BrowserContext): Promise<number> {
  const session = await context.browser()!.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  return processInfo.find(({ type }) => type === 'browser')!.id;
}

const NOT_PRINTED = 'Voucher nie został wydrukowany';
const press = (page: Page, name: string) => page.getByRole('button', { name }).last().click();

test('a voucher that waits for paper survives a power cut and is printed once', async ({ switchOn }) => {
  let { page, terminal } = await switchOn();
  await terminal.hasCredit('200.00');
  await terminal.tray.turn('Brak papieru');
  // Don't shorten this pause. Right after the start, the browser saves everything to disk quickly, so the test couldn't
  // show whether the app itself protects vouchers from a power cut.
  await page.waitForTimeout(6_000);
  await press(page, 'Wypłać');
  await press(page, 'potwierdź');
  await expect(page.getByText(NOT_PRINTED)).toBeVisible();

  ({ page, terminal } = await switchOn());
  await expect(page.getByText(NOT_PRINTED)).toBeVisible();
  await page.waitForTimeout(6_000);
  await press(page, 'Wydrukuj ponownie');
  await terminal.tray.has(1);

  ({ page, terminal } = await switchOn());
  await terminal.takesNotes();
  await terminal.hasCredit('0.00');
  await expect(page.getByRole('dialog')).toBeHidden();
  await terminal.tray.has(0);
});

/**
 * A printer that never finishes, and until then the page stands still, as with real hosts. The disk is slow: it writes
 * half a second later than the browser's database reports success.
 */
function printEndlessly(): void {
  const { put } = IDBObjectStore.prototype;
  IDBObjectStore.prototype.put = function (...args) {
    const end = Date.now() + 500;
    const delay = () => {
      if (Date.now() < end) this.get('').onsuccess = delay;
    };
    const request = put.apply(this, args);
    request.addEventListener('success', delay);
    return request;
  };
  Object.assign(globalThis, {
    TerminalPrint: () => {
      console.info('The printer has started');
      for (;;);
    },
  });
}

/** Keeps the browser's database busy for the first ten seconds, like a disk that is slow after a power cut. */
function slowDown(): void {
  indexedDB.open('copies').onsuccess = ({ target }) => {
    const store = (target as IDBOpenDBRequest).result.transaction('copies', 'readwrite').objectStore('copies');
    const delay = () => {
      if (performance.now() < 10_000) store.get('').onsuccess = delay;
    };
    delay();
  };
}

test('a ticket and a voucher are on disk before the printer starts, and a slow disk costs neither', async ({
  control,
  switchOn,
}) => {
  await control.holdTime();
  const isPrinting = (page: Page) => page.waitForEvent('console', (line) => line.text() === 'The printer has started');

  let { page, terminal } = await switchOn(printEndlessly);
  await terminal.takesNotes();
  const slip = new BetslipPanel(page);
  await page.locator('rate-button button:enabled').first().click();
  await slip.stake(slip.panel.locator('.qv-stake').first(), '30');
  await page.waitForTimeout(6_000);
  let hasBegun = isPrinting(page);
  await slip.placeButton.click();
  await hasBegun;

  ({ page, terminal } = await switchOn(printEndlessly, slowDown));
  // The ticket may have come out, so the terminal asks before it prints the ticket again.
  await press(page, 'Tak');
  await page.waitForTimeout(6_000);
  hasBegun = isPrinting(page);
  await press(page, 'Wypłać');
  await press(page, 'potwierdź');
  await hasBegun;

  ({ page, terminal } = await switchOn(slowDown));
  await expect(page.getByText('Czy voucher wyszedł z drukarki?')).toBeVisible();
  await press(page, 'Nie, wydrukuj ponownie');
  await terminal.tray.has(1);
});

test('no voucher is lost if the power is cut right after its request', async ({ control, switchOn }) => {
  const ticket = await control.sellWonTicket();
  const askAndCutPower = async ({ page, cutPower }: Running, button: string) => {
    await control.failNext('cashout/', { method: 'PUT', hang: true, processed: true });
    const request = page.waitForRequest(/cashout\//);
    await press(page, button);
    await request;
    await cutPower();
    return switchOn();
  };
  const running = await switchOn();
  await running.terminal.hasCredit('200.00');
  await running.page.waitForTimeout(6_000);
  await press(running.page, 'Wypłać');
  const second = await askAndCutPower(running, 'potwierdź');
  await press(second.page, 'Wydrukuj ponownie');
  await second.terminal.tray.has(1);

  await second.terminal.scan(ticket);
  await second.page.waitForTimeout(6_000);
  const { page, terminal } = await askAndCutPower(second, 'Wypłata cashvio');
  await press(page, 'Sprawdź ponownie');
  await page.getByPlaceholder('Kod kuponu').fill(ticket);
  await press(page, 'Następny');
  await press(page, 'Sprawdź ponownie');
  await terminal.tray.has(1);
});

test('a cashier is asked about the ticket that waited for paper when the power was cut', async ({
  control,
  switchOn,
}) => {
  // Stops the server's clock. Otherwise, the match that the test bets on might start within a minute.
  await control.holdTime();
  const asCashier = async () => {
    const running = await switchOn();
    // Waits until the terminal has finished starting. While it starts, a terminal logs out any customer or cashier who
    // is logged in.
    await running.terminal.takesNotes();
    await logInByRequest(running.page, 'kasjer');
    await running.page.goto(LEAGUE);
    return running;
  };
  const { page, terminal } = await asCashier();
  await terminal.tray.turn('Brak papieru');
  const slip = new BetslipPanel(page);
  await page.locator('rate-button button:enabled').first().click();
  await slip.stake(slip.panel.locator('.qv-stake').first(), '30');
  await page.waitForTimeout(6_000);
  await slip.placeButton.click();
  await press(page, 'otrzymano');
  await expect(page.getByText('Twój zakład został postawiony')).toBeVisible();
  await press(page, 'zamknij');

  const next = await asCashier();
  await press(next.page, 'Nie, wydrukuj ponownie');
  await next.terminal.tray.has(1);
});

for (const [name, open] of Object.entries({ fails: 'throw new Error("refused")', 'never answers': 'return {}' }))
  test(`a terminal whose browser database ${name} still starts and pays out`, async ({ page, terminal }) => {
    await page.addInitScript(`indexedDB.open = () => { ${open} }`);
    // The imitated host would need the database for its key. Real hosts keep their key themselves.
    await page.addInitScript(() =>
      Object.assign(globalThis, {
        TerminalSignedId: (token: string) => ({
          signed_data: JSON.stringify({ id: 'default_terminal', user_data: token }),
          signature: '',
        }),
      }),
    );
    await terminal.open();
    await press(page, 'Wypłać');
    await press(page, 'potwierdź');
    await terminal.tray.has(1);
  });

import { pathToFileURL } from 'node:url';
import { callOperation, setOption } from './support/app-objects.ts';
import { BetslipPanel, LEAGUE } from './support/betslip.ts';
import { logInByRequest } from './support/log-in.ts';
import { PREVIEW_CODE, receiptJobs } from './support/receipt-jobs.ts';
import { ReceiptTray } from './support/receipt-tray.ts';
import { build, expect, test as base } from './support/test.ts';

const PRINTED_AT = '2027-03-15T13:05:00Z';

/** Each test starts on a cashier's phone with a printer. Time and odds are fixed, because receipts show both. */
const test = base.extend<{ tray: ReceiptTray }>({
  serverTime: PRINTED_AT,
  tray: async ({ control, open, page }, use) => {
    await control.holdTime();
    await logInByRequest(page, 'kasjer');
    await page.clock.setFixedTime(PRINTED_AT);
    await open('/pl?fakeApi=1');
    await expect(page.getByText('panel sprzedawcy')).toBeVisible();
    await expect(page.locator('coupon')).toBeAttached();
    await expect(page.locator('receipt-tray')).toBeAttached();
    await use(new ReceiptTray(page));
  },
});

test('every kind of receipt looks as it should, and its code can be scanned', async ({ page, tray }) => {
  await page.route('**/betslip/cache/', (route) => route.fulfill({ json: { id: PREVIEW_CODE } }));
  let count = 0;
  const check = async (name: string, job: object, code?: string) => {
    await callOperation(page, 'addCouponDataToQueue', job);
    await tray.has(++count);
    // Up to 2 % of the pixels may differ, because each machine renders fonts a little differently.
    expect.soft(await tray.picture()).toMatchSnapshot(`${name}.png`, { maxDiffPixelRatio: 0.02 });
    expect.soft(await tray.code(), name).toBe(code);
  };
  for (const [name, { job, code }] of Object.entries(receiptJobs)) await check(name, job, code);

  await setOption(page, 'barcodeType', 'BARCODE');
  await check('barcode', receiptJobs['single']!.job);
});

test('the code of a preview leads to the betslip it was printed from', async ({ open, page, tray }) => {
  const slip = new BetslipPanel(page);
  await open(`${LEAGUE}?fakeApi=1`);
  await expect(page.locator('receipt-tray')).toBeAttached();
  const print = async (match: number) => {
    await slip.fill(match);
    const odds = await slip.rows.first().locator('.sb-rate').textContent();
    await slip.stake(slip.field('Stawka całkowita'), '20');
    await callOperation(page, 'printAnonymousCoupon');
    await expect(slip.rows).toHaveCount(0);
    return odds!.trim();
  };
  // Storing a betslip takes 3 s here. During that time, the next customer already picks his bet.
  await page.route('**/betslip/cache/', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 3_000));
    await route.continue();
  });
  const odds = [await print(0), await print(1)];
  await tray.has(2);
  const stored = await page.request.get(`/sportsbook/_api/v1/betslip/cache/${await tray.code()}`);
  expect(((await stored.json()) as { payload: string }).payload).toMatch(new RegExp(`,20,${Number(odds[1])}$`));
});

test("the phone's package draws the same receipts from its files", async ({ control, operator, page }) => {
  await control.holdTime();
  await page.clock.setFixedTime(PRINTED_AT);
  await page.addInitScript((origin) => {
    const receiptPrinter = { host: 'printer', scriptUrl: '' };
    // The phone's package sets an empty installation record. This setter ignores it, so that the test's record stays.
    Object.defineProperty(window, 'quorvaInstallation', {
      get: () => ({ origin, receiptPrinter }),
      set: () => undefined,
    });
    const addImage = ({ canvas }: CanvasRenderingContext2D) => {
      const tray = document.body.appendChild(document.createElement('receipt-tray'));
      tray.append(Object.assign(new Image(), { src: canvas.toDataURL() }));
    };
    const nothing = () => undefined;
    const printer = { addImage, addTextAlign: nothing, addText: nothing, addCut: nothing, send: nothing };
    Object.assign(window, {
      quorvaBridge: { device: { id: 'phone', model: 'Test Phone 7', platform: 'Android' } },
      epson: {
        ePOSDevice: class {
          connect = (_host: string, _port: number, done: (result: string) => void) => done('OK');
          // Uses `eval`, like the real printer script, so that the test fails if the page's content security policy
          // forbids it.
          createDevice = (...args: unknown[]) => (args.at(-1) as (device: object) => void)(eval('1') && printer);
        },
      },
    });
    addEventListener('load', () => document.dispatchEvent(new Event('deviceready')));
  }, operator.url);
  await page.goto(pathToFileURL(`${build}/phone/index.html`).href);
  await expect(page.locator('coupon')).toBeAttached();
  await callOperation(page, 'addCouponDataToQueue', receiptJobs['single']!.job);
  const tray = new ReceiptTray(page);
  await tray.has(1);
  expect(await tray.picture()).toMatchSnapshot('package.png', { maxDiffPixelRatio: 0.02 });
});

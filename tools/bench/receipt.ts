/*
 * Logs in, queues the same long system coupon ten times on a slowed processor, and reads how long
 * each receipt took from the page's own "receipt" performance entries. Each round waits for its
 * image before it reads the entry, so the times stay in order. The exit code is 1 if even one
 * receipt misses the aim.
 */
import { chromium } from '@playwright/test';
import { callOperation } from '../../e2e/support/app-objects.ts';
import { logInByRequest } from '../../e2e/support/log-in.ts';
import { longSystem } from '../../e2e/support/receipt-jobs.ts';
import { findBrowser } from '../browser.mjs';

/**
 * Target time in ms for drawing the receipt of a system coupon with 15 selections, on a processor that is slowed down
 * to a quarter of its speed.
 */
const aim = 100;
const url = process.env['BENCH_URL'] ?? 'http://localhost:4300';

const browser = await chromium.launch({ executablePath: findBrowser() });
const page = await browser.newPage({ baseURL: url });
await logInByRequest(page, 'kasjer');
await page.goto(`${url}/#/pl?fakeApi=1`);
await page.locator('coupon').waitFor({ state: 'attached' });
await page.locator('receipt-tray').waitFor({ state: 'attached' });
const devtools = await page.context().newCDPSession(page);
await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
const times: number[] = [];
for (let count = 1; count <= 10; count++) {
  await callOperation(page, 'addCouponDataToQueue', longSystem);
  // Receipts stay in the tray, so round 3 waits for the third image, at index 2.
  await page
    .locator('receipt-tray img')
    .nth(count - 1)
    .waitFor({ state: 'attached' });
  times.push(await page.evaluate(() => performance.getEntriesByName('receipt').at(-1)!.duration));
}
await browser.close();
/**
 * The first receipt is listed apart from the other nine, whose median is at index 4 after sorting.
 */
const [first, ...later] = times.map(Math.round);
console.table({ 'receipt of 15 bets': { first, median: later.sort((a, b) => a - b)[4] } });
process.exitCode = Math.max(...times) > aim ? 1 : 0;

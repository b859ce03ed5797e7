import { chromium } from '@playwright/test';
import { findBrowser } from '../browser.mjs';

/** What a phone loads for the start page, and how soon it shows: processor four times slower, 9 Mbit/s. */
const budget = 250_000;
const rounds = 5;
const url = process.env['BENCH_URL'] ?? 'http://localhost:4300';

const browser = await chromium.launch({ executablePath: findBrowser() });
const times: number[] = [];
let bytes = 0;
for (let round = 0; round < rounds; round++) {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Network.enable');
  await devtools.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: 60,
    downloadThroughput: 9_000_000 / 8,
    uploadThroughput: 1_500_000 / 8,
  });
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });

  const codeRequests = new Set<string>();
  bytes = 0;
  devtools.on('Network.responseReceived', ({ requestId, type }) => {
    if (type === 'Script' || type === 'Stylesheet') codeRequests.add(requestId);
  });
  devtools.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
    if (codeRequests.has(requestId)) bytes += encodedDataLength;
  });
  await page.goto(url);
  await page.locator('.qv-splash').waitFor({ state: 'hidden' });
  times.push(await page.evaluate(() => performance.now()));
  await page.waitForLoadState('networkidle');
  await page.close();
}
await browser.close();

const median = times.sort((a, b) => a - b)[Math.floor(rounds / 2)] ?? 0;
console.log(`splash gone after ${Math.round(median)} ms (median of ${rounds})`);
console.log(`script and styles: ${Math.round(bytes / 1000)} KB of ${budget / 1000} KB`);
process.exit(bytes > budget ? 1 : 0);

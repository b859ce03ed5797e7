import { chromium } from '@playwright/test';
import { findBrowser } from '../browser.mjs';

/** What the start page loads before its first odds are there, and how soon that is, on a processor four times slower. */
const byteBudget = 250_000;
const timeAim = 1500;
const rounds = Number(process.env['BENCH_ROUNDS'] ?? 5);
const url = process.env['BENCH_URL'] ?? 'http://localhost:4300';
const networks = {
  'own network': { offline: false, latency: 0, downloadThroughput: -1, uploadThroughput: -1 },
  '9 Mbit/s, 60 ms': {
    offline: false,
    latency: 60,
    downloadThroughput: 9_000_000 / 8,
    uploadThroughput: 1_500_000 / 8,
  },
};

const browser = await chromium.launch({ executablePath: findBrowser() });
let mostBytes = 0;
for (const [name, conditions] of Object.entries(networks)) {
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) {
    // A context of its own: nothing is cached from the round before.
    const context = await browser.newContext({ viewport: { width: 390, height: 844 } });
    const page = await context.newPage();
    const devtools = await context.newCDPSession(page);
    await devtools.send('Network.enable');
    await devtools.send('Network.emulateNetworkConditions', conditions);
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
    const code = new Set<string>();
    let bytes = 0;
    devtools.on('Network.responseReceived', ({ requestId, type }) => {
      if (type === 'Script' || type === 'Stylesheet') code.add(requestId);
    });
    devtools.on('Network.dataReceived', ({ requestId, encodedDataLength }) => {
      if (code.has(requestId)) bytes += encodedDataLength;
    });
    await page.addInitScript(() => {
      const observer = new MutationObserver(() => {
        if (!/\d/.test(document.querySelector('.qv-odds')?.textContent ?? '')) return;
        observer.disconnect();
        Object.assign(window, { oddsShown: performance.now() });
      });
      observer.observe(document, { childList: true, subtree: true, characterData: true });
    });
    await page.goto(url);
    times.push(await (await page.waitForFunction<number>('window.oddsShown')).jsonValue());
    mostBytes = Math.max(mostBytes, bytes);
    await context.close();
  }
  const median = times.sort((a, b) => a - b)[Math.floor(rounds / 2)]!;
  console.log(`${name}: first odds after ${Math.round(median)} ms (median of ${rounds}, aim ${timeAim})`);
}
await browser.close();

console.log(`script and styles until then: ${Math.round(mostBytes / 1000)} KB (aim ${byteBudget / 1000})`);
process.exit(mostBytes > byteBudget ? 1 : 0);

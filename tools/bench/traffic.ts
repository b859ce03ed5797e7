/*
 * Sends each edition's page through a local proxy, which adds up bytes and requests while the page
 * stays open on one screen after another. The measurements take the difference between two
 * readings of the proxy's running totals, so they must run one at a time. The steps also build on
 * each other: one browser context keeps its cache, the betslip and the login for the later steps.
 * Missed aims add up to an exit code of 1.
 */
import { once } from 'node:events';
import { type AddressInfo, connect, createServer } from 'node:net';
import { type Page, chromium } from '@playwright/test';
import { logInByRequest } from '../../e2e/support/log-in.ts';
import { findBrowser } from '../browser.mjs';

/**
 * Measures how much data an open page receives in a minute, and counts the files that the browser requests on a second
 * visit. BENCH_SECONDS sets how long each page is measured.
 */
const seconds = Number(process.env['BENCH_SECONDS'] ?? 30);
const editions = {
  phone: process.env['BENCH_URL'] ?? 'http://localhost:4300',
  web: process.env['BENCH_WEB'] ?? '',
};
const aims: Record<string, number> = { 'start page': 600, 'live match': 60 };
const MOST_FILES = 10;
/**
 * Requests to these paths are calls of services. Any other path counts as a file.
 */
const SERVICE = /^\/(sportsbook|user-api|wallet-api|payment-api|site|_v3)\//;

interface Listed {
  id: number;
  sportsGroups: { id: number }[];
}

const browser = await chromium.launch({ executablePath: findBrowser() });
let misses = 0;
for (const [edition, url] of Object.entries(editions)) if (url) await measureEdition(edition, url);
await browser.close();
process.exit(misses ? 1 : 0);

async function measureEdition(edition: string, url: string): Promise<void> {
  const wire = await countedLine(Number(new URL(url).port));
  const address = (path: string) => (edition === 'phone' ? `${wire.url}/#${path}` : wire.url + path);
  const live = (await (await fetch(`${url}/sportsbook/_api/v1/offer/matches/?is_live=true`)).json()) as Listed[];
  const football = live.find(({ sportsGroups }) => sportsGroups[0]?.id === 5)!;
  const list = '/pl/zaklady-na-zywo/widok-pojedynczy/5/pilka-nozna';

  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, baseURL: wire.url });
  const page = await context.newPage();
  const open = async (path: string) => {
    // Two addresses that differ only after the "#" would not reload the page. The blank page in
    // between forces a full load.
    await page.goto('about:blank');
    await page.goto(address(path));
    // After 8 s, the page has loaded everything.
    await page.waitForTimeout(8_000);
  };
  const measure = async (name: string) => {
    // A copy, because the proxy goes on changing the same object.
    const before = { ...wire.sum };
    await page.waitForTimeout(seconds * 1_000);
    // Scales to a minute: 100 KB within 30 s become 100 * 60 / 30 = 200 KB.
    const perMinute = (kind: keyof typeof before) => ((wire.sum[kind] - before[kind]) * 60) / seconds;
    const size = Math.round(perMinute('live') / 1024);
    // Screens without an aim are printed but can't miss.
    const isMissed = size > (aims[name] ?? Infinity);
    if (isMissed) misses++;
    console.log(
      `${edition}, ${name}`.padEnd(34),
      `${`${size}`.padStart(5)} KB live, ${`${Math.round(perMinute('other') / 1024)}`.padStart(4)} KB else,`,
      `${Math.round(perMinute('requests'))} requests, ${Math.round(perMinute('preflights'))} preflights a minute`,
      isMissed ? `– aim ${aims[name]}` : '',
    );
  };

  await open('/pl');
  await measure('start page');
  // Empties the proxy's own array in place, so that only the files of the second visit are
  // counted. The first visit has already filled the cache.
  wire.files.length = 0;
  await open('/pl');
  console.log(`${edition}, second visit: ${wire.files.length} files asked for, aim below ${MOST_FILES}`);
  if (wire.files.length >= MOST_FILES) misses++;
  // Puts the match's id after the sport: for id 42, ".../5/pilka-nozna" becomes
  // ".../5/42/pilka-nozna/a-vs-b".
  await open(`${list.replace('/5/', `/5/${football.id}/`)}/a-vs-b`);
  await measure('live match');
  await open(list);
  await measure('live list');
  await page.locator('match-item .qv-odds:enabled').first().click();
  await open('/pl/regulamin');
  await measure('a selection in the betslip');
  await logInByRequest(page);
  await open('/pl/regulamin');
  await measure('logged in');
  await hide(page);
  await measure('logged in, hidden');
  await context.close();
  wire.close();
}

async function hide(page: Page): Promise<void> {
  await page.evaluate(() => {
    // The own property hides the browser's read-only one, so the page sees itself as hidden when
    // the events arrive.
    Object.defineProperty(document, 'hidden', { get: () => true });
    document.dispatchEvent(new Event('visibilitychange'));
    document.dispatchEvent(new Event('pause'));
  });
}

/** A proxy between page and server that counts every byte and every request. */
async function countedLine(port: number) {
  const sum = { live: 0, other: 0, requests: 0, preflights: 0 };
  const files: string[] = [];
  const server = createServer((client) => {
    const target = connect(port, 'localhost');
    // Belongs to one connection. Once a request for the live socket has passed, everything that
    // the server sends on this connection counts as live.
    let isLive = false;
    client.on('data', (chunk) => {
      for (const [, method, path = ''] of String(chunk).matchAll(/^(GET|POST|PUT|DELETE|OPTIONS) (\S+) HTTP\/1/gm)) {
        sum[method === 'OPTIONS' ? 'preflights' : 'requests']++;
        isLive ||= path.startsWith('/_v3/ws/');
        if (!SERVICE.test(path)) files.push(path);
      }
    });
    // Only data towards the page is added up, including the headers of the answers.
    target.on('data', (chunk) => (sum[isLive ? 'live' : 'other'] += chunk.length));
    client.pipe(target).pipe(client);
    // An error on either side closes both. Without a listener, the "error" event would end the
    // whole benchmark.
    for (const end of [client, target]) end.on('error', () => (client.destroy(), target.destroy()));
  }).listen(0);
  // Port 0 lets the system choose a free port, which is known only once the server listens.
  await once(server, 'listening');
  return { url: `http://localhost:${(server.address() as AddressInfo).port}`, sum, files, close: () => server.close() };
}

import { type Browser, chromium } from '@playwright/test';
import { findBrowser } from '../browser.mjs';

/**
 * Measures how soon the first odds on the start page can be tapped. The time is compared with that of a minimal
 * hand-written page, because the ratio hardly depends on the machine.
 */
const rounds = Number(process.env['BENCH_ROUNDS'] ?? 9);
const url = process.env['BENCH_URL'] ?? 'http://localhost:4300';
const phone = process.env['BENCH_PHONE'];
const web = process.env['BENCH_WEB'];
const networks = {
  'own network': { aim: 3.5, latency: 0, downloadThroughput: -1, uploadThroughput: -1 },
  '9 Mbit/s, 60 ms': { aim: 2.2, latency: 60, downloadThroughput: 9_000_000 / 8, uploadThroughput: 1_500_000 / 8 },
};
const aims = { longestTask: 200, kilobytes: 150, shift: 0.01 };

interface Start {
  drawn: number;
  usable: number;
  longestTask: number;
  shift: number;
  kilobytes: number;
}

/** A minimal page that shows odds: the app's style sheet and font, one request, and one line per match. */
const byHand = (
  head: string,
) => `<!doctype html><html lang="pl"><head>${head}</head><body class="qv"><main></main><script>
fetch('/sportsbook/_api/v1/offer/matches/top/live/?limit=15').then((answer) => answer.json()).then((matches) => {
  document.querySelector('main').innerHTML = matches.slice(0, 6).map((match) =>
    '<div class="qv-halves qv-match"><span>' + match.participants.home + '</span><div class="qv-cells">' +
    match.primaryMarkets[0].selections.map(({ rate }) => '<button class="qv-odds">' + rate.decimal + '</button>').join('') +
    '</div></div>').join('');
});</script></body></html>`;

const browser = await chromium.launch({ executablePath: findBrowser() });
const index = await (await fetch(url)).text();
const head =
  (index.match(/<link rel="stylesheet"[^>]*>/g) ?? []).join('') +
  '<link rel="preload" as="font" href="media/archivo-latin-wdth-normal.woff2" crossorigin>';
const pages: Record<string, string> = { 'by hand': `${url}/by-hand`, browser: url };
if (phone) pages['phone package'] = phone;
if (web) pages['web edition'] = web;

let misses = 0;
for (const [network, { aim, ...conditions }] of Object.entries(networks)) {
  const starts = Object.keys(pages).map((): Start[] => []);
  // The pages take turns, so that other work on the machine affects all of them alike.
  for (let round = 0; round < rounds; round++)
    for (const [at, address] of Object.values(pages).entries())
      starts[at]!.push(await start(browser, address, { offline: false, ...conditions }));
  console.log(`\n${network}                   drawn  usable  ratio  longest task  moves  KB`);
  const reference = median(starts[0]!, 'usable');
  for (const [at, name] of Object.keys(pages).entries()) {
    const all = starts[at]!;
    const ratio = median(all, 'usable') / reference;
    const [task, shift, size] = [median(all, 'longestTask'), median(all, 'shift'), median(all, 'kilobytes')];
    const row = [median(all, 'drawn'), median(all, 'usable')].map((ms) => `${Math.round(ms)}`.padStart(7)).join(' ');
    console.log(
      `${name.padEnd(30)} ${row}  ${ratio.toFixed(1).padStart(5)}  ${`${Math.round(task)}`.padStart(12)}  ${shift.toFixed(2)}  ${Math.round(size)}`,
    );
    const isMissed = ratio > aim || task > aims.longestTask || shift > aims.shift || size > aims.kilobytes;
    if (at > 0 && isMissed) misses++;
  }
  console.log(`aims: ratio ${aim}, task ${aims.longestTask} ms, ${aims.kilobytes} KB, nothing moves`);
}
await browser.close();
process.exit(misses ? 1 : 0);

async function start(
  from: Browser,
  address: string,
  conditions: { offline: boolean; latency: number; downloadThroughput: number; uploadThroughput: number },
): Promise<Start> {
  // A new context has an empty cache, so the page loads as on a first visit.
  const context = await from.newContext({ viewport: { width: 390, height: 844 } });
  const page = await context.newPage();
  if (address.endsWith('/by-hand'))
    await page.route(address, (route) => route.fulfill({ contentType: 'text/html', body: byHand(head) }));
  const devtools = await context.newCDPSession(page);
  await devtools.send('Network.enable');
  await devtools.send('Network.emulateNetworkConditions', conditions);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const code = new Set<string>();
  let bytes = 0;
  let isOver = false;
  devtools.on('Network.responseReceived', ({ requestId, type }) => {
    if (type === 'Script' || type === 'Stylesheet') code.add(requestId);
  });
  devtools.on('Network.dataReceived', ({ requestId, encodedDataLength }) => {
    if (code.has(requestId) && !isOver) bytes += encodedDataLength;
  });
  // The page reports its times through a binding. Playwright's own functions for waiting would inject a large script
  // and slow down the start.
  await devtools.send('Runtime.enable');
  await devtools.send('Runtime.addBinding', { name: 'tellBench' });
  const measured = new Promise<Omit<Start, 'kilobytes'>>((resolve) =>
    devtools.on('Runtime.bindingCalled', ({ payload }) => {
      if (payload === 'usable') isOver = true;
      else resolve(JSON.parse(payload) as Start);
    }),
  );
  await page.addInitScript(watchOdds, { origin: new URL(url).origin, isPhone: address.startsWith('file:') });
  await page.goto(address);
  const result = { ...(await measured), kilobytes: bytes / 1000 };
  await context.close();
  return result;
}

/** Runs in the page, and reports when its first odds are drawn and when they can be tapped. */
function watchOdds({ origin, isPhone }: { origin: string; isPhone: boolean }): void {
  const tell = (text: string) => (globalThis as unknown as { tellBench(text: string): void }).tellBench(text);
  if (isPhone) {
    Object.defineProperty(globalThis, 'quorvaInstallation', { get: () => ({ origin }), set: () => undefined });
    Object.assign(globalThis, { quorvaBridge: { device: { id: 'phone', model: 'Phone', platform: 'Android' } } });
    addEventListener('load', () => document.dispatchEvent(new Event('deviceready')));
  }
  const seen = { drawn: 0, usable: 0, longestTask: 0, shift: 0 };
  new PerformanceObserver((list) => {
    for (const { startTime, duration } of list.getEntries())
      if (!seen.usable || startTime < seen.usable) seen.longestTask = Math.max(seen.longestTask, duration);
  }).observe({ type: 'longtask', buffered: true });
  new PerformanceObserver((list) => {
    for (const entry of list.getEntries())
      if (seen.drawn) seen.shift += (entry as PerformanceEntry & { value: number }).value;
  }).observe({ type: 'layout-shift', buffered: true });
  const look = () => {
    const all = [...document.querySelectorAll('.qv-odds')].filter(({ textContent }) => /\d/.test(textContent));
    if (all.length) seen.drawn ||= performance.now();
    const isUsable = (odds: Element) => {
      const { x, y, width, height } = odds.getBoundingClientRect();
      // The odds are invisible until their font has loaded.
      const isShown = document.fonts.check('1em "Archivo Variable"', odds.textContent);
      return isShown && odds.contains(document.elementFromPoint(x + width / 2, y + height / 2));
    };
    // One usable odds button is enough. It needn't be the first match's, because that match may be suspended.
    if (all.some((odds) => odds.matches(':enabled') && isUsable(odds))) {
      seen.usable = performance.now();
      tell('usable');
      // Keeps recording layout shifts for 2 s, because parts of the page that load late may move the odds buttons.
      setTimeout(() => tell(JSON.stringify(seen)), 2000);
      return;
    }
    requestAnimationFrame(look);
  };
  requestAnimationFrame(look);
}

function median(starts: readonly Start[], of: keyof Start): number {
  return starts.map((one) => one[of]).sort((a, b) => a - b)[Math.floor(starts.length / 2)]!;
}

import { type CDPSession, type Page, chromium } from '@playwright/test';
import { findBrowser } from '../browser.mjs';

/**
 * Measures how fast the page of the match with the most markets opens and scrolls on a slow processor. `timeAim` is the
 * longest time allowed until the first odds, in ms.
 */
const timeAim = 400;
const rounds = Number(process.env['BENCH_ROUNDS'] ?? 5);
const url = process.env['BENCH_URL'] ?? 'http://localhost:4300';

interface Match {
  id: number;
  marketsCount: number;
  livescoreproId?: number;
  participants: { home: string };
  sportsGroups: { id: number; label: string }[];
}

const offer = `${url}/sportsbook/_api/v1/offer/matches`;
const matches = (await (await fetch(`${offer}/?is_live=false`)).json()) as Match[];
const match = matches.reduce((most, one) => (one.marketsCount > most.marketsCount ? one : most));
const { sportsGroups: groups } = match;
const league = [...groups.map(({ id }) => id), ...groups.map(({ label }) => label)].join('/');

const browser = await chromium.launch({ executablePath: findBrowser() });
const times: number[] = [];
const lost = { 'at rest': [] as number[], 'live, 200 changes/s': [] as number[] };
for (let round = 0; round < rounds; round++) {
  const { page, devtools } = await openApp(`zaklady-bukmacherskie/${league}`);
  const row = page.locator('match-item', { hasText: match.participants.home }).locator('.to-match').first();
  times.push(await timeToOpen(page, () => row.click()));
  lost['at rest'].push(await scroll(page, devtools));
  await page.close();
}
await control('match', { id: match.id, start: true });
for (let round = 0; round < rounds; round++) {
  const { page, devtools } = await openApp(`zaklady-na-zywo/conference/${match.id}`);
  await control('flood', { perSecond: 200, seconds: 20, sport: groups[0]!.id });
  lost['live, 200 changes/s'].push(await scroll(page, devtools));
  await page.close();
}
const picture = { shown: [] as number[], without: [] as number[] };
for (let round = 0; round < rounds; round++) {
  // Picks the match that started last, because it has the most time left to play.
  const live = (await (await fetch(`${offer}/?is_live=true&sports_groups_ids=5`)).json()) as Match[];
  const untracked = live.findLast(({ livescoreproId, id }) => !livescoreproId && id !== match.id)!;
  const { page } = await openApp(`zaklady-na-zywo/conference/${untracked.id}`);
  const turns = [
    ['Wizualizacja', 'shown'],
    ['Wynik', 'without'],
  ] as const;
  for (const [slide, name] of round % 2 ? turns : turns.toReversed()) {
    await page.getByRole('button', { name: slide }).click();
    await page.waitForTimeout(2000);
    await noteFrames(page);
    await page.waitForTimeout(6000);
    picture[name].push(await lostFrames(page));
  }
  await page.close();
}
await browser.close();

const median = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)]!;
const opening = median(times);
console.log(`${match.marketsCount} markets: first odds ${Math.round(opening)} ms after the answer (aim ${timeAim})`);
for (const [name, values] of Object.entries(lost)) {
  console.log(
    `scrolling ${name}: ${median(values).toFixed(1)} % of frames lost (all: ${values.map((v) => v.toFixed(1)).join(', ')})`,
  );
}
for (const [name, values] of Object.entries(picture)) {
  console.log(
    `own picture ${name}: ${median(values).toFixed(1)} % of frames lost (all: ${values.map((v) => v.toFixed(1)).join(', ')})`,
  );
}
process.exit(opening > timeAim ? 1 : 0);

async function openApp(address: string) {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, hasTouch: true, bypassCSP: true });
  const devtools = await page.context().newCDPSession(page);
  await page.goto(`${url}/#/pl/${address}`);
  await page.locator('.qv-odds').first().waitFor();
  // Waits until the app has finished starting. Its start isn't measured.
  await page.waitForTimeout(4000);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  return { page, devtools };
}

async function control(call: string, body: object): Promise<void> {
  const headers = { 'content-type': 'application/json' };
  await fetch(`${url}/control/${call}`, { method: 'POST', headers, body: JSON.stringify(body) });
}

async function timeToOpen(page: Page, open: () => Promise<void>): Promise<number> {
  await page.evaluate(() => {
    const observer = new MutationObserver(() => {
      const odds = document.querySelector('market-item .qv-odds');
      if (!/\d/.test(odds?.textContent ?? '')) return;
      observer.disconnect();
      // This attribute makes the browser report when it has painted the element.
      odds!.setAttribute('elementtiming', 'odds');
    });
    observer.observe(document, { childList: true, subtree: true, characterData: true });
    new PerformanceObserver((list) => {
      Object.assign(window, { oddsShown: list.getEntries()[0]!.startTime });
    }).observe({ type: 'element' });
  });
  await open();
  const shown = await (await page.waitForFunction<number>('window.oddsShown')).jsonValue();
  const answered = await page.evaluate(
    () =>
      performance.getEntriesByType('resource').find(({ name }) => name.includes('/full/')) as PerformanceResourceTiming,
  );
  return shown - answered.responseEnd;
}

async function openLongestGroup(page: Page): Promise<void> {
  const heights: number[] = [];
  const tabs = page.locator('markets-group-tab button');
  for (const tab of await tabs.all()) {
    await tab.click();
    heights.push(await page.evaluate(() => document.documentElement.scrollHeight));
  }
  await tabs.nth(heights.indexOf(Math.max(...heights))).click();
  await page.waitForTimeout(1000);
}

/**
 * Scrolls through the longest group of markets and back at 2,000 pixels a second. Returns the share of lost frames, in
 * percent.
 */
async function scroll(page: Page, devtools: CDPSession): Promise<number> {
  await openLongestGroup(page);
  await noteFrames(page);
  for (const yDistance of [-4000, 4000]) {
    await devtools.send('Input.synthesizeScrollGesture', {
      x: 195,
      y: 500,
      yDistance,
      speed: 2000,
      gestureSourceType: 'mouse',
    });
  }
  return lostFrames(page);
}

async function noteFrames(page: Page): Promise<void> {
  await page.evaluate(() => {
    const frames: number[] = [];
    const note = (now: number) => {
      frames.push(now);
      requestAnimationFrame(note);
    };
    requestAnimationFrame(note);
    Object.assign(window, { frames });
  });
}

/** Share of frames lost since `noteFrames` was called, in percent. */
function lostFrames(page: Page): Promise<number> {
  return page.evaluate(() => {
    const { frames } = window as unknown as { frames: number[] };
    const expected = (frames.at(-1)! - frames[0]!) / (1000 / 60);
    return Math.max(0, 1 - (frames.length - 1) / expected) * 100;
  });
}

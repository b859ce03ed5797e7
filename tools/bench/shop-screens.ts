import type { Page } from '@playwright/test';
import { STEPS_OF_HOUR, memoryOf, startLongRun } from '../lib/long-run.ts';

/**
 * Checks that the shops' display screens move smoothly, and still show the right matches after a simulated week.
 * BENCH_HOURS shortens the week, and E2E_BUILD can name a folder with a finished build.
 */
const hours = Number(process.env['BENCH_HOURS'] ?? 168);
const measuredTime = 20_000;
/** Duration of a frame, in ms. A script that takes longer makes the screen lose a frame. */
const frame = 1000 / 60;
const scriptAim = 0.05;
const screens = {
  main: '/en',
  conference: '/en/2',
  tracker: '/en/3?minutesToShift=5&right=matchMarkets&bottom=informationBar',
};

const run = await startLongRun('tv');
const { browser, url } = run;
const failures: string[] = [];

for (const [name, path] of Object.entries(screens)) await measureMotion(name, path);
await runFor(hours);
await run.end();
if (failures.length) console.log(`\n${failures.join('\n')}`);
process.exit(failures.length ? 1 : 0);

async function measureMotion(name: string, path: string): Promise<void> {
  const page = await browser.newPage({ viewport: { width: 1920, height: 1080 } });
  await page.goto(url + path);
  await page.waitForTimeout(5000);
  await browser.startTracing(page, { categories: ['devtools.timeline'] });
  await page.waitForTimeout(measuredTime);
  const trace = JSON.parse((await browser.stopTracing()).toString()) as {
    traceEvents: { name: string; ph: string; dur?: number; tdur?: number; ts: number }[];
  };
  // A script's time already includes the scripts that it calls, so those aren't added again.
  const scripts = trace.traceEvents
    .filter(({ name, ph }) => ph === 'X' && /^(FunctionCall|RunMicrotasks|EvaluateScript)$/.test(name))
    .sort((a, b) => a.ts - b.ts);
  let end = 0;
  const times = scripts.flatMap(({ ts, dur = 0, tdur = dur }) => {
    if (ts < end) return [];
    end = ts + dur;
    // `tdur` is the script's processor time, in microseconds. It leaves out the time of other programs.
    return tdur / 1000;
  });
  const share = times.reduce((sum, time) => sum + time, 0) / measuredTime;
  const lost = times.filter((time) => time > frame).length;
  console.log(`${name}: script ${(100 * share).toFixed(1)} % of the time, ${lost} scripts longer than a frame`);
  if (lost || share > scriptAim) failures.push(`${name} doesn't move evenly`);
  await page.close();
}

async function runFor(hours: number): Promise<void> {
  const pages = await Promise.all(
    Object.entries(screens).map(async ([name, path]) => {
      const page = await run.newPage({ width: 1920, height: 1080 });
      page.on('pageerror', (error) => failures.push(`${name}: ${error.message}`));
      await page.goto(url + path);
      return { name, page };
    }),
  );
  const look = async (hour: string) => {
    const memory = await Promise.all(pages.map(({ page }) => memoryOf(page)));
    const wrong = await Promise.all(pages.map(async ({ name, page }) => ((await isRight(name, page)) ? [] : name)));
    for (const name of wrong.flat()) failures.push(`${hour}: ${name} is wrong`);
    console.log(`${hour}: ${memory.map((size, index) => `${pages[index]!.name} ${size.toFixed(1)} MB`).join(', ')}`);
    return memory;
  };

  // Memory of each page at the first check, for comparison with the last one. The first check comes late, because the
  // browser needs a while to compile all scripts.
  let before: number[] | undefined;
  for (let hour = 1; hour <= hours; hour++) {
    await run.pass(STEPS_OF_HOUR);
    if (hour % 6 === 0 || hour === hours) {
      const memory = await look(`hour ${hour}`);
      before ??= memory;
    }
  }
  await Promise.all(pages.map(({ page }) => page.context().setOffline(true)));
  await run.pass(STEPS_OF_HOUR / 2);
  await Promise.all(pages.map(({ page }) => page.context().setOffline(false)));
  await run.pass(3);
  const after = await look('after half an hour without a network');
  after.forEach((size, index) => {
    if (size > 1.3 * before![index]! + 2) failures.push(`${pages[index]!.name} has grown`);
  });
}

/**
 * Whether the screen shows the current live matches, as many as fit on it. The screen gets a few seconds to catch up
 * with live updates.
 */
async function isRight(name: string, page: Page): Promise<boolean> {
  for (let attempt = 0; attempt < 20; attempt++) {
    await page.waitForTimeout(250);
    const live = await run.liveMatches();
    if (name === 'tracker') {
      const tracker = await page.locator('visualizations').allTextContents();
      if (live.some(({ participants: { home } }) => tracker.join().includes(home))) return true;
      continue;
    }
    const wanted = new Set(live.map(({ participants: { home, away } }) => `${home} - ${away}`));
    const list = name === 'main' ? 'tv-live-now' : 'tv-matches-group';
    const shown = new Set(await page.locator(`${list} .names`).allTextContents());
    const room = name === 'main' ? 5 : Infinity;
    if ([...shown].every((names) => wanted.has(names)) && shown.size === Math.min(room, wanted.size)) return true;
  }
  return false;
}

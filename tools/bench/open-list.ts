/*
 * Opens the football list once, then in each round goes to the home page and measures, inside the
 * page, how long the list's first odds take to return after a "backbutton" event. All rounds share
 * one page, so each one starts from the list that the previous one reopened. The result is only
 * printed: a missed aim leaves the exit code alone.
 */
import { chromium } from '@playwright/test';
import { findBrowser } from '../browser.mjs';

/**
 * Target time from pressing the back button to the first odds in the list of all football matches, in ms. The processor
 * runs at a quarter of its speed.
 */
const aim = 300;
const rounds = Number(process.env['BENCH_ROUNDS'] ?? 9);
const url = process.env['BENCH_URL'] ?? 'http://localhost:4300';
const football = '/pl/zaklady-bukmacherskie/5/5/5/pilka nozna/wszystkie/mecze';

const browser = await chromium.launch({ executablePath: findBrowser() });
const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
await page.goto(`${url}/#${football}`);
const odds = page.locator('pre-matches-list .qv-odds');
await odds.first().waitFor();
const matches = await page.evaluate(async (address) => {
  const answer = await fetch(address);
  return ((await answer.json()) as unknown[]).length;
}, '/sportsbook/_api/v1/offer/matches/?is_live=false&sports_groups_ids=5');

const devtools = await page.context().newCDPSession(page);
const times: number[] = [];
for (let round = 0; round < rounds; round++) {
  await page.locator('mobile-menu-bottom a').first().click();
  await page.locator('page-home .qv-odds').first().waitFor();
  await page.waitForTimeout(1000);
  // Only the way back is slowed down. The rate returns to 1 after each measurement, so the next
  // trip to the home page runs at full speed.
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  times.push(
    await page.evaluate(
      () =>
        new Promise<number>((resolve) => {
          const start = performance.now();
          const observer = new MutationObserver(() => {
            if (!/\d/.test(document.querySelector('pre-matches-list .qv-odds')?.textContent ?? '')) return;
            observer.disconnect();
            // The timeout is set within a frame callback, so it fires after that callback and the
            // measured time reaches beyond the mere change of the document.
            requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - start)));
          });
          observer.observe(document, { childList: true, subtree: true, characterData: true });
          document.dispatchEvent(new Event('backbutton'));
        }),
    ),
  );
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
}
await browser.close();

/**
 * With 9 rounds this takes index 4, the middle one. An even number of rounds gives the upper of
 * the two middle times.
 */
const median = times.toSorted((a, b) => a - b)[Math.floor(rounds / 2)]!;
console.log(
  `${matches} matches: first odds ${Math.round(median)} ms after the press (median of ${rounds}, aim ${aim})`,
);
console.log(times.map(Math.round).join(' '));

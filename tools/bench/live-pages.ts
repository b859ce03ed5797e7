import type { Page } from '@playwright/test';
import { type LongRun, STEPS_OF_HOUR, memoryOf, startLongRun } from '../lib/long-run.ts';

/**
 * Checks that memory use doesn't grow on devices that are never restarted. The live list stays open for BENCH_HOURS of
 * simulated time. Then a match is opened BENCH_ROUNDS times.
 */
const hours = Number(process.env['BENCH_HOURS'] ?? 10);
const rounds = Number(process.env['BENCH_ROUNDS'] ?? 200);
/**
 * By how many MB the heap may grow before this counts as a leak. Some growth is normal, because the heap also varies
 * with the size of the offer.
 */
const allowedGrowth = 1;
/**
 * Turns off the browser's just-in-time compilers. Their output takes memory, too, and would keep growing for hundreds
 * of rounds.
 */
const noCompiling = '--js-flags=--no-sparkplug --no-maglev --no-turbofan';
const roundsOfLook = 40;
const liveList = '/pl/zaklady-na-zywo';
const devices = [
  { name: 'phone', edition: 'browser', path: `/#${liveList}`, viewport: { width: 390, height: 844 } },
  {
    name: 'terminal',
    edition: 'terminal',
    path: `${liveList}/widok-pojedynczy/5/pilka-nozna`,
    viewport: { width: 1080, height: 1920 },
  },
] as const;

const failures: string[] = [];
await Promise.all(devices.map(measure));
if (failures.length) console.log(`\n${failures.join('\n')}`);
process.exit(failures.length ? 1 : 0);

async function measure({ name, edition, path, viewport }: (typeof devices)[number]): Promise<void> {
  const run = await startLongRun(edition, [noCompiling]);
  /**
   * Calls `turn` repeatedly and measures the memory after each call. The last measurement must not be much larger than
   * the first.
   */
  const staysFlat = async (page: Page, what: string, looks: number, turn: () => Promise<void>) => {
    const sizes: number[] = [];
    while (sizes.length < looks) {
      await turn();
      await page.waitForTimeout(1000);
      sizes.push(await memoryOf(page));
    }
    console.log(`${name}, ${what}: ${sizes.map((size) => size.toFixed(1)).join(' ')} MB`);
    if (sizes.at(-1)! > sizes[0]! + allowedGrowth) failures.push(`${name} has grown, ${what}`);
  };
  try {
    const page = await run.newPage(viewport);
    page.on('pageerror', (error) => failures.push(`${name}: ${error.message}`));
    await page.goto(run.url + path);
    await page.locator('match-item').first().waitFor();
    await staysFlat(page, 'hour by hour', hours, () => run.pass(STEPS_OF_HOUR));
    if (!(await showsWhatIsPlayed(run, page))) failures.push(`${name} shows matches that aren't played`);
    await staysFlat(page, `every ${roundsOfLook} rounds`, rounds / roundsOfLook, async () => {
      for (let round = 0; round < roundsOfLook; round++) await visitMatch(run, page, round);
      await run.pass(1);
    });
  } catch (error) {
    failures.push(`${name}: ${String(error)}`);
  } finally {
    await run.end();
  }
}

async function showsWhatIsPlayed(run: LongRun, page: Page): Promise<boolean> {
  const playing = new Set((await run.liveMatches()).map(({ participants }) => participants.home));
  const shown = await page
    .locator('match-item')
    .evaluateAll((rows) => rows.map((row) => row.querySelector('.qv-side span')!.textContent));
  return shown.length > 0 && shown.every((home) => playing.has(home));
}

/**
 * Opens a match and its tracker, and goes back. Dispatches clicks, because the app ignores real taps for a moment after
 * each change.
 */
async function visitMatch(run: LongRun, page: Page, round: number): Promise<void> {
  const tracked = (await run.liveMatches()).filter(({ livescoreproId }) => livescoreproId);
  const homes = tracked.map(({ participants }) => participants.home);
  await page.locator('match-item').first().waitFor();
  const links = page.locator('match-item a.to-match');
  const texts = await links.allTextContents();
  const withTracker = texts.flatMap((text, index) => (homes.some((home) => text.includes(home)) ? index : []));
  await links.nth(withTracker[round % withTracker.length] ?? 0).dispatchEvent('click');
  await page.getByRole('button', { name: 'Wizualizacja' }).dispatchEvent('click');
  await page.locator('visualizations-common > *').first().waitFor();
  await page.evaluate(() => history.back());
}

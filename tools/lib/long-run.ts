import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { type Page, type ViewportSize, chromium } from '@playwright/test';
import { OperatorControl } from '../../e2e/support/operator-control.ts';
import type { Match } from '../../src/records/match.model.ts';
import { findBrowser } from '../browser.mjs';
import { freePorts } from './ports.ts';
import { runNode, startOperator } from './processes.ts';

/**
 * How far one step advances the simulation, in ms. A simulated match lasts about ten minutes, which is three or four
 * steps.
 */
const STEP = 3 * 60_000;
export const STEPS_OF_HOUR = 20;

export type LongRun = Awaited<ReturnType<typeof startLongRun>>;

/**
 * Starts an edition for benchmarks that simulate hours within minutes. E2E_BUILD can name a folder with a finished
 * build.
 */
export async function startLongRun(edition: 'browser' | 'terminal' | 'tv', browserArgs: string[] = []) {
  const folder = await mkdtemp(join(tmpdir(), 'long-run-'));
  const build = process.env['E2E_BUILD'] ?? folder;
  if (build === folder)
    await runNode(['tools/build.ts', '--out', folder, '--only', edition], { stdio: ['ignore', 'ignore', 'inherit'] });
  const operator = await startOperator(await freePorts(2), '--app', `${build}/${edition}`);
  const control = new OperatorControl(operator.url);
  const browser = await chromium.launch({ executablePath: findBrowser(), args: browserArgs });
  const pages: Page[] = [];

  return {
    url: operator.url,
    browser,
    /**
     * Stops the stand-in server's clock, and opens a page whose clock shows the same time. `pass` moves both forward
     * together.
     */
    async newPage(viewport: ViewportSize): Promise<Page> {
      const { now } = await control.holdTime();
      const page = await (await browser.newContext({ viewport })).newPage();
      await page.clock.install({ time: now });
      pages.push(page);
      return page;
    },
    async pass(steps: number): Promise<void> {
      for (let count = 0; count < steps; count++) {
        await control.stepTime(STEP);
        await Promise.all(pages.map((page) => page.clock.fastForward(STEP)));
        await wait(100);
      }
    },
    async liveMatches(): Promise<Match[]> {
      return (await (await fetch(`${operator.url}/sportsbook/_api/v1/offer/matches/?is_live=true`)).json()) as Match[];
    },
    async end(): Promise<void> {
      await browser.close();
      operator.stop();
      await rm(folder, { recursive: true, force: true });
    },
  };
}

/** Size of the page's heap after a garbage collection, in MB. */
export async function memoryOf(page: Page): Promise<number> {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await devtools.send('Runtime.getHeapUsage');
  await devtools.detach();
  return usedSize / 1e6;
}

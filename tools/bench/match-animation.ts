import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from '@playwright/test';
import { findBrowser } from '../browser.mjs';
import { freePorts } from '../lib/ports.ts';
import { ng, runNode, startOperator, uncached } from '../lib/processes.ts';

/**
 * The app's own pictures of matches on a phone's screen, processor four times slower: what a frame costs, in the rain
 * with its 500 particles too, and what 50 openings and closings leave in memory.
 */
const seconds = 6;
const folder = await mkdtemp(join(tmpdir(), 'bench-animation-'));
await runNode(ng('build', '--configuration', 'browser,match-animation', '--output-path', folder), {
  env: uncached,
  stdio: ['ignore', 'ignore', 'inherit'],
});
const server = await startOperator(await freePorts(2), '--app', `${folder}/browser`);
const browser = await chromium.launch({ executablePath: findBrowser() });
const tab = await browser.newPage({ viewport: { width: 390, height: 844 }, deviceScaleFactor: 2 });
tab.on('pageerror', (error) => console.error(error));
await tab.goto(server.url);
const devtools = await tab.context().newCDPSession(tab);
await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });

const press = (name: string) => tab.getByRole('button', { name, exact: true }).click();
const metric = async (name: string): Promise<number> => {
  const { metrics } = await devtools.send('Performance.getMetrics');
  return metrics.find((one) => one.name === name)!.value;
};
const countFrames = () =>
  tab.evaluate(
    (ms) =>
      new Promise<number>((resolve) => {
        const start = performance.now();
        let frames = 0;
        const next = (now: number) => {
          if (now - start >= ms) return resolve(frames);
          frames++;
          requestAnimationFrame(next);
        };
        requestAnimationFrame(next);
      }),
    seconds * 1000,
  );

const figures: Record<string, object> = {};
for (const [sport, event] of [
  // What the machine itself loses: a picture that stands still below the page's edge.
  ['football', undefined],
  ['football', 'attack'],
  ['football', 'goal'],
  ['tennis', 'rain_delay'],
  ['volleyball', 'point'],
  ['basketball', 'two_points'],
] as const) {
  await press(sport);
  if (event) await press(event);
  await tab.evaluate((top) => (document.body.style.paddingTop = top), event ? '' : '200vh');
  await tab.waitForTimeout(5000);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const before = [await metric('ScriptDuration'), await metric('TaskDuration')] as const;
  const frames = await countFrames();
  const script = (await metric('ScriptDuration')) - before[0];
  const all = (await metric('TaskDuration')) - before[1];
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  figures[event ? `${sport}, ${event}` : 'out of sight'] = {
    'script a frame, ms': Number(((script * 1000) / frames).toFixed(2)),
    'all main-thread work, ms': Number(((all * 1000) / frames).toFixed(2)),
    'frames lost, %': Number(Math.max(0, 100 - (frames / (60 * seconds)) * 100).toFixed(1)),
  };
}
console.table(figures);

const openings = async (count: number): Promise<number> => {
  for (let i = 0; i < count; i++) {
    await press(i % 2 ? 'football' : 'tennis');
    await tab.waitForTimeout(150);
  }
  await devtools.send('HeapProfiler.collectGarbage');
  return metric('JSHeapUsedSize');
};
const before = await openings(10);
const after = await openings(50);
console.log(`Memory after 50 more openings: ${((after - before) / 1024).toFixed(0)} KB more`);
await browser.close();
server.stop();
await rm(folder, { recursive: true });

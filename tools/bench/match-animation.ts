import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from '@playwright/test';
import { findBrowser } from '../browser.mjs';
import { freePorts } from '../lib/ports.ts';
import { ng, runNode, startOperator, uncached } from '../lib/processes.ts';

/**
 * Measures the app's own match animations on a phone's screen: the cost of a frame, and the memory still in use after
 * 50 openings.
 *
 * A busy machine drops frames by itself. So each measurement of an animation is paired with one of an empty canvas, and
 * only the pairs in which the empty canvas dropped the fewest frames are used.
 */
const calmTurns = 8;
const mostTurns = 30;
const seconds = 1;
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
/**
 * Shows an empty canvas of the animation's size, for comparison. It pushes the animation off the screen, which pauses
 * the animation.
 */
const showEmptyCanvas = () =>
  tab.evaluate(() => {
    const { width, height } = document.querySelector('canvas')!;
    const canvas = document.createElement('canvas');
    Object.assign(canvas, { id: 'yardstick', width, height });
    canvas.style.cssText = `display: block; width: 100%; margin-bottom: 200vh`;
    document.body.prepend(canvas);
    const pen = canvas.getContext('2d', { alpha: false })!;
    const next = (now: number) => {
      if (!canvas.isConnected) return;
      pen.fillStyle = `rgb(0 0 ${Math.round(now) % 99})`;
      pen.fillRect(0, 0, width, height);
      requestAnimationFrame(next);
    };
    requestAnimationFrame(next);
  });
const removeEmptyCanvas = () => tab.evaluate(() => document.getElementById('yardstick')!.remove());

interface Cost {
  script: number;
  work: number;
  lost: number;
}

async function measure(): Promise<Cost> {
  await tab.waitForTimeout(300);
  const before = [await metric('ScriptDuration'), await metric('TaskDuration')] as const;
  const frames = await countFrames();
  const script = (await metric('ScriptDuration')) - before[0];
  const work = (await metric('TaskDuration')) - before[1];
  const lost = Math.max(0, 100 - (frames / (60 * seconds)) * 100);
  return { script: (script * 1000) / frames, work: (work * 1000) / frames, lost };
}

async function measureEmptyCanvas(): Promise<Cost> {
  await showEmptyCanvas();
  const cost = await measure();
  await removeEmptyCanvas();
  return cost;
}

async function compare(): Promise<{ picture: Cost; empty: Cost }[]> {
  const turns: { picture: Cost; empty: Cost }[] = [];
  const isCalm = ({ empty }: { empty: Cost }) => empty.lost < 2;
  let before = await measureEmptyCanvas();
  while (turns.length < mostTurns && turns.filter(isCalm).length < calmTurns) {
    const picture = await measure();
    const after = await measureEmptyCanvas();
    turns.push({ picture, empty: after.lost > before.lost ? after : before });
    before = after;
  }
  return turns.sort((one, other) => one.empty.lost - other.empty.lost).slice(0, calmTurns);
}

/** The median, which a single slow measurement doesn't distort. */
const middle = (values: readonly number[]): number =>
  Number(values.toSorted((one, other) => one - other)[values.length >> 1]!.toFixed(1));

const figures: Record<string, object> = {};
for (const [sport, event] of [
  ['football', 'attack'],
  ['football', 'goal'],
  ['tennis', 'rain_delay'],
  ['volleyball', 'point'],
  ['basketball', 'two_points'],
] as const) {
  await press(sport);
  await press(event);
  // The number of particles grows for 5 seconds.
  await tab.waitForTimeout(5000);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const turns = await compare();
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  figures[`${sport}, ${event}`] = {
    'script a frame, ms': middle(turns.map(({ picture }) => picture.script)),
    'all main-thread work, ms': middle(turns.map(({ picture }) => picture.work)),
    'empty canvas, ms': middle(turns.map(({ empty }) => empty.work)),
    'frames lost, %': middle(turns.map(({ picture }) => picture.lost)),
    'empty canvas, %': middle(turns.map(({ empty }) => empty.lost)),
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

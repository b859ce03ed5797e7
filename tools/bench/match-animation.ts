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
 *
 * A machine that has other work or no graphics card loses frames by itself. So each picture takes turns with an empty
 * canvas of its size, which is the yardstick: only what it loses beyond that is the picture's own fault.
 */
const rounds = 4;
const seconds = 2;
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
/** The picture stands still below the page's edge while the empty canvas is there. */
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

const round = (value: number, digits: number): number => Number(value.toFixed(digits));

class Cost {
  private frames = 0;
  private script = 0;
  private all = 0;

  async measure(): Promise<void> {
    await tab.waitForTimeout(300);
    const before = [await metric('ScriptDuration'), await metric('TaskDuration')] as const;
    this.frames += await countFrames();
    this.script += (await metric('ScriptDuration')) - before[0];
    this.all += (await metric('TaskDuration')) - before[1];
  }

  get scriptPerFrame(): number {
    return round((this.script * 1000) / this.frames, 2);
  }
  get workPerFrame(): number {
    return round((this.all * 1000) / this.frames, 2);
  }
  get lost(): number {
    return round(Math.max(0, 100 - (this.frames / (60 * seconds * rounds)) * 100), 1);
  }
}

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
  // Until as many particles fly as ever will.
  await tab.waitForTimeout(5000);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const picture = new Cost();
  const yardstick = new Cost();
  for (let turn = 0; turn < rounds; turn++) {
    await picture.measure();
    await showEmptyCanvas();
    await yardstick.measure();
    await removeEmptyCanvas();
  }
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  figures[`${sport}, ${event}`] = {
    'script a frame, ms': picture.scriptPerFrame,
    'all main-thread work, ms': picture.workPerFrame,
    'empty canvas, ms': yardstick.workPerFrame,
    'frames lost, %': picture.lost,
    'empty canvas, %': yardstick.lost,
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

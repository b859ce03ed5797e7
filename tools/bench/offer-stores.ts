import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type CDPSession, type Page, chromium } from '@playwright/test';
import { findBrowser } from '../browser.mjs';
import { freePorts } from '../lib/ports.ts';
import { runNode, startOperator } from '../lib/processes.ts';

/**
 * Measures the stores of the offer on a slow device. At 1,000 changed odds a second, no task should take over 50 ms,
 * and every change should be in the next frame. Closed pages should leave nothing in memory.
 */
const rounds = Number(process.env['BENCH_ROUNDS'] ?? 5);
const perSecond = 1000;
const seconds = 10;
const pages = 100;

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  ts: number;
  /** Processor time of this trace event, in microseconds. */
  tdur?: number;
  args: Record<string, unknown>;
}

const folder = await mkdtemp(join(tmpdir(), 'bench-stores-'));
await runNode(['tools/build.ts', '--only', 'bench', '--out', folder], { stdio: ['ignore', 'ignore', 'inherit'] });
const server = await startOperator(await freePorts(2), '--app', `${folder}/bench`);
const loads: Record<string, number>[] = [];
for (let round = 0; round < rounds; round++) loads.push(await measure());
server.stop();
await rm(folder, { recursive: true });

const names = Object.keys(loads[0]!);
console.table(Object.fromEntries(names.map((name) => [name, median(loads.map((load) => load[name]!))])));

async function measure(): Promise<Record<string, number>> {
  const browser = await chromium.launch({ executablePath: findBrowser() });
  const tab = await browser.newPage({ viewport: { width: 390, height: 844 } });
  tab.on('pageerror', (error) => console.error(error));
  await tab.goto(`${server.url}/?page=stores`);
  await tab.waitForFunction('window.bench');
  const devtools = await tab.context().newCDPSession(tab);
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  await tab.evaluate('bench.open()');

  let late = 0;
  const before = await metrics(devtools);
  const flood = await longest(tab, async () => {
    late = await tab.evaluate<number>(`bench.flood(${perSecond}, ${seconds})`);
  });
  const after = await metrics(devtools);
  await tab.evaluate('bench.hide()');
  const comeBack = await longest(tab, () => tab.evaluate('bench.show()'));

  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  await tab.evaluate('bench.changePages(4)');
  const heapBefore = await heap(devtools);
  await tab.evaluate(`bench.changePages(${pages})`);
  const heapAfter = await heap(devtools);
  await browser.close();
  return {
    'main thread busy, %': rounded(((after['TaskDuration']! - before['TaskDuration']!) / seconds) * 100),
    'longest script, ms': flood.script,
    'longest task, drawing included, ms': flood.task,
    'changes later than the next frame': late,
    'return from the background: longest script, ms': comeBack.script,
    'return from the background: longest task, ms': comeBack.task,
    [`memory more after ${pages} pages, MB`]: rounded(heapAfter - heapBefore),
  };
}

/**
 * Duration of the longest script and the longest task while `work` runs, in ms. Only the processor time of the page's
 * main thread counts, not that of other programs.
 */
async function longest(tab: Page, work: () => Promise<unknown>): Promise<{ script: number; task: number }> {
  const browser = tab.context().browser()!;
  const categories = ['toplevel', 'devtools.timeline', 'blink.user_timing', '__metadata'];
  await browser.startTracing(tab, { categories });
  await work();
  const { traceEvents } = JSON.parse((await browser.stopTracing()).toString()) as { traceEvents: TraceEvent[] };
  const main = traceEvents.filter(({ name, args }) => name === 'thread_name' && args['name'] === 'CrRendererMain');
  const start = traceEvents.find(({ name }) => name === 'start')!.ts;
  const events = traceEvents.filter(
    ({ pid, tid, ts }) => ts > start && main.some((one) => one.pid === pid && one.tid === tid),
  );
  const of = (kind: string) =>
    events.reduce((most, { name, tdur = 0 }) => (name.endsWith(kind) ? Math.max(most, tdur / 1000) : most), 0);
  return { script: rounded(of('FunctionCall')), task: rounded(of('RunTask')) };
}

async function metrics(devtools: CDPSession): Promise<Record<string, number>> {
  const { metrics } = await devtools.send('Performance.getMetrics');
  return Object.fromEntries(metrics.map(({ name, value }) => [name, value]));
}

async function heap(devtools: CDPSession): Promise<number> {
  // The lists and odds buttons of a closed page stay in memory for up to 10 s.
  await new Promise((resolve) => setTimeout(resolve, 11_000));
  await devtools.send('HeapProfiler.collectGarbage');
  return (await metrics(devtools))['JSHeapUsedSize']! / 1e6;
}

function rounded(value: number): number {
  return Number(value.toFixed(1));
}

function median(values: number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  const middle = (sorted.length - 1) / 2;
  return rounded((sorted[Math.floor(middle)]! + sorted[Math.ceil(middle)]!) / 2);
}

import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type CDPSession, chromium } from '@playwright/test';
import { findBrowser } from '../browser.mjs';
import { freePorts } from '../lib/ports.ts';
import { runNode, startOperator } from '../lib/processes.ts';

/**
 * Compares the list of matches with hand-written code that shows the same data, while odds change fast. "×2" in the
 * results means that the list's value is twice that of the hand-written code.
 */
const rounds = Number(process.env['BENCH_ROUNDS'] ?? 5);
const seconds = 6;
const rates = [200, 1000, 5000];
const variants = ['store', 'hand', 'list'] as const;

interface Run {
  script: number;
  total: number;
  lostFrames: number;
  longestTask: number;
}
interface Load {
  render: number;
  wrong: number;
  runs: Run[];
}

const folder = await mkdtemp(join(tmpdir(), 'bench-list-'));
await runNode(['tools/build.ts', '--only', 'bench', '--out', folder], { stdio: ['ignore', 'ignore', 'inherit'] });
const server = await startOperator(await freePorts(2), '--app', `${folder}/bench`);

const loads: Record<(typeof variants)[number], Load[]> = { store: [], hand: [], list: [] };
for (let round = 0; round < rounds; round++)
  for (const variant of [...variants].sort(() => Math.random() - 0.5)) loads[variant].push(await measure(variant));
server.stop();
await rm(folder, { recursive: true });

const rows: [string, (load: Load) => number][] = [['first odds painted, ms', ({ render }) => render]];
rates.forEach((rate, i) =>
  rows.push(
    [`${rate}/s: script, ms per 1,000 changes`, ({ runs }) => runs[i]!.script],
    [`${rate}/s: all main-thread work, ms per 1,000`, ({ runs }) => runs[i]!.total],
    [`${rate}/s: frames lost, %`, ({ runs }) => (runs[i]!.lostFrames / (60 * seconds)) * 100],
    [`${rate}/s: longest task over 50 ms`, ({ runs }) => runs[i]!.longestTask],
  ),
);
rows.push(['rows with wrong values in the end', ({ wrong }) => wrong]);
console.table(
  Object.fromEntries(
    rows.map(([name, read]) => {
      const ratio = median(loads.list.map((load, round) => read(load) / read(loads.hand[round]!)));
      const cells = variants.map((variant) => [variant, Number(median(loads[variant].map(read)).toFixed(1))]);
      return [
        name,
        { ...Object.fromEntries(cells), 'list / hand': Number.isFinite(ratio) ? `×${ratio.toFixed(2)}` : '' },
      ];
    }),
  ),
);

async function measure(variant: string): Promise<Load> {
  const browser = await chromium.launch({ executablePath: findBrowser() });
  const tab = await browser.newPage({ viewport: { width: 390, height: 844 } });
  tab.on('pageerror', (error) => console.error(variant, error));
  await tab.goto(`${server.url}/?variant=${variant}`);
  await tab.waitForFunction('window.bench');
  const devtools = await tab.context().newCDPSession(tab);
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const render = await tab.evaluate<number>('bench.render()');
  // This first run isn't measured, because the browser is still compiling the scripts.
  await tab.evaluate('bench.run(1000, 2)');
  const runs: Run[] = [];
  for (const rate of rates) {
    const before = await workDone(devtools);
    await tab.evaluate(`bench.run(${rate}, ${seconds})`);
    const after = await workDone(devtools);
    const perThousand = (name: string) => ((after[name]! - before[name]!) * 1_000_000) / (rate * seconds);
    const counts = await tab.evaluate<Omit<Run, 'script' | 'total'>>(`bench.run(${rate}, ${seconds}, true)`);
    runs.push({ script: perThousand('ScriptDuration'), total: perThousand('TaskDuration'), ...counts });
  }
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  const wrong = variant === 'store' ? 0 : await tab.evaluate<number>('bench.wrong()');
  await browser.close();
  return { render, wrong, runs };
}

async function workDone(devtools: CDPSession): Promise<Record<string, number>> {
  const { metrics } = await devtools.send('Performance.getMetrics');
  return Object.fromEntries(metrics.map(({ name, value }) => [name, value]));
}

function median(values: number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  const middle = (sorted.length - 1) / 2;
  return (sorted[Math.floor(middle)]! + sorted[Math.ceil(middle)]!) / 2;
}

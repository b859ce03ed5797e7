import { type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { exitCode, startNode } from './lib/processes.ts';

/** This script checks all that must hold before a change lands. Its last line counts checks and tests together. */
interface Tally {
  passed: number;
  failed: number;
}

const folder = await mkdtemp(join(tmpdir(), 'check-'));
const tallies: Tally[] = [];
const npmRun = (script: string): string[] => [process.env['npm_execpath'] ?? '', 'run', '--silent', script];

const [, , isBuilt] = await Promise.all([
  check('lint', npmRun('lint')),
  check('types', npmRun('types')),
  check('build', ['tools/build.ts', '--tests', '--out', folder]),
  // These two packages are built one after the other: each compiler takes up to two gigabytes.
  check('bench pages', ['tools/build.ts', '--only', 'bench', '--out', folder]).then(() =>
    // The terminal's real package is built as well: browser tests have one with imitated devices.
    check('terminal package', ['tools/build.ts', '--only', 'terminal', '--out', join(folder, 'release')]),
  ),
  check('unit tests', ['tools/unit.ts', '--report', folder], ['app.json', 'node.json']),
]);
if (isBuilt) {
  console.log('  browser tests: a quarter of an hour on eight cores');
  // Browser tests run alone, as their pages would wait for the compilers. Each has a second try, as matches on the
  // stand-in server go on while the tests run.
  const reporter = process.stdout.isTTY ? 'line' : 'dot';
  const args = ['tools/e2e.ts', `--reporter=${reporter},json`, '--retries=1'];
  await check('browser tests', args, ['e2e.json'], 'inherit');
} else {
  console.log('– browser tests left out: nothing was built');
}
await rm(folder, { recursive: true, force: true });

const sum = (key: keyof Tally): number => tallies.reduce((total, tally) => total + tally[key], 0);
console.log(`${sum('passed')} passed, ${sum('failed')} failed`);
process.exit(sum('failed') ? 1 : 0);

/**
 * Runs one step, and counts its tests, or itself when it has none. What it prints is shown when it failed, or at once
 * where `output` is inherited.
 */
async function check(
  name: string,
  args: readonly string[],
  reports: readonly string[] = [],
  output: 'pipe' | 'inherit' = 'pipe',
): Promise<boolean> {
  const start = Date.now();
  const child = startNode(args, {
    stdio: ['ignore', output, output],
    env: {
      FORCE_COLOR: process.stdout.isTTY ? '1' : '0',
      E2E_BUILD: folder,
      PLAYWRIGHT_JSON_OUTPUT_FILE: join(folder, 'e2e.json'),
    },
  });
  const printed = collectOutput(child);
  const isDone = (await exitCode(child)) === 0;
  console.log(`${isDone ? '✓' : '✗'} ${name} (${Math.round((Date.now() - start) / 1000)} s)`);
  if (!isDone) console.log((await printed()).trimEnd());

  const counted = await Promise.all(
    reports
      .map((file) => join(folder, file))
      .filter(existsSync)
      .map(readReport),
  );
  const hasFailedTest = counted.some(({ failed }) => failed > 0);
  tallies.push(...counted);
  // A step can also fail before or after its tests, with no failed test among them: then the step itself counts.
  if (!reports.length || (!isDone && !hasFailedTest)) tallies.push({ passed: Number(isDone), failed: Number(!isDone) });
  return isDone;
}

/** Reads what a process prints; the text is whole a moment after its exit. */
function collectOutput(child: ChildProcess): () => Promise<string> {
  let text = '';
  for (const stream of [child.stdout, child.stderr]) stream?.on('data', (part) => (text += String(part)));
  const closed = once(child, 'close');
  return async () => {
    await Promise.race([closed, setTimeout(1_000)]);
    return text;
  };
}

/** Reads the reports of both test runners. */
async function readReport(file: string): Promise<Tally> {
  const report = JSON.parse(await readFile(file, 'utf8')) as {
    numPassedTests?: number;
    numFailedTests?: number;
    stats?: { expected: number; unexpected: number; flaky: number };
  };
  if (report.stats) return { passed: report.stats.expected + report.stats.flaky, failed: report.stats.unexpected };
  return { passed: report.numPassedTests ?? 0, failed: report.numFailedTests ?? 0 };
}

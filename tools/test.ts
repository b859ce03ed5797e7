import { type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { exitCode, startNode } from './lib/processes.ts';

/** Number of passed and failed tests. */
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
  // Builds these two packages one after the other, because each compiler needs up to 2 GB of memory.
  check('bench pages', ['tools/build.ts', '--only', 'bench', '--out', folder]).then(() =>
    // Also builds the real terminal package. The browser tests use a different one, with imitated devices.
    check('terminal package', ['tools/build.ts', '--only', 'terminal', '--out', join(folder, 'release')]),
  ),
  check('unit tests', ['tools/unit.ts', '--report', folder], ['app.json', 'node.json']),
]);
if (isBuilt) {
  console.log('  browser tests: a quarter of an hour on eight cores');
  const reporter = process.stdout.isTTY ? 'line' : 'dot';
  // Repeats a failed test once, because a match that the test uses may have just ended on the stand-in server.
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
 * Runs one check and counts its tests. A check without tests counts as one test. The output is printed only if the
 * check fails, unless `output` is "inherit".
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
  // If a check has failed although all its tests passed, one failed test is added.
  if (!reports.length || (!isDone && !hasFailedTest)) tallies.push({ passed: Number(isDone), failed: Number(!isDone) });
  return isDone;
}

/**
 * Collects the output of a process. The returned function waits for the last part, which may arrive a moment after the
 * process has exited.
 */
function collectOutput(child: ChildProcess): () => Promise<string> {
  let text = '';
  for (const stream of [child.stdout, child.stderr]) stream?.on('data', (part) => (text += String(part)));
  const closed = once(child, 'close');
  return async () => {
    await Promise.race([closed, setTimeout(1_000)]);
    return text;
  };
}

async function readReport(file: string): Promise<Tally> {
  const report = JSON.parse(await readFile(file, 'utf8')) as {
    numPassedTests?: number;
    numFailedTests?: number;
    stats?: { expected: number; unexpected: number; flaky: number };
  };
  if (report.stats) return { passed: report.stats.expected + report.stats.flaky, failed: report.stats.unexpected };
  return { passed: report.numPassedTests ?? 0, failed: report.numFailedTests ?? 0 };
}

import { existsSync, readFileSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { exitCode, root, runNode, startNode } from './lib/processes.ts';

/**
 * Builds the app and runs the browser tests. All arguments are passed on to Playwright. To use a finished build, set
 * E2E_BUILD to its folder.
 */
const folder = await mkdtemp(join(tmpdir(), 'e2e-'));
const build = process.env['E2E_BUILD'] ?? folder;
if (build === folder) {
  const files = process.argv.slice(2).filter((argument) => argument.endsWith('.spec.ts'));
  const needsEditions =
    !files.length || files.some((file) => !existsSync(file) || /terminal|\btv\b/.test(readFileSync(file, 'utf8')));
  const only = needsEditions ? [] : ['browser', 'phone', 'web'].flatMap((name) => ['--only', name]);
  await runNode(['tools/build.ts', '--tests', '--out', folder, ...only], { stdio: ['ignore', 'ignore', 'inherit'] });
}

const output = process.env['E2E_OUTPUT'] ?? `${root}/test-results/${process.pid}`;
const tests = startNode(['node_modules/@playwright/test/cli.js', 'test', ...process.argv.slice(2)], {
  env: { E2E_BUILD: build, E2E_OUTPUT: output },
});
const code = await exitCode(tests);
await rm(folder, { recursive: true, force: true });
if (code === 0) await rm(output, { recursive: true, force: true });
process.exit(code);

import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { exitCode, runNode, startNode } from './lib/processes.ts';

/**
 * Browser tests against a fresh build; all arguments go to the test runner.
 * E2E_BUILD names a folder with a finished build to use instead.
 */
const folder = await mkdtemp(join(tmpdir(), 'e2e-'));
const build = process.env['E2E_BUILD'] ?? folder;
if (build === folder) await runNode(['tools/build.ts', '--out', folder], { stdio: ['ignore', 'ignore', 'inherit'] });

const tests = startNode(['node_modules/@playwright/test/cli.js', 'test', ...process.argv.slice(2)], {
  env: { E2E_BUILD: build, E2E_OUTPUT: process.env['E2E_OUTPUT'] ?? `test-results/${process.pid}` },
});
const code = await exitCode(tests);
await rm(folder, { recursive: true, force: true });
process.exit(code);

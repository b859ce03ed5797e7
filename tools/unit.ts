import { globSync } from 'node:fs';
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { relative, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { exitCode, ng, root, startNode, uncached } from './lib/processes.ts';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { report: { type: 'string' }, filter: { type: 'string' } },
});

const specs = (positionals.length ? positionals : ['src', 'operator', 'tools'])
  .map((path) => relative(root, resolve(path)))
  .flatMap((path) => (path.endsWith('.ts') ? path : globSync(`${path}/**/*.spec.ts`, { cwd: root })))
  .map((path) => path.replaceAll('\\', '/'));
if (!specs.length) {
  console.error('No tests there.');
  process.exit(1);
}
const report = (name: string): string[] => (values.report ? [`${values.report}/${name}.json`] : []);

const codes = await Promise.all([
  runInBrowserLikePage(specs.filter((path) => path.startsWith('src/'))),
  runInNode(specs.filter((path) => !path.startsWith('src/'))),
]);
process.exit(Math.max(...codes));

/** Compiles only the chosen specs and what they import, so that unfinished files elsewhere don't cause errors. */
async function runInBrowserLikePage(files: readonly string[]): Promise<number> {
  if (!files.length) return 0;
  const tsConfig = `.cache/tsconfig.unit-${process.pid}.json`;
  await mkdir(`${root}/.cache`, { recursive: true });
  await writeFile(
    `${root}/${tsConfig}`,
    JSON.stringify({
      extends: '../tsconfig.spec.json',
      files: ['src/unit-test-page.ts', ...files].map((file) => `../${file}`),
      include: ['../src/**/*.d.ts'],
    }),
  );
  const args = ng('test', '--ts-config', tsConfig, ...files.flatMap((file) => ['--include', file.replace('src/', '')]));
  if (values.filter) args.push('--filter', values.filter);
  for (const file of report('app')) args.push('--reporters', 'default', '--reporters', 'json', '--output-file', file);
  const code = await exitCode(startNode(args, { env: uncached }));
  await rm(`${root}/${tsConfig}`);
  return code;
}

async function runInNode(files: readonly string[]): Promise<number> {
  if (!files.length) return 0;
  const args = ['node_modules/vitest/vitest.mjs', 'run', ...files];
  if (values.filter) args.push('--testNamePattern', values.filter);
  for (const file of report('node')) args.push('--reporter=default', '--reporter=json', `--outputFile=${file}`);
  return exitCode(startNode(args));
}

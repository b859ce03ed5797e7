import { globSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { freePorts } from './lib/ports.ts';
import { exitCode, root, runNode, startNode, startOperator } from './lib/processes.ts';

const wanted = process.argv.slice(2);
const files = wanted.length ? wanted : globSync('tools/bench/*.ts', { cwd: root }).sort();
const folder = await mkdtemp(join(tmpdir(), 'bench-'));
await runNode(['tools/build.ts', '--out', folder, '--only', 'browser', '--only', 'phone', '--only', 'web'], {
  stdio: ['ignore', 'ignore', 'inherit'],
});
const operator = await startOperator(await freePorts(2), '--app', `${folder}/browser`);
const web = await startOperator(await freePorts(2), '--app', `${folder}/web`);

let failures = 0;
for (const file of files) {
  console.log(`\n${file}`);
  const env = {
    BENCH_URL: operator.url,
    BENCH_WEB: web.url,
    BENCH_PHONE: pathToFileURL(`${folder}/phone/index.html`).href,
  };
  failures += (await exitCode(startNode([file], { env }))) ? 1 : 0;
}
operator.stop();
web.stop();
await rm(folder, { recursive: true, force: true });
process.exit(failures ? 1 : 0);

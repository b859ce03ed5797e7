import { mkdir, mkdtemp, rename, rm } from 'node:fs/promises';
import { parseArgs } from 'node:util';
import { packPhone } from './lib/pack-phone.ts';
import { ng, root, runNode, uncached } from './lib/processes.ts';

const { values } = parseArgs({ options: { out: { type: 'string', default: `${root}/dist` } } });

await mkdir(values.out, { recursive: true });
await Promise.all([
  build('browser', async (files, folder) => {
    await rm(folder, { recursive: true, force: true });
    await rename(files, folder);
  }),
  build('phone', packPhone),
]);

async function build(configuration: string, finish: (files: string, folder: string) => Promise<void>): Promise<void> {
  const stage = await mkdtemp(`${values.out}/.${configuration}-`);
  await runNode(ng('build', '--configuration', configuration, '--output-path', stage), { env: uncached });
  await finish(`${stage}/browser`, `${values.out}/${configuration}`);
  await rm(stage, { recursive: true });
}

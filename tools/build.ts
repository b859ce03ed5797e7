import { mkdir, mkdtemp, readFile, readdir, rename, rm, writeFile } from 'node:fs/promises';
import { parseArgs, promisify } from 'node:util';
import { brotliCompress } from 'node:zlib';
import { ALL_RUNS_AT_ONCE, packPhone } from './lib/pack-phone.ts';
import { moveMaps, readMap, writeScript } from './lib/source-maps.ts';
import { ng, root, runNode, uncached } from './lib/processes.ts';

const finishes: Record<string, (files: string, folder: string) => Promise<void>> = {
  browser: replaceFolder,
  phone: packPhone,
  web: replaceFolder,
  terminal: replaceFolder,
  tv: replaceFolder,
  bench: replaceFolder,
};
/** The edition "bench" only has pages for benchmarks, so it is built only on request. */
const packages = Object.keys(finishes).filter((name) => name !== 'bench');
/**
 * Values of the demo, which an operator replaces by his own before he builds packages for real players. If you change
 * them, also change the command in docs/operating.md that looks for them in finished packages.
 */
const demoValues = {
  'src/environments/operator-company.ts': [
    'Quorva Polska Sp. z o.o.',
    'ul. Przykładowa 7, 90-001 Łódź',
    '0000000007',
    'pomoc@quorva.example',
    'iod@quorva.example',
  ],
  'src/phone-package/installation.js': ['http://localhost:4300'],
};
const { values } = parseArgs({
  options: {
    out: { type: 'string', default: `${root}/dist` },
    only: { type: 'string', multiple: true, default: packages },
    /**
     * For browser tests: adds imitated devices, such as a printer, to the terminal's build. Packages for real terminals
     * must not contain imitated devices.
     */
    tests: { type: 'boolean', default: false },
  },
});

await mkdir(values.out, { recursive: true });
await Promise.all(values.only.map((name) => build(name, finishes[name]!)));
await listDemoValues();

async function replaceFolder(files: string, folder: string): Promise<void> {
  await precompress(files);
  await rm(folder, { recursive: true, force: true });
  await rename(files, folder);
}

/** Adds a compressed copy of each file that the start page needs, for web servers that can deliver such copies. */
async function precompress(files: string): Promise<void> {
  const page = await readFile(`${files}/index.html`, 'utf8');
  const names = [...page.matchAll(/(?:src|href)="((?:main|styles)-[^"]+)"/g)].map(([, name]) => `${files}/${name}`);
  await Promise.all(
    [...new Set(names)].map(async (path) => {
      let text = await readFile(path, 'utf8');
      if (path.endsWith('.js'))
        text = await writeScript(path, [{ text: ALL_RUNS_AT_ONCE }, { text, map: await readMap(path) }]);
      await writeFile(`${path}.br`, await promisify(brotliCompress)(text));
    }),
  );
}

async function build(name: string, finish: (files: string, folder: string) => Promise<void>): Promise<void> {
  const stage = await mkdtemp(`${values.out}/.${name}-`);
  const configuration = !values.tests ? `${name},maps` : name === 'terminal' ? 'terminal-test' : name;
  await runNode(ng('build', '--configuration', configuration, '--output-path', stage), { env: uncached });
  // Puts the licences of the npm packages next to those of the fonts and icons.
  await rename(`${stage}/3rdpartylicenses.txt`, `${stage}/browser/licences/3rdpartylicenses.txt`);
  const mayImitate = ['browser', 'bench'].includes(name) || configuration === 'terminal-test';
  if (!mayImitate) await refuseImitations(name, `${stage}/browser`);
  const folder = `${values.out}/${name}`;
  await finish(`${stage}/browser`, folder);
  await moveMaps(folder, `${values.out}/maps/${name}`);
  await rm(stage, { recursive: true });
}

/**
 * Fails if a real package contains imitated devices. With such a package, a terminal would print into the page instead
 * of on paper, and wouldn't log itself in again after a logout.
 */
async function refuseImitations(name: string, files: string): Promise<void> {
  for (const file of (await readdir(files)).filter((one) => one.endsWith('.js')))
    if (/note-acceptor|receipt-tray|imitatedDevices/.test(await readFile(`${files}/${file}`, 'utf8')))
      throw new Error(`${name} imitates a terminal's devices: see "fileReplacements" in angular.json.`);
}

async function listDemoValues(): Promise<void> {
  const found: string[] = [];
  for (const [file, demo] of Object.entries(demoValues)) {
    const text = await readFile(`${root}/${file}`, 'utf8');
    const left = demo.filter((value) => text.includes(value));
    if (left.length) found.push(`  ${file}: ${left.join('; ')}`);
  }
  if (found.length) console.log(`\nThe packages still contain these values of the demo:\n${found.join('\n')}`);
}

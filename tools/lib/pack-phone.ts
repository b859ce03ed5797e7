import { cp, readFile, readdir, rm, writeFile } from 'node:fs/promises';
import { transform } from 'esbuild';
import { type Piece, readMap, writeScript } from './source-maps.ts';

/** Scripts of the page's own that are no modules: they stay as they are. */
const PLAIN_SCRIPTS = ['start-trouble.js', 'first-fonts.js', 'bridge.js', 'installation.js', 'first-request.js'];
const LOADER = 'module-loader.js';
/**
 * Nearly all functions of the page's own script run at its start. Browsers that are told so compile the script in one
 * go, and not function by function.
 */
export const ALL_RUNS_AT_ONCE = '//# allFunctionsCalledOnLoad\n';

/**
 * Turns a build's modules into plain scripts: browsers refuse module scripts on pages opened from a file, which is
 * where the phone's shell keeps the app. The first script holds the modules that the page names itself; all others are
 * loaded on demand.
 */
export async function packPhone(modules: string, folder: string): Promise<void> {
  const page = await readFile(`${modules}/index.html`, 'utf8');
  const moduleScript = /<script src="([^"]+)" type="module"><\/script>/g;
  const entries = [...page.matchAll(moduleScript)].map(([, file]) => file!);

  await rm(folder, { recursive: true, force: true });
  await cp(modules, folder, { recursive: true, filter: (path) => !/\.js(\.map)?$/.test(path) });
  for (const script of PLAIN_SCRIPTS) await cp(`${modules}/${script}`, `${folder}/${script}`);

  const apart = [...PLAIN_SCRIPTS, LOADER, ...entries];
  const others = (await readdir(modules)).filter((file) => file.endsWith('.js') && !apart.includes(file));
  await Promise.all(others.map(async (file) => writeScript(`${folder}/${file}`, await packModule(modules, file))));
  const { code: loader } = await transform(await readFile(`${modules}/${LOADER}`, 'utf8'), { minify: true });
  const first = await Promise.all(entries.map((file) => packModule(modules, file)));
  const runs = entries.map((file) => `phoneModules.run("./${file}");\n`);
  await writeScript(`${folder}/main.js`, [
    { text: ALL_RUNS_AT_ONCE + loader },
    ...first.flat(),
    { text: runs.join('') },
  ]);

  const withoutModules = page.replace(/<link rel="modulepreload"[^>]*>/g, '').replace(moduleScript, '');
  await writeFile(`${folder}/index.html`, withoutModules.replace('</body>', '<script src="main.js"></script></body>'));
}

async function packModule(modules: string, file: string): Promise<Piece[]> {
  const source = await readFile(`${modules}/${file}`, 'utf8');
  const before = await readMap(`${modules}/${file}`);
  // The module's own source map goes in with its code, so that the new map leads back to the original source files.
  const link =
    before && `\n//# sourceMappingURL=data:application/json;base64,${Buffer.from(before).toString('base64')}`;
  const { code, map } = await transform(source + (link ?? ''), {
    format: 'cjs',
    target: 'es2022',
    minify: true,
    legalComments: 'none',
    sourcemap: before ? 'external' : false,
  });
  // "demand" is as long as "import": with another length the source map would be wrong from there on.
  const body = code.replace(/\bimport\((["'`])\.\//g, 'demand($1./');
  const needs = new Set([...body.matchAll(/\brequire\(("\.\/[^"]+")\)/g)].map(([, name]) => name));
  return [
    // The module's function is in brackets, or browsers parse it twice: once to find its end, and once to run it.
    { text: `phoneModules.add("./${file}",[${[...needs].join()}],(function(module,require,demand){"use strict";\n` },
    { text: body, map: map || undefined },
    { text: '}));\n' },
  ];
}

import { cp, readFile, readdir, rm, writeFile } from 'node:fs/promises';
import { transform } from 'esbuild';
import { type Piece, readMap, writeScript } from './source-maps.ts';

/**
 * Scripts of the page that aren't modules. They are copied unchanged. Their names must not end in "-" and eight
 * characters: web servers take such a file for a built one, and browsers then keep it for a year.
 */
const PLAIN_SCRIPTS = ['start-trouble.js', 'first-fonts.js', 'bridge.js', 'installation.js', 'first-request.js'];
const LOADER = 'module-loader.js';
/** Tells the browser to compile the whole script at once, because nearly all of its functions run at the start. */
export const ALL_RUNS_AT_ONCE = '//# allFunctionsCalledOnLoad\n';

/**
 * Turns the modules of a build into plain scripts. The phone's shell opens the app from files, where browsers refuse
 * module scripts.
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
  // Appends the module's source map to its code, so that the minified code's map refers to the original source files.
  const link =
    before && `\n//# sourceMappingURL=data:application/json;base64,${Buffer.from(before).toString('base64')}`;
  const { code, map } = await transform(source + (link ?? ''), {
    format: 'cjs',
    target: 'es2022',
    minify: true,
    legalComments: 'none',
    sourcemap: before ? 'external' : false,
  });
  // Dynamic imports are replaced by calls of `demand`. This name has as many letters as "import", because any other
  // length would make the source map wrong.
  const body = code.replace(/\bimport\((["'`])\.\//g, 'demand($1./');
  const needs = new Set([...body.matchAll(/\brequire\(("\.\/[^"]+")\)/g)].map(([, name]) => name));
  return [
    // Keep the parentheses around the function, although JavaScript doesn't need them. Without these parentheses, many
    // browsers parse each module twice, and the app starts more slowly.
    { text: `phoneModules.add("./${file}",[${[...needs].join()}],(function(module,require,demand){"use strict";\n` },
    { text: body, map: map || undefined },
    { text: '}));\n' },
  ];
}

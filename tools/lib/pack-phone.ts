import { cp, readFile, readdir, rm, writeFile } from 'node:fs/promises';
import { transform } from 'esbuild';

/** Files of the page's own, which stay as they are. */
const PLAIN_SCRIPTS = ['first-fonts.js', 'bridge.js', 'installation.js', 'first-question.js'];
const LOADER = 'module-loader.js';
/**
 * Nearly all of the page's own script does. Browsers that are told so compile it in one go, and not function by function
 * when it runs.
 */
export const ALL_RUNS_AT_ONCE = '//# allFunctionsCalledOnLoad\n';

/**
 * Makes plain scripts of a build's modules: browsers refuse module scripts on pages opened from a file, which is where the
 * phone's shell keeps the app. The first holds what the page names itself, each other module is loaded when it is wanted.
 */
export async function packPhone(modules: string, folder: string): Promise<void> {
  const page = await readFile(`${modules}/index.html`, 'utf8');
  const moduleScript = /<script src="([^"]+)" type="module"><\/script>/g;
  const entries = [...page.matchAll(moduleScript)].map(([, file]) => file!);

  await rm(folder, { recursive: true, force: true });
  await cp(modules, folder, { recursive: true, filter: (path) => !path.endsWith('.js') });
  for (const script of PLAIN_SCRIPTS) await cp(`${modules}/${script}`, `${folder}/${script}`);

  const apart = [...PLAIN_SCRIPTS, LOADER, ...entries];
  const others = (await readdir(modules)).filter((file) => file.endsWith('.js') && !apart.includes(file));
  await Promise.all(others.map(async (file) => writeFile(`${folder}/${file}`, await packModule(modules, file))));
  const { code: loader } = await transform(await readFile(`${modules}/${LOADER}`, 'utf8'), { minify: true });
  const first = await Promise.all(entries.map((file) => packModule(modules, file)));
  const runs = entries.map((file) => `phoneModules.run("./${file}");\n`);
  await writeFile(`${folder}/main.js`, [ALL_RUNS_AT_ONCE, loader, ...first, ...runs].join(''));

  const withoutModules = page.replace(/<link rel="modulepreload"[^>]*>/g, '').replace(moduleScript, '');
  await writeFile(`${folder}/index.html`, withoutModules.replace('</body>', '<script src="main.js"></script></body>'));
}

async function packModule(modules: string, file: string): Promise<string> {
  const source = await readFile(`${modules}/${file}`, 'utf8');
  const { code } = await transform(source, { format: 'cjs', target: 'es2022', minify: true, legalComments: 'none' });
  const body = code.trim().replace(/\bimport\((["'`])\.\//g, 'load($1./');
  const needs = new Set([...body.matchAll(/\brequire\(("\.\/[^"]+")\)/g)].map(([, name]) => name));
  // In brackets, or the browser reads it all twice: once to find its end, and once to run it.
  return `phoneModules.add("./${file}",[${[...needs].join()}],(function(module,require,load){"use strict";${body}}));\n`;
}

import { cp, readFile, rm, writeFile } from 'node:fs/promises';
import { build } from 'esbuild';

/**
 * Makes one classic script of a build's modules: browsers refuse module scripts on pages opened from a file,
 * which is where the phone's shell keeps the app.
 */
export async function packPhone(modules: string, folder: string): Promise<void> {
  const page = await readFile(`${modules}/index.html`, 'utf8');
  const moduleScript = /<script src="([^"]+)" type="module"><\/script>/g;
  const entries = [...page.matchAll(moduleScript)].map(([, file]) => `import './${file}';`);

  await rm(folder, { recursive: true, force: true });
  await cp(modules, folder, { recursive: true, filter: (path) => !path.endsWith('.js') });
  for (const script of ['bridge.js', 'installation.js']) await cp(`${modules}/${script}`, `${folder}/${script}`);
  await build({
    stdin: { contents: entries.join('\n'), resolveDir: modules },
    outfile: `${folder}/main.js`,
    bundle: true,
    minify: true,
    format: 'iife',
    target: 'es2022',
    legalComments: 'none',
    logLevel: 'warning',
  });
  const withoutModules = page.replace(/<link rel="modulepreload"[^>]*>/g, '').replace(moduleScript, '');
  await writeFile(`${folder}/index.html`, withoutModules.replace('</body>', '<script src="main.js"></script></body>'));
}

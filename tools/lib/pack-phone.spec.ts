import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { SourceMap } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { transform } from 'esbuild';
import { expect, it } from 'vitest';
import { packPhone } from './pack-phone.ts';

const SOURCE = `const later = () => import('./later.js');
export const fail = (reason: string): never => {
  void later();
  throw new Error(reason + 'MARK');
};
fail('');
`;

it("the source map of the phone's package leads back to the original source", async () => {
  const folder = await mkdtemp(join(tmpdir(), 'pack-'));
  const modules = join(folder, 'modules');
  const { code, map } = await transform(SOURCE, {
    loader: 'ts',
    minify: true,
    sourcemap: 'external',
    sourcefile: 'fail.ts',
  });
  const files = {
    'index.html': '<body><script src="main.js" type="module"></script></body>',
    'main.js': code,
    'main.js.map': map,
    ...Object.fromEntries(
      ['start-trouble', 'first-fonts', 'bridge', 'installation', 'first-request', 'module-loader'].map((name) => [
        `${name}.js`,
        '',
      ]),
    ),
  };
  await mkdir(modules);
  await Promise.all(Object.entries(files).map(([name, text]) => writeFile(join(modules, name), text)));
  await packPhone(modules, join(folder, 'phone'));

  const lines = (await readFile(join(folder, 'phone/main.js'), 'utf8')).split('\n');
  const line = lines.findIndex((one) => one.includes('MARK'));
  const packed = new SourceMap(JSON.parse(await readFile(join(folder, 'phone/main.js.map'), 'utf8')));
  expect(packed.findOrigin(line + 1, lines[line]!.indexOf('Error(') + 1)).toMatchObject({
    fileName: 'fail.ts',
    lineNumber: 4,
  });
  await rm(folder, { recursive: true });
});

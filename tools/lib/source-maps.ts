import { mkdir, readFile, readdir, rename, rm, writeFile } from 'node:fs/promises';

/** Some whole lines of a script. `map` is the source map of these lines alone. */
export interface Piece {
  text: string;
  map?: string;
}

/** The source map of a script, if it has one: builds for tests have none. */
export const readMap = (script: string): Promise<string | undefined> =>
  readFile(`${script}.map`, 'utf8').catch(() => undefined);

/** Writes the pieces as one script, and their source maps as one map beside it. Returns the script's text. */
export async function writeScript(path: string, pieces: readonly Piece[]): Promise<string> {
  const sections: object[] = [];
  let line = 0;
  for (const { text, map } of pieces) {
    if (map) sections.push({ offset: { line, column: 0 }, map: JSON.parse(map) as object });
    line += text.split('\n').length - 1;
  }
  const script = pieces.map(({ text }) => text).join('');
  await writeFile(path, script);
  if (sections.length) await writeFile(`${path}.map`, JSON.stringify({ version: 3, sections }));
  return script;
}

/** Moves source maps out of the package, where everybody could read the sources, into a folder beside it. */
export async function moveMaps(from: string, to: string): Promise<void> {
  await rm(to, { recursive: true, force: true });
  const maps = (await readdir(from)).filter((name) => name.endsWith('.js.map'));
  if (maps.length) await mkdir(to, { recursive: true });
  await Promise.all(maps.map((name) => rename(`${from}/${name}`, `${to}/${name}`)));
}

import { mkdir, readFile, readdir, rename, rm, writeFile } from 'node:fs/promises';

/** One or more complete lines of a script, with their own source map. */
export interface Piece {
  text: string;
  map?: string;
}

/** The source map of a script, if it has one. Builds for tests have none. */
export const readMap = (script: string): Promise<string | undefined> =>
  readFile(`${script}.map`, 'utf8').catch(() => undefined);

/** Joins the pieces and their source maps into one script and one map. Returns the script's text. */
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

/** Moves the source maps out of the package into a folder of their own, so that they aren't published with the app. */
export async function moveMaps(from: string, to: string): Promise<void> {
  await rm(to, { recursive: true, force: true });
  const maps = (await readdir(from)).filter((name) => name.endsWith('.js.map'));
  if (maps.length) await mkdir(to, { recursive: true });
  await Promise.all(maps.map((name) => rename(`${from}/${name}`, `${to}/${name}`)));
}

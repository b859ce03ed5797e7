import { readFile } from 'node:fs/promises';
import { SourceMap } from 'node:module';
import { root } from './lib/processes.ts';

/**
 * Finds the source line for a position in the built code, as named in an error report: `npm run where -- phone
 * main.js:2:51234`.
 */
const [edition, place = ''] = process.argv.slice(2);
const [, file, line, column] = /([^/]+\.js):(\d+):(\d+)/.exec(place) ?? [];
if (!file) {
  console.error('Name the edition and the place: phone main.js:2:51234');
  process.exit(1);
}
const map = new SourceMap(JSON.parse(await readFile(`${root}/dist/maps/${edition}/${file}.map`, 'utf8')));
const origin = map.findOrigin(Number(line), Number(column));
console.log(
  'fileName' in origin
    ? `${origin.fileName.replace(/^[./]+/, '')}:${origin.lineNumber}:${origin.columnNumber}`
    : 'not of the app',
);

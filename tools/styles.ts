import { globSync, readFileSync } from 'node:fs';
import { root } from './lib/processes.ts';
import { OLDEST_CHROMIUM, tooNewStyles } from './lib/too-new-styles.ts';

/**
 * Finds CSS that the old browsers of tills and shop screens don't support. The tests run in a new browser, so they
 * wouldn't notice it.
 */
const sheetsIn: Record<string, RegExp> = {
  css: /^[^]+/g,
  ts: /(?<=\bstyles: ([`']))[^]*?(?=\1)/g,
  html: /(?<=<style>)[^]*?(?=<\/style>)/g,
};

for (const [kind, pattern] of Object.entries(sheetsIn)) {
  for (const file of globSync(`{src,public}/**/*.${kind}`, { cwd: root })) {
    const text = readFileSync(`${root}/${file}`, 'utf8');
    for (const sheet of text.matchAll(pattern)) {
      const linesBefore = text.slice(0, sheet.index).split('\n').length - 1;
      for (const { line, name } of tooNewStyles(sheet[0])) {
        console.error(
          `${file}:${linesBefore + line}: Chromium ${OLDEST_CHROMIUM} lacks ${name}. ` +
            'Do without it, write a line that it knows before this one, or ask by @supports.',
        );
        process.exitCode = 1;
      }
    }
  }
}

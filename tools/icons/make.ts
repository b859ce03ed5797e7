import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { chromium, type Page } from '@playwright/test';
import countries from 'i18n-iso-countries';
import { findBrowser } from '../browser.mjs';
import { root } from '../lib/processes.ts';

/**
 * Creates the icons in `public/img` and `public/images` from the lists in this folder. The icons are committed, because
 * drawing them needs a browser, which a fresh clone may not have.
 */
const pngHeight = 96;
const tones: Record<string, string> = { ink: '#10172B', white: '#FFFFFF', accent: '#1F37D6', down: '#C01F38' };
const folders: Record<string, (name: string) => string> = {
  ph: (name) => `node_modules/@phosphor-icons/core/assets/bold/${name}-bold.svg`,
  'ph-fill': (name) => `node_modules/@phosphor-icons/core/assets/fill/${name}-fill.svg`,
  mdi: (name) => `node_modules/@mdi/svg/svg/${name}.svg`,
  flag: (name) => `node_modules/circle-flags/flags/${name}.svg`,
  own: (name) => `tools/icons/own/${name}.svg`,
};

const browser = await chromium.launch({ executablePath: findBrowser() });
const page = await browser.newPage({ deviceScaleFactor: 1 });
const rows = await readLines('icons.tsv');

for (const row of rows.slice(1)) {
  const [path = '', source = '', tone = ''] = row.split('\t');
  await save(path, colour(await readDrawing(source), tone));
}
await makeRegions(new Set(rows.map((row) => row.split('\t')[0])));
await makeSportClasses();
await makeLogos();
await browser.close();

async function save(path: string, drawing: string): Promise<void> {
  await write(path, path.endsWith('.png') ? await draw(page, drawing, pngHeight) : drawing);
}

async function write(path: string, content: string | Buffer): Promise<void> {
  await mkdir(dirname(`${root}/public/${path}`), { recursive: true });
  await writeFile(`${root}/public/${path}`, content);
}

async function readLines(file: string): Promise<string[]> {
  return (await readFile(`${root}/tools/icons/${file}`, 'utf8')).split('\n').filter(Boolean);
}

function readDrawing(source: string): Promise<string> {
  const [prefix = '', name = ''] = source.split(':');
  const file = folders[prefix]?.(name);
  if (!file) throw new Error(`Unknown icon source: ${source}`);
  return readFile(`${root}/${file}`, 'utf8');
}

function colour(drawing: string, tone: string): string {
  if (tone === 'as-is') return drawing;
  const value = tones[tone] ?? tone;
  // Replaces the drawing's colour with `value`. Icon sets use `currentColor`, which doesn't work in an `img` element,
  // and our own drawings use the colour `ink`.
  return drawing
    .replace(/ fill="currentColor"/, '')
    .replaceAll(tones['ink']!, value)
    .replace('<svg ', `<svg fill="${value}" `);
}

/** Saves each country's flag under its English name, which is the region's label in the offer. */
async function makeRegions(listed: ReadonlySet<string | undefined>): Promise<void> {
  countries.registerLocale(JSON.parse(await readFile(`${root}/node_modules/i18n-iso-countries/langs/en.json`, 'utf8')));
  for (const [code, names] of Object.entries(countries.getNames('en', { select: 'all' }))) {
    for (const name of names) {
      const path = `img/icons/sports/${name.toLowerCase().replaceAll(' ', '-')}.svg`;
      if (!listed.has(path)) await write(path, await readDrawing(`flag:${code.toLowerCase()}`));
    }
  }
}

/** Writes the CSS classes "fs fs-<label>", which show a sport's icon in the size of the surrounding text. */
async function makeSportClasses(): Promise<void> {
  const sports = rows.flatMap((row) => /^img\/icons\/(sports\/(.+)\.svg)\t(?!flag:)/.exec(row)?.slice(1, 3) ?? []);
  const rules = [
    '.fs{display:inline-block;width:1em;height:1em;background:center/contain no-repeat;filter:var(--qv-icon)}',
  ];
  for (let i = 0; i < sports.length; i += 2) rules.push(`.fs-${sports[i + 1]}{background-image:url(${sports[i]})}`);
  await write('img/icons/sports.css', `${rules.join('\n')}\n`);
}

/** Draws the names of the payment methods as simple logos. The operator can replace them with the real ones. */
async function makeLogos(): Promise<void> {
  const font = (await readFile(`${root}/src/styles/fonts/archivo-latin-wdth-normal.woff2`)).toString('base64');
  const style = `@font-face { font-family: Archivo; font-weight: 100 900; font-stretch: 62% 125%; src: url(data:font/woff2;base64,${font}); }
    text { font: 800 13px Archivo; font-stretch: 72%; text-anchor: middle; dominant-baseline: central; }`;
  for (const file of await readLines('payments.txt')) {
    const lines = file.replaceAll('_', ' ').split(/ (?=CARD|1-TAP|Przelewy|TRANSFER|TRUST|PAY$|Kredytowe)/);
    for (const [suffix, ink, ground] of [
      ['', '#10172B', 'none'],
      ['-YELLOW', '#FFFFFF', '#10172B'],
    ] as const) {
      const words = lines.map((line, i) => `<text x="44" y="${22 + (i - (lines.length - 1) / 2) * 14}">${line}</text>`);
      const drawing = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 88 44" fill="${ink}"><style>${style}</style><rect width="88" height="44" rx="8" fill="${ground}"/>${words.join('')}</svg>`;
      const picture = (await draw(page, drawing, 132)).toString('base64');
      await write(
        `img/payments/${file}${suffix}.svg`,
        `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 88 44"><image width="88" height="44" href="data:image/png;base64,${picture}"/></svg>\n`,
      );
    }
  }
  const logo = await readFile(`${root}/public/img/logo.svg`, 'utf8');
  for (const path of ['img/placed/logo.png', 'img/terminal/quorva-logo.png']) await save(path, logo);
  await save('images/uploads/tv/logo.png', await readFile(`${root}/public/img/logo-dark.svg`, 'utf8'));
}

async function draw(page: Page, drawing: string, height: number): Promise<Buffer> {
  const [, width = 1, tall = 1] = (/viewBox="0 0 ([\d.]+) ([\d.]+)"/.exec(drawing) ?? []).map(Number);
  // A drawing less than 10 units high is a horizontal line. Scaled up to the height of an icon, the line would be
  // thousands of pixels wide.
  height = Math.min(height, tall < 10 ? tall * 3 : height);
  await page.setContent(
    `<style>body{margin:0}svg{display:block;height:${height}px;width:${Math.round((height * width) / tall)}px}</style>${drawing}`,
  );
  await page.evaluate(() => document.fonts.ready);
  return page.locator('svg').screenshot({ omitBackground: true });
}

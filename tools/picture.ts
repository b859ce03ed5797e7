import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from '@playwright/test';
import { LEAGUE } from '../e2e/support/betslip.ts';
import { OperatorControl } from '../e2e/support/operator-control.ts';
import { findBrowser } from './browser.mjs';
import { freePorts } from './lib/ports.ts';
import { root, runNode, startOperator } from './lib/processes.ts';

/** Creates the screenshots for the README. E2E_BUILD can name a folder with a finished build. */
const screens = [
  { edition: 'browser', width: 390, height: 844, address: '/#/pl', picks: 0 },
  { edition: 'web', width: 1280, height: 900, address: '/pl/zaklady-na-zywo', picks: 2 },
  { edition: 'terminal', width: 1080, height: 1920, address: LEAGUE, picks: 3 },
];
/** Height of each edition's screen in the README's picture, in pixels. */
const HEIGHT = 760;

const folder = await mkdtemp(join(tmpdir(), 'picture-'));
const build = process.env['E2E_BUILD'] ?? folder;
if (build === folder) {
  const only = screens.flatMap(({ edition }) => ['--only', edition]);
  // Builds for tests imitate the terminal's devices, without which the terminal doesn't start.
  await runNode(['tools/build.ts', '--tests', '--out', folder, ...only], { stdio: ['ignore', 'ignore', 'inherit'] });
}
const browser = await chromium.launch({ executablePath: findBrowser() });
try {
  const shots: string[] = [];
  for (const screen of screens) shots.push(await shoot(screen));
  await mkdir(`${root}/docs`, { recursive: true });
  await writeFile(`${root}/docs/screens.webp`, await sideBySide(shots));
} finally {
  await browser.close();
  await rm(folder, { recursive: true });
}

async function shoot({ edition, width, height, address, picks }: (typeof screens)[number]): Promise<string> {
  const operator = await startOperator(await freePorts(2), '--app', `${build}/${edition}`);
  try {
    await new OperatorControl(operator.url).holdTime();
    const page = await browser.newPage({ viewport: { width, height }, locale: 'pl-PL', reducedMotion: 'reduce' });
    await page.goto(operator.url + address, { waitUntil: 'networkidle' });
    const open = page.locator('match-item').filter({ has: page.locator('.qv-odds:enabled') });
    await open.first().waitFor();
    for (let row = 0; row < picks; row++) await open.nth(row).locator('.qv-odds:enabled').first().press('Enter');
    await page.locator('body').evaluate(() => (document.activeElement as HTMLElement).blur());
    // The betslip needs a moment to load its amounts from the server.
    await page.waitForTimeout(2_000);
    return (await page.screenshot({ style: 'note-acceptor, receipt-tray { display: none }' })).toString('base64');
  } finally {
    operator.stop();
  }
}

async function sideBySide(shots: readonly string[]): Promise<Buffer> {
  const page = await browser.newPage();
  const style = `height: ${HEIGHT}px; border: 8px solid #10172b; border-radius: 20px`;
  await page.setContent(`<!doctype html><body style="display: flex; gap: 32px; width: max-content; margin: 0">
    ${shots.map((shot) => `<img style="${style}" src="data:image/png;base64,${shot}">`).join('')}`);
  const row = await page.locator('body').screenshot({ omitBackground: true });
  // Converts the screenshot to WebP. A PNG would be large, and a JPEG has no transparency.
  const packed = await page.evaluate(async (png) => {
    const picture = await createImageBitmap(await (await fetch(`data:image/png;base64,${png}`)).blob());
    const canvas = Object.assign(document.createElement('canvas'), { width: picture.width, height: picture.height });
    canvas.getContext('2d')!.drawImage(picture, 0, 0);
    return canvas.toDataURL('image/webp', 0.75);
  }, row.toString('base64'));
  return Buffer.from(packed.slice(packed.indexOf(',') + 1), 'base64');
}

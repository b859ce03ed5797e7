import { pathToFileURL } from 'node:url';
import { build, expect, test } from './support/test.ts';

test('starts in a browser', async ({ open }) => {
  const page = await open('/');
  await expect(page.locator('app-root')).not.toBeEmpty();
});

test('the phone package starts from a file once its shell is ready', async ({ page, operator }) => {
  await page.addInitScript((origin) => {
    Object.defineProperty(globalThis, 'quorvaInstallation', { get: () => ({ origin }), set: () => undefined });
    Object.assign(globalThis, { quorvaBridge: {} });
  }, operator.url);
  await page.goto(pathToFileURL(`${build}/phone/index.html`).href);
  await expect(page.locator('.qv-splash')).toBeVisible();

  await page.evaluate(() => document.dispatchEvent(new Event('deviceready')));
  await expect(page.locator('.qv-splash')).toBeHidden();
  await expect(page.locator('app-root')).not.toBeEmpty();
});

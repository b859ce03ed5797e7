import type { Page } from '@playwright/test';
import { expect, test } from './support/test.ts';

const CODE = /\/chunk-[^/]+\.js/;
const problem = (page: Page) => page.getByRole('alert').filter({ hasText: 'Problemy z połączeniem' });

test('when a part of the app can’t be loaded, the app says so and loads it at the next tap', async ({ page, open }) => {
  let isCut = false;
  await page.route(CODE, (route) => (isCut ? route.abort() : route.continue()));
  await open();
  await page.locator('page-home match-item').first().waitFor();
  isCut = true;
  const bar = page.locator('mobile-menu-bottom');
  const parts = [
    { button: bar.getByRole('link', { name: 'na żywo' }), opened: page.locator('live-single-view') },
    { button: page.getByRole('button', { name: /^login$/i }), opened: page.getByRole('dialog') },
  ];
  for (const { button, opened } of parts) {
    await button.click();
    await expect(problem(page)).toBeVisible();
    await expect(opened).toHaveCount(0);
  }
  isCut = false;
  for (const { button, opened } of parts) {
    await button.click();
    await expect(opened).toBeVisible();
    await page.keyboard.press('Escape');
  }
});

test('when the first page can’t be loaded, its button tries again', async ({ page, open }) => {
  await page.route(CODE, (route) => route.abort());
  await open('/pl/wyniki');
  await expect(problem(page)).toBeVisible();
  await page.unroute(CODE);
  await page.getByRole('button', { name: 'Spróbuj ponownie' }).click();
  await expect(page.locator('results-sports-group').first()).toBeVisible();
});

import type { Page } from '@playwright/test';
import { expect, test } from './support/test.ts';

const dialog = (page: Page) => page.getByRole('dialog');
const betslip = (page: Page) => page.getByRole('region', { name: 'Kupon' });

/** The phone's button, and the browser's in its place. */
const ways = {
  phone: (page: Page) => page.evaluate(() => void document.dispatchEvent(new Event('backbutton'))),
  browser: (page: Page) => page.evaluate(() => history.back()),
};

for (const [name, goBack] of Object.entries(ways))
  test(`Back takes the uppermost layer first (${name})`, async ({ open }) => {
    const page = await open();
    await page.locator('.qv-odds:enabled').first().click();
    await page.locator('mobile-menu-bottom').getByRole('link', { name: 'na żywo' }).click();
    await expect(page.locator('live-single-view')).toBeVisible();

    await page.getByRole('button', { name: 'menu' }).click();
    await expect(page.locator('.qv-drawer')).toBeVisible();
    await goBack(page);
    await expect(page.locator('.qv-drawer')).toHaveCount(0);

    await page.getByRole('button', { name: 'kupon' }).click();
    await expect(betslip(page)).toBeVisible();
    await betslip(page).getByRole('button', { name: 'Ustawienia' }).click();
    await expect(dialog(page)).toBeVisible();
    await goBack(page);
    await expect(dialog(page)).toHaveCount(0);
    await expect(betslip(page)).toBeVisible();
    await goBack(page);
    await expect(betslip(page)).toBeHidden();
    await expect(page.locator('live-single-view')).toBeVisible();

    await goBack(page);
    await expect(page.locator('page-home')).toBeVisible();
  });

test('in a browser the address is the page’s: typed, reloaded, and on the way back', async ({ page }) => {
  await page.goto('/pl/wyniki?sort=%');
  await expect(page.locator('results-sports-group').first()).toBeVisible();
  await page.locator('mobile-menu-bottom').getByRole('link', { name: 'sporty' }).click();
  await expect(page).toHaveURL('/pl/zaklady-bukmacherskie');
  await page.getByText('Piłka nożna', { exact: true }).first().click();
  await expect(page).toHaveURL(/zaklady-bukmacherskie\/5\//);
  await page.reload();
  await expect(page.locator('sports-group').getByText('Polska').first()).toBeVisible();
  await page.goBack();
  await expect(page).toHaveURL('/pl/zaklady-bukmacherskie');
  await page.goBack();
  await expect(page.locator('results-sports-group').first()).toBeVisible();
});

import type { Page } from '@playwright/test';
import { chooseDay } from './support/calendar.ts';
import { expect, test } from './support/test.ts';

const dialog = (page: Page) => page.getByRole('dialog');
const betslip = (page: Page) => page.getByRole('region', { name: 'Kupon' });

const ways = {
  phone: (page: Page) => page.evaluate(() => void document.dispatchEvent(new Event('backbutton'))),
  browser: (page: Page) => page.evaluate(() => history.back()),
};

for (const [name, goBack] of Object.entries(ways))
  test(`going back closes the topmost layer first (${name})`, async ({ control, open }) => {
    // Stops the server's clock, so that the match can't end and disappear from the betslip.
    await control.holdTime();
    const page = await open();
    await page.locator('.qv-odds:enabled').first().click();
    await page.locator('mobile-menu-bottom').getByRole('link', { name: 'na żywo' }).click();
    await expect(page.locator('live-single-view')).toBeVisible();

    await page.getByRole('button', { name: 'menu' }).click();
    await expect(page.locator('.qv-drawer')).toBeVisible();
    await goBack(page);
    await expect(page.locator('.qv-drawer')).toHaveCount(0);

    await page.getByRole('button', { name: /^kupon/ }).click();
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

test('going back restores the row, sport and page of a list; a newly opened page begins at the top', async ({
  open,
  control,
}) => {
  await control.holdTime();
  const page = await open();
  const rowOnTop = () =>
    page.evaluate(() => {
      const rows = [...document.querySelectorAll('main match-item, main [calendar-item]')];
      const row = rows.find((one) => one.getBoundingClientRect().top > 150);
      return row && `${row.textContent} at ${Math.round(row.getBoundingClientRect().top)}`;
    });
  const leaveAndReturn = async (rows: string) => {
    const before = await rowOnTop();
    const inView = await page
      .locator(rows)
      .evaluateAll((all) => all.findIndex((one) => one.getBoundingClientRect().top > 200));
    await page.locator(rows).nth(inView).click();
    await expect(page.locator('single-match-view')).toBeVisible();
    await expect.poll(() => page.evaluate(() => scrollY)).toBe(0);
    await ways.phone(page);
    await expect.poll(rowOnTop).toBe(before);
  };

  const tab = page.locator('top-five matches-list-tab button').nth(1);
  await tab.click();
  await tab.evaluate((one) => scrollBy(0, one.getBoundingClientRect().top - 200));
  await leaveAndReturn('top-five .to-match');
  await expect(tab).toHaveAttribute('aria-pressed', 'true');

  await open('/pl/zaklady-na-zywo/kalendarz');
  await chooseDay(page, 1);
  await page.getByRole('button', { name: '3', exact: true }).click();
  await expect(page.locator('.qv-pager [aria-current=page]')).toHaveText('3');
  await page.evaluate(() => scrollTo(0, 400));
  await leaveAndReturn('[calendar-item]');
  await expect(page.locator('.qv-pager [aria-current=page]')).toHaveText('3');
});

test('in a browser every page has its own address: typed, reloaded and after going back', async ({ page }) => {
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
  // Waits until the browser has reloaded the page. Only then can the test go back again.
  await expect(page.locator('sports-group').first()).toBeVisible();
  await page.goBack();
  await expect(page.locator('results-sports-group').first()).toBeVisible();
});

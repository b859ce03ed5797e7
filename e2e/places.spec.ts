import type { Locator } from '@playwright/test';
import type { MyBet } from '../src/records/my-bet.model.ts';
import { logInByRequest } from './support/log-in.ts';
import { expect, test } from './support/test.ts';

test.use({ viewport: { width: 360, height: 740 } });

/** Whether nothing covers the button's upper and lower edges. */
const isFree = (button: Locator) =>
  button.evaluate((element) => {
    const { x, width, top, bottom } = element.getBoundingClientRect();
    return [top + 2, bottom - 2].every((y) => element.contains(document.elementFromPoint(x + width / 2, y)));
  });

test("a notice doesn't cover the page's main button", async ({ control, open, page }) => {
  await logInByRequest(page);
  await open('/pl/ustawienia/edytuj-profil');
  const save = page.locator('form .qv-btn-main');
  await control.failNext('user/', { method: 'POST', status: 400, body: { error: 'Nie teraz.' } });
  await save.click();
  const notice = page.getByText('Nie teraz.');
  await expect(notice).toBeVisible();
  // Scrolls until the button is under the notice, which must then move out of the way.
  await save.evaluate((button) => scrollBy(0, button.getBoundingClientRect().bottom - innerHeight + 70));
  await expect.poll(() => isFree(save), { timeout: 5000 }).toBe(true);
  await expect(notice).toBeInViewport();
});

test('a large win fits into its own column', async ({ open, page }) => {
  await logInByRequest(page);
  await page.route(/betslip\/(\?.*)?$/, async (route) => {
    const response = await route.fetch();
    const coupons = (await response.json()) as MyBet[];
    for (const { payout } of coupons) payout.net &&= 12_345_678.9;
    await route.fulfill({ response, json: coupons });
  });
  await open('/pl/zaklady/moje-zaklady');
  const win = page.getByText(/12\s345\s678,90/).first();
  const columns = page.locator('.qv-coupon').filter({ has: win }).first().locator('> *');
  const figure = (await win.boundingBox())!;
  const [stake, type] = [(await columns.nth(1).boundingBox())!, (await columns.nth(3).boundingBox())!];
  expect(figure.x).toBeGreaterThan(stake.x + stake.width);
  expect(figure.x + figure.width).toBeLessThan(type.x);
});

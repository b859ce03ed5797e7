import type { Page } from '@playwright/test';
import { logIn, logInByRequest, sendPassword, typePin } from './support/log-in.ts';
import { expect, test } from './support/test.ts';

const balance = (page: Page) => page.getByText('500.00 + 0.00 PLN').first();
const loginKey = (page: Page) => page.getByRole('button', { name: /^login$/i });

test('a player stays logged in through a bad start, and can log in after the server forgot everybody', async ({
  open,
  page,
  context,
  control,
}) => {
  await logInByRequest(page);
  await control.failNext('user/info/', { status: 503 });
  await control.failNext('user/info/', { cut: true });
  await open();
  await expect(balance(page)).toBeVisible({ timeout: 15_000 });

  await context.clearCookies();
  await expect(loginKey(page)).toBeVisible({ timeout: 15_000 });
  await context.clearCookies();
  await loginKey(page).click();
  await sendPassword(page, 'gracz');
  await typePin(page, '1234');
  await expect(balance(page)).toBeVisible();
});

test('an address neither sets a PIN for the last player nor logs anybody out', async ({ open, page }) => {
  await open('/pl');
  await logIn(page);
  await expect(balance(page)).toBeVisible();
  await open('/pl(modal:logout)');
  await expect(balance(page)).toBeVisible();
  await page.getByRole('button', { name: /^menu$/i }).click();
  await page.getByRole('button', { name: 'Wyloguj' }).click();
  await expect(loginKey(page)).toBeVisible();
  await open('/pl(modal:login-mobile)?setUpPin=true');
  await expect(page.getByLabel('hasło:')).toBeVisible();
});

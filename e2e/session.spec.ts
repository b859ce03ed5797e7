import type { Page } from '@playwright/test';
import { logIn, logInByRequest, sendPassword, typePin } from './support/log-in.ts';
import { expect, test } from './support/test.ts';

const balance = (page: Page) => page.getByText('500.00 + 0.00 PLN').first();
const loginButton = (page: Page) => page.getByRole('button', { name: /^login$/i });

test('a player stays logged in when the first requests fail, and can log in again after the server has lost his session', async ({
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
  await expect(page.getByRole('dialog')).toContainText('Z jakiegoś powodu zostałeś wylogowany.', { timeout: 15_000 });
  await context.clearCookies();
  await sendPassword(page, 'gracz');
  await typePin(page, '1234');
  await expect(balance(page)).toBeVisible();
});

test('opening an address neither logs a player out nor sets a PIN for the last one', async ({ open, page }) => {
  await open('/pl');
  await logIn(page);
  await expect(balance(page)).toBeVisible();
  await open('/pl(modal:logout)');
  await expect(balance(page)).toBeVisible();
  await page.getByRole('button', { name: /^menu$/i }).click();
  await page.getByRole('button', { name: 'Wyloguj' }).click();
  await expect(loginButton(page)).toBeVisible();
  await open('/pl(modal:login-mobile)?setUpPin=true');
  await expect(page.getByLabel('hasło:')).toBeVisible();
});

test('a guest gets to the requested page after the login, also when he declines a PIN', async ({ open, page }) => {
  await open('/pl/ustawienia/profil');
  await sendPassword(page, 'gracz');
  await page.getByRole('dialog', { name: 'Ustaw pin' }).getByRole('button', { name: 'Zamknij' }).click();
  await expect(page.locator('profile')).toContainText('gracz');
});

test("a tab shows who has logged in in another tab, and doesn't save into his account what the last player typed", async ({
  open,
  page,
  context,
}) => {
  await logInByRequest(page);
  await open('/pl/ustawienia/edytuj-profil');
  const other = await context.newPage();
  await other.goto('/#/pl');
  await expect(balance(other)).toBeVisible();
  await other.getByRole('button', { name: /^menu$/i }).click();
  await other.getByRole('button', { name: 'Wyloguj' }).click();
  await expect(loginButton(page)).toBeVisible({ timeout: 3_000 });
  await logIn(other, 'premia');
  await expect(page.getByText('250.00 + 20.00 PLN').first()).toBeVisible({ timeout: 3_000 });

  await open('/pl/ustawienia/edytuj-profil');
  await page.getByLabel('Miasto').fill('Sopot');
  // Makes it look as if somebody were logging in from the other tab at this moment.
  await other.evaluate(() => {
    const sendHeartbeat = () => localStorage.setItem('door-pulse', String(Date.now()));
    sendHeartbeat();
    setInterval(sendHeartbeat, 1_000);
    localStorage.setItem('door', JSON.stringify({ id: 'other', kind: 'in' }));
  });
  await logInByRequest(page);
  await page.getByRole('button', { name: 'zapisz zmiany' }).click();
  await other.evaluate(() => localStorage.removeItem('door'));
  await expect(page.getByRole('dialog')).toContainText('W innej karcie zalogowano się na inne konto.');
  const profile = await page.request.get('/user-api/user/edit_profile/');
  expect(await profile.text()).not.toContain('Sopot');
});

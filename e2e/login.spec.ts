import type { Page } from '@playwright/test';
import { sendPassword, typePin } from './support/log-in.ts';
import { OperatorControl } from './support/operator-control.ts';
import { expect, test } from './support/test.ts';

const balance = (page: Page) => page.getByText('500.00 + 0.00 PLN').first();
const pinOffer = (page: Page) => page.getByRole('dialog', { name: 'Ustaw pin' });
const openLogin = (page: Page) => page.getByRole('button', { name: /^login$/i }).click();

async function logOut(page: Page): Promise<void> {
  await page.getByRole('button', { name: /^menu$/i }).click();
  await page.getByRole('button', { name: 'Wyloguj' }).click();
  await expect(page.getByRole('button', { name: /^login$/i })).toBeVisible();
}

test('a login opens the requested page, and a refused one says why', async ({ open, edition }) => {
  const dialog = edition === 'web' ? 'login' : 'login-mobile';
  const page = await open(`/pl(modal:${dialog})?redirect=%2Fpl%2Fzaklady-na-zywo`);
  await expect(page.getByText('Musisz zalogować się aby kontynuować.')).toBeVisible();
  await sendPassword(page, 'gracz', 'wrong');
  await expect(page.getByRole('alert')).toHaveText('Nieprawidłowy login lub hasło.');

  await sendPassword(page, 'gracz');
  if (edition !== 'web') {
    await expect(pinOffer(page)).toBeVisible();
    await typePin(page, '1234');
  }
  await expect(balance(page)).toBeVisible();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(page.locator('live')).toBeVisible();
  expect(await page.evaluate(() => JSON.stringify({ ...localStorage, ...sessionStorage }))).not.toContain('2027');
});

test('Enter moves from the name to the password, and then logs in', async ({ open, edition }) => {
  const page = await open();
  await openLogin(page);
  const password = page.getByLabel(/^hasło/i);
  await page.getByRole('textbox', { name: /^login/i }).fill('gracz');
  await page.keyboard.press('Enter');
  await expect(password).toBeFocused();
  await password.fill('Gracz+2027');
  await page.keyboard.press('Enter');
  if (edition !== 'web') await pinOffer(page).getByRole('button', { name: 'Zamknij' }).click();
  await expect(balance(page)).toBeVisible();
});

test('a PIN logs in; after three wrong ones in a row the app asks for the password', async ({ open, edition }) => {
  test.skip(edition === 'web', 'only the phone app has PINs');
  const page = await open();
  await openLogin(page);
  await sendPassword(page, 'gracz');
  await typePin(page, '1234');
  await expect(balance(page)).toBeVisible();
  await logOut(page);

  await openLogin(page);
  await typePin(page, '1234');
  await expect(balance(page)).toBeVisible();
  await logOut(page);

  for (const attempt of [1, 2]) {
    await openLogin(page);
    await typePin(page, `000${attempt}`);
    await expect(page.getByRole('alert')).toHaveText('Zły kod pin.');
    await page.getByRole('button', { name: 'Zamknij' }).click();
    await expect(page.getByRole('dialog')).toBeHidden();
  }
  await openLogin(page);
  await typePin(page, '0003');
  await expect(page.getByLabel('hasło:')).toHaveValue('');
  await expect(page.getByRole('alert')).toBeHidden();
});

test('a login with a second factor opens the requested page, and offers a PIN above it', async ({ open, edition }) => {
  const page = await open();
  await page.getByRole('button', { name: /^menu$/i }).click();
  await page.getByRole('link', { name: 'Moje zakłady' }).click();
  await sendPassword(page, 'dwasms', 'Dwa+2027');
  const dialog = page.getByRole('dialog', { name: 'Dodatkowe zabezpieczenie' });
  await expect(dialog).toContainText('na Twój numer telefonu został wysłany token');

  const confirm = dialog.getByRole('button', { name: 'Potwierdź' });
  await confirm.click();
  await expect(dialog.getByRole('alert')).toHaveText('Wymagane');
  await dialog.getByLabel('Token').fill('000000');
  await confirm.click();
  await expect(dialog.getByRole('alert')).toHaveText('Nieprawidłowy kod.');
  await dialog.getByLabel('Token').fill('123456');
  await confirm.click();
  await expect(page.locator('my-bets-list')).toBeVisible();
  if (edition !== 'web') await expect(pinOffer(page)).toBeVisible();
  await expect(page.getByText('Stan konta').first()).toBeVisible();
});

test('a broken connection shows a message, keeps what was typed and ends no session', async ({
  open,
  edition,
  operator,
  context,
}) => {
  const control = new OperatorControl(operator.url);
  const page = await open();
  await openLogin(page);
  await control.failNext('user/info/', { cut: true });
  await sendPassword(page, 'gracz');
  await expect(page.getByRole('alert')).toHaveText(
    'Wystąpiły przejściowe problemy, spróbuj zalogować się za kilka minut',
  );
  await page.getByRole('button', { name: 'zaloguj się' }).click();
  if (edition !== 'web') await pinOffer(page).getByRole('button', { name: 'Zamknij' }).click();
  await expect(balance(page)).toBeVisible();

  await context.setOffline(true);
  await page.waitForTimeout(3_000);
  await context.setOffline(false);
  await expect(balance(page)).toBeVisible();

  await control.failNext('user/check-session/', {
    status: 401,
    body: { status: 'logout', error_message: 'Sesja zakończona przez operatora.' },
  });
  await expect(page.getByRole('dialog', { name: 'Błąd' })).toContainText('Sesja zakończona', { timeout: 15_000 });
  await expect(balance(page)).toBeHidden();
});

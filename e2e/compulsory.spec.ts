import type { Page } from '@playwright/test';
import { logIn, sendPassword, typePin } from './support/log-in.ts';
import { expect, test } from './support/test.ts';

const dialog = (page: Page, name: string | RegExp) => page.getByRole('dialog', { name });
const press = (page: Page, name: string) =>
  page.getByRole('dialog').getByRole('button', { name, exact: true }).last().click();
/**
 * Closes the notice with this message. Waits until the notice is open, because the dialog before it also has a
 * "Zamknij" button.
 */
const closeAfter = async (page: Page, message: string | RegExp) => {
  await expect(dialog(page, message)).toBeVisible();
  await press(page, 'Zamknij');
};
const TERMS_TAKEN = 'Polityka Prywatności została zaakceptowana';
const SAVED = 'Zmiana zakończona sukcesem';
const goBack = (page: Page) => page.evaluate(() => document.dispatchEvent(new Event('backbutton')));

test("a new player sees every compulsory dialog in turn, and can't get around any of them", async ({
  open,
  operator,
}) => {
  let page = await open();
  await page.getByRole('button', { name: /^login$/i }).click();
  await sendPassword(page, 'nowy');

  const terms = dialog(page, 'POLITYKA PRYWATNOŚCI ZOSTAŁA ZAKTUALIZOWANA');
  await expect(terms).toBeVisible();
  await goBack(page);
  await page.keyboard.press('Escape');
  await page.mouse.click(200, 20);
  await expect(terms).toBeVisible();
  page = await open('/pl/wyniki');
  await expect(terms, 'after a reload, on another page').toBeVisible();
  await press(page, 'Nie dziękuję, nie zgadzam się');
  await press(page, 'Zabierz mnie na stronę wypłat');
  await expect(terms).toBeHidden();
  await expect(page).toHaveURL(/platnosci\/wyp/);
  await goBack(page);
  await expect(terms, 'away from the withdrawals').toBeVisible();
  await press(page, 'Tak, zgadzam się');
  await closeAfter(page, TERMS_TAKEN);

  await expect(dialog(page, 'Pozostańmy w kontakcie')).toBeVisible();
  await press(page, 'Nie dziękuję, nie zgadzam się');
  await press(page, 'Powrót i przegląd mojego wyboru');
  await press(page, 'Tak, zgadzam się');
  await closeAfter(page, SAVED);

  const limits = dialog(page, 'Odpowiedzialna Gra - Limity');
  const daily = limits.getByLabel('Wpłata, Dzienny');
  await daily.fill('dużo');
  await press(page, 'Zapisz i zamknij');
  await expect(limits.getByRole('alert')).toHaveText('Podaj prawidłową kwotę.');
  await daily.fill('50');
  await press(page, 'Zapisz i zamknij');
  await closeAfter(page, SAVED);

  // If the player closes the password dialog without choosing a password, it comes back after the next compulsory
  // dialog.
  const password = dialog(page, 'Restart hasła');
  await expect(password).toBeVisible();
  await press(page, 'Zamknij');
  await expect(dialog(page, 'Ważna aktualizacja funkcjonalności limitów')).toBeVisible();
  await press(page, 'Rozumiem');
  await expect(password).toBeVisible();
  await password.getByLabel('Nowe hasło').fill('Nowe+2028');
  await password.getByLabel('Powtórz hasło').fill('Nowe+2028');
  await press(page, 'Reset');
  await closeAfter(page, /sukces/i);

  const increases = dialog(page, 'Potwierdź Limity');
  await increases.getByLabel('Potwierdź: Stawki, Miesiąc').uncheck();
  await press(page, 'Potwierdź');
  const reality = dialog(page, 'Reality Check');
  await expect(reality).toContainText('Zagrałeś za');
  await press(page, 'Tak, kontynuuj');
  await expect(page.getByRole('dialog')).toBeHidden();

  const kept = await page.request.get(`${operator.url}/wallet-api/api/user/set-limit/`);
  const { limits: rows } = (await kept.json()) as { limits: { type: string; period: string; value: number }[] };
  const valueOf = (type: string, period: string) =>
    rows.find((row) => row.type === type && row.period === period)?.value;
  expect([valueOf('deposit', 'D'), valueOf('deposit', 'M'), valueOf('wager', 'M')]).toEqual([50, 3000, 3000]);
});

test('a compulsory dialog lets the player log out, and comes back at his next login', async ({ open }) => {
  const page = await open();
  const loginButton = page.getByRole('button', { name: /^login$/i });
  const terms = dialog(page, 'POLITYKA PRYWATNOŚCI ZOSTAŁA ZAKTUALIZOWANA');
  const leave = async () => {
    await press(page, 'Wyloguj');
    await expect(loginButton).toBeVisible();
    await expect(page.getByRole('dialog')).toBeHidden();
  };
  await loginButton.click();
  await sendPassword(page, 'nowy');
  await expect(terms).toBeVisible();
  await leave();
  await loginButton.click();
  await sendPassword(page, 'nowy');
  await press(page, 'Tak, zgadzam się');
  await closeAfter(page, TERMS_TAKEN);
  await expect(dialog(page, 'Pozostańmy w kontakcie')).toBeVisible();
  await leave();

  // "Moje zakłady" requires a login. After the login, the page opens behind the compulsory dialog, which stays open.
  await page.getByRole('button', { name: /^menu$/i }).click();
  await page.getByRole('link', { name: 'Moje zakłady' }).click();
  await sendPassword(page, 'nowy');
  await expect(page.locator('my-bets-list')).toBeVisible();
  await expect(dialog(page, 'Pozostańmy w kontakcie')).toBeVisible();
  await leave();
});

test('a PIN is offered after the compulsory dialogs, and works with the new password', async ({ open }) => {
  const page = await open('/pl(modal:login-mobile)?redirect=%2Fpl%2Fwyniki');
  await sendPassword(page, 'nowy');
  await expect(page.locator('results-sports-group').first()).toBeVisible();
  await press(page, 'Tak, zgadzam się');
  await closeAfter(page, TERMS_TAKEN);
  await press(page, 'Tak, zgadzam się');
  await closeAfter(page, SAVED);
  await press(page, 'Zapisz i zamknij');
  await closeAfter(page, SAVED);
  await page.getByLabel('Nowe hasło').fill('Nowe+2028');
  await page.getByLabel('Powtórz hasło').fill('Nowe+2028');
  await press(page, 'Reset');
  await closeAfter(page, /sukces/i);
  await press(page, 'Rozumiem');
  await expect(dialog(page, 'Ustaw pin')).toBeVisible();
  await typePin(page, '1234');
  await press(page, 'Potwierdź');
  await press(page, 'Nie, dziękuje. Wyloguj');
  await page.getByRole('button', { name: /^login$/i }).click();
  await typePin(page, '1234');
  await expect(page.getByText('Stan konta').first()).toBeVisible();
});

test('a forgotten password: instructions by mail, or a code that leads to a new one', async ({ open }) => {
  const page = await open();
  await page.getByRole('button', { name: /^login$/i }).click();
  await page.getByRole('button', { name: /przypomnij hasło/i }).click();
  const reminder = dialog(page, /przypomnij hasło/i);
  await press(page, 'Przypomnij');
  await expect(reminder).toContainText('E-mail wymagany');
  await expect(reminder.getByRole('alert')).toHaveText('Podaj adres e-mail lub numer telefonu.');
  await reminder.getByLabel('E-mail').fill('gracz+a@example.com');
  await press(page, 'Przypomnij');
  await expect(dialog(page, /sukces/i)).toContainText('Sprawdź swoją skrzynkę odbiorczą.');
  await press(page, 'zamknij');

  await page.getByRole('button', { name: /^login$/i }).click();
  await page.getByRole('button', { name: /przypomnij hasło/i }).click();
  await reminder.getByLabel('Telefon').fill('500 100 201');
  await press(page, 'Przypomnij');
  const code = dialog(page, 'Kod SMS');
  await code.getByLabel('Kod').fill('000000');
  await press(page, 'Potwierdź');
  await expect(code.getByRole('alert')).toHaveText('Nieprawidłowy kod.');
  await press(page, 'Zamknij');
  await page.getByRole('button', { name: /^login$/i }).click();
  await page.getByRole('button', { name: /przypomnij hasło/i }).click();
  await press(page, 'Mam już kod');
  await code.getByLabel('Kod').fill('123456');
  await press(page, 'Potwierdź');
  const password = dialog(page, 'Restart hasła');
  await password.getByLabel('Nowe hasło').fill('Gracz+2028');
  await password.getByLabel('Powtórz hasło').fill('Gracz+2028');
  await press(page, 'Reset');
  await expect(dialog(page, /sukces/i)).toContainText('Twoje hasło zostało zmienione');
});

test('a compulsory dialog closes when the session ends', async ({ open, operator }) => {
  const page = await open();
  await page.getByRole('button', { name: /^login$/i }).click();
  await sendPassword(page, 'nowy');
  const terms = dialog(page, 'POLITYKA PRYWATNOŚCI ZOSTAŁA ZAKTUALIZOWANA');
  await expect(terms).toBeVisible();
  await fetch(`${operator.url}/control/accounts/log-out`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ login: 'nowy', reason: 'Sesja zakończona przez operatora.' }),
  });
  await expect(dialog(page, 'Błąd')).toContainText('Sesja zakończona');
  await expect(terms).toBeHidden();
  await press(page, 'ok');
  await logIn(page);
  await expect(page.getByRole('dialog')).toBeHidden();
});

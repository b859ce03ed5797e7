import type { Page } from '@playwright/test';

/** The demo players' passwords follow one pattern, such as "Gracz+2027". */
const passwordOf = (login: string) => `${login[0]!.toUpperCase()}${login.slice(1)}+2027`;

export async function sendPassword(page: Page, login: string, password = passwordOf(login)): Promise<void> {
  await page.getByRole('textbox', { name: /^login/i }).fill(login);
  await page.getByLabel(/^hasło/i).fill(password);
  await page.getByRole('button', { name: 'zaloguj się' }).click();
}

export async function typePin(page: Page, pin: string): Promise<void> {
  for (const digit of pin) await page.getByRole('dialog').getByRole('button', { name: digit, exact: true }).click();
}

/** Logs a player in from any page. If the app then offers him a PIN, this function declines. */
export async function logIn(page: Page, login = 'gracz', password?: string): Promise<void> {
  await page.getByRole('button', { name: /^login$/i }).click();
  await sendPassword(page, login, password);
  if (!(await page.locator('login-mobile-component').count()))
    return page.locator('login-button').waitFor({ state: 'detached' });
  const setUp = page.getByRole('dialog', { name: 'Ustaw pin' });
  await setUp.getByRole('button', { name: 'Zamknij' }).click();
  await setUp.waitFor({ state: 'detached' });
}

/** Logs a player in without the login dialog. Pages that are opened afterwards show him logged in. */
export async function logInByRequest({ request }: Page, login = 'gracz'): Promise<void> {
  const send = async () => {
    const info = (await (await request.get('/user-api/user/info/')).json()) as { csrf_token: string };
    return request.post('/user-api/user/login/', {
      form: { login, password: passwordOf(login), fingerprint: '' },
      headers: { 'X-CSRFToken': info.csrf_token },
    });
  };
  let answer = await send();
  // A page that loads at the same time may replace the session, which makes the CSRF token invalid. So the login is
  // sent again with a new token.
  if (answer.status() === 403) answer = await send();
  if (!answer.ok()) throw new Error(await answer.text());
}

import { sendPassword } from './support/log-in.ts';
import { expect, test } from './support/test.ts';

const WIDTH = 420;
/** Makes the browser report a mouse, even if the machine that runs the tests has none. */
const MOUSE = '--blink-settings=primaryHoverType=2,availableHoverTypes=2,primaryPointerType=4,availablePointerTypes=4';

test.use({
  edition: 'web',
  hasTouch: false,
  viewport: { width: WIDTH, height: 800 },
  launchOptions: ({ launchOptions }, use) =>
    use({ ...launchOptions, args: [...(launchOptions.args ?? []), MOUSE], ignoreDefaultArgs: ['--hide-scrollbars'] }),
});

test("opening a dialog doesn't change the page's width, and the dialog's backdrop covers the whole window", async ({
  open,
}) => {
  const page = await open('/pl');
  const widthOf = async (selector: string) => (await page.locator(selector).first().boundingBox())!.width;
  await page.locator('match-item').nth(5).waitFor();
  const width = await widthOf('.qv-header');
  expect(width).toBeLessThan(WIDTH);
  await page.getByRole('button', { name: /^login$/i }).click();
  await expect(page.locator('body')).toHaveCSS('overflow-y', 'hidden');
  expect(await widthOf('.qv-header')).toBe(width);
  expect(await widthOf('.qv-overlay:visible')).toBe(WIDTH);
});

test('login and password can be typed as soon as the login dialog is open', async ({ open }) => {
  const page = await open('/pl');
  await page.getByRole('button', { name: /^login$/i }).click();
  await expect(page.getByRole('textbox', { name: 'Login' })).toBeFocused();
  // Whoever has opened the dialog with Enter may press the key twice or hold it.
  await page.keyboard.press('Enter');
  for (const text of ['gracz', 'Gracz+2027']) {
    await page.keyboard.type(text);
    await page.keyboard.press('Enter');
  }
  await expect(page.getByText('500.00')).toBeVisible();
});

test('the dialogs for a forgotten password and for the token of a login open with the focus in their field', async ({
  open,
}) => {
  const page = await open('/pl');
  await page.getByRole('button', { name: /^login$/i }).click();
  await page.getByRole('button', { name: 'Przypomnij hasło' }).click();
  await expect(page.getByLabel('E-mail')).toBeFocused();
  await page.getByLabel('Telefon').fill('500100201');
  await page.keyboard.press('Enter');
  await expect(page.getByPlaceholder('Podaj kod')).toBeFocused();
  // A second Enter must not send an empty code, because only a few tries are allowed.
  await page.keyboard.press('Enter');
  await expect(page.getByText('Wymagane')).toBeVisible();
  await expect(page.getByRole('alert')).toBeHidden();

  await open('/pl');
  await page.getByRole('button', { name: /^login$/i }).click();
  await sendPassword(page, 'dwa');
  await expect(page.getByLabel('Token')).toBeFocused();
});

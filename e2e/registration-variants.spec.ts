import type { Locator, Page } from '@playwright/test';
import { sendPassword } from './support/log-in.ts';
import { choose, fill, offerRegistration } from './support/registration.ts';
import { expect, test } from './support/test.ts';

async function start(page: Page, open: () => Promise<Page>, registrationType: string): Promise<Locator> {
  await offerRegistration(page, registrationType);
  await open();
  await page.locator('mobile-menu-bottom').getByText('Rejestracja').click();
  return page.getByRole('dialog');
}

test('the registration in two steps opens an account after the SMS code', async ({ page, open, control }) => {
  const dialog = await start(page, open, 'TwoSteps');
  await fill(dialog, { 'Nazwa użytkownika:': 'gracz', 'Hasło:': 'Zofia+2027', 'Powtórz hasło:': 'Zofia+2027' });
  await fill(dialog, { 'E-mail:': 'zofia@example.com', 'Powtórz adres email:': 'zofia@example.com' });
  for (const box of await dialog.getByRole('checkbox').all()) await box.check();
  await dialog.getByRole('button', { name: 'kontynuuj' }).click();
  await expect(dialog.getByLabel('Nazwa użytkownika:')).toHaveAccessibleDescription('Ten login jest już zajęty.');
  await expect(dialog.getByLabel('Nazwa użytkownika:')).toBeInViewport();
  await fill(dialog, { 'Nazwa użytkownika:': 'zofia' });
  // The server accepts the first step, but its response is lost. The player still gets to the next step.
  await control.failNext('register/basic/', { method: 'POST', status: 502, processed: true });
  await dialog.getByRole('button', { name: 'kontynuuj' }).click();

  await expect(dialog).toContainText('Zakładasz konto o loginie zofia. To nie Ty?');
  await fill(dialog, { 'Imię:': 'Zofia', 'Nazwisko:': 'Nowa', 'Adres 1:': 'Lipowa 1', 'Kod pocztowy:': '90-001' });
  await fill(dialog, { 'Miasto:': 'Łódź', 'Telefon:': '500-600-701' });
  await dialog.getByText('Kobieta').click();
  await choose(page, { Kraj: 'Polska', Język: 'polski', Waluta: 'PLN' });
  await expect(dialog.getByLabel('Telefon:').first()).toHaveValue('+48 500-600-701');
  await choose(page, { 'wybierz rok': '1985', 'wybierz miesiąc': '02', 'wybierz dzień': '31' });
  await dialog.getByRole('button', { name: 'utwórz nowe konto' }).click();
  await expect(dialog.getByRole('group', { name: 'Data urodzenia' })).toContainText('To pole jest wymagane.');
  await choose(page, { 'wybierz dzień': '28' });
  await dialog.getByRole('button', { name: 'utwórz nowe konto' }).click();

  await dialog.getByLabel('Wprowadź swój kod:').fill('123456');
  await dialog.getByRole('button', { name: 'Kontynuuj', exact: true }).click();
  await expect(dialog).toContainText('Twoje konto użytkownika jest już gotowe do użycia.');
  await dialog.getByRole('button', { name: 'Zamknij' }).click();
  await expect(page.getByText('0.00 + 0.00 PLN').first()).toBeVisible();
});

test('the one-page registration opens an account that is activated by e-mail', async ({ page, open, control }) => {
  const dialog = await start(page, open, 'OneStep');
  await fill(dialog, {
    'Imię:': 'Zofia',
    'Nazwisko:': 'Nowa',
    'Data urodzenia:': `03.12.${new Date().getFullYear() - 10}`,
    'Adres:': 'Lipowa 1',
  });
  await fill(dialog, { 'Kod pocztowy:': '90-001', 'Miasto:': 'Łódź', 'PESEL:': '85120312343' });
  await fill(dialog, { 'Telefon:': '500600701', 'E-mail:': 'zofia@example.com', 'Login:': 'zofia' });
  await fill(dialog, { 'Numer konta:': 'PL61109010140000071219812874' });
  await fill(dialog, { 'Hasło:': 'Zofia+2027', 'Potwierdź hasło:': 'Zofia+2027' });
  await choose(page, { Płeć: 'Kobieta', 'Typ dokumentu': 'Paszport' });
  const picture = { name: 'paszport.jpg', mimeType: 'image/jpeg', buffer: Buffer.from('picture') };
  await dialog.locator('[name=proof_of_identity_front]').setInputFiles(picture);
  for (const box of await dialog.getByRole('checkbox').all()) await box.check();
  const send = dialog.getByRole('button', { name: 'Rejestracja' });
  await send.click();
  await expect(dialog.getByLabel('Data urodzenia:')).toHaveAccessibleDescription(/ukończyła 18 lat/);
  await fill(dialog, { 'Data urodzenia:': '03.12.1985' });
  await send.click();
  await expect(dialog).toContainText('Dziękujemy za rejestrację');
  await dialog.getByRole('button', { name: 'Zamknij' }).last().click();

  await control.stepTime(61_000);
  await control.releaseTime();
  await page.getByRole('button', { name: /^login$/i }).click();
  await sendPassword(page, 'zofia');
  await expect(page.getByRole('dialog', { name: 'Pozostańmy w kontakcie' })).toBeVisible();
  await expect(page.getByText('0.00 + 0.00 PLN').first()).toBeVisible();
});

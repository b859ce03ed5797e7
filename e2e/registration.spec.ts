import { logIn, logInByRequest } from './support/log-in.ts';
import { Registration } from './support/registration.ts';
import { expect, test } from './support/test.ts';

test("after the form's five tabs and an SMS code the new player is logged in", async ({ open }) => {
  const page = await open();
  const registration = new Registration(page);
  await registration.open();
  await registration.next();
  await expect(registration.field('imię:')).toHaveAccessibleDescription('To pole jest wymagane.');
  await registration.fillPerson();
  await registration.fillDocuments();
  await registration.fillRest('85120312343');

  const code = page.getByRole('dialog', { name: 'weryfikacja konta' });
  await expect(code).toContainText('48500600701');
  await code.getByLabel('Wprowadź swój kod:').fill('000000');
  await code.getByRole('button', { name: 'Kontynuuj' }).click();
  await expect(code.getByLabel('Wprowadź swój kod:')).toHaveAccessibleDescription('Nieprawidłowy kod.');
  await code.getByLabel('Wprowadź swój kod:').fill('123456');
  await code.getByRole('button', { name: 'Kontynuuj' }).click();

  const done = page.getByRole('dialog', { name: 'Zarejestrowano poprawnie' });
  await expect(done).toContainText('Zofia Nowa');
  await done.getByRole('button', { name: 'Zamknij' }).click();
  await expect(page.getByText('0.00 + 0.00 PLN').first()).toBeVisible();
});

test('a refused field opens its tab again, and nothing typed is lost', async ({ open }) => {
  const page = await open();
  const registration = new Registration(page);
  await registration.open();
  await registration.fillPerson();
  await registration.dialog.getByRole('button', { name: 'Zamknij' }).click();
  await expect(registration.dialog).toBeHidden();

  await registration.open();
  await registration.step('dokumenty');
  await registration.dialog.getByRole('button', { name: 'podstawowe' }).click();
  await expect(registration.field('imię:')).toHaveValue('Zofia');
  await registration.next();
  await registration.step('Adres');
  await expect(registration.field('Kod pocztowy:')).toHaveValue('90-001');
  await registration.next();
  await registration.fillDocuments();
  await registration.fillRest('44051401359');

  await registration.step('dodatkowe');
  await expect(registration.field('PESEL:')).toHaveAccessibleDescription('Niepoprawny numer PESEL.');
  await registration.field('PESEL:').fill('85120312343');
  await registration.next();
  await registration.step('login');
  await registration.next();
  await expect(page.getByRole('dialog', { name: 'weryfikacja konta' })).toBeVisible();
});

test('a login clears an unfinished registration', async ({ open }) => {
  const page = await open();
  const registration = new Registration(page);
  await registration.open();
  await registration.fillPerson();
  await registration.dialog.getByRole('button', { name: 'Zamknij' }).click();
  await logIn(page);
  await page.getByRole('button', { name: /^menu$/i }).click();
  await page.getByRole('button', { name: 'Wyloguj' }).click();

  await registration.open();
  await registration.step('podstawowe');
  await expect(registration.field('imię:')).toHaveValue('');

  await logInByRequest(page);
  await open('/pl(modal:register)');
  await expect(page.getByText('500.00 + 0.00 PLN').first()).toBeVisible();
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

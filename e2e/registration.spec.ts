import type { Page } from '@playwright/test';
import { logIn, logInByRequest } from './support/log-in.ts';
import { expect, test } from './support/test.ts';

const picture = (name: string) => ({ name, mimeType: 'image/jpeg', buffer: Buffer.from('picture') });

/** The dialog as a new player meets it. */
class Registration {
  readonly dialog;
  readonly #page;

  constructor(page: Page) {
    this.#page = page;
    this.dialog = page.getByRole('dialog', { name: 'zarejestruj się' });
  }

  open = () => this.#page.locator('mobile-menu-bottom').getByText('Rejestracja').click();
  field = (label: string) => this.dialog.getByLabel(label, { exact: true });
  next = () => this.dialog.getByRole('button', { name: /^(Następny|Zakończ)$/ }).click();
  step = (name: string) => expect(this.dialog.locator('[aria-current=step]')).toHaveText(name);

  async fill(values: Record<string, string>): Promise<void> {
    for (const [label, value] of Object.entries(values)) await this.field(label).fill(value);
  }

  async fillPerson(): Promise<void> {
    await this.fill({ 'imię:': 'Zofia', 'nazwisko:': 'Nowa' });
    await this.next();
    await this.step('Adres');
    await this.fill({ 'Adres:': 'Lipowa 1', 'Miasto:': 'Łódź' });
    await this.field('Kod pocztowy:').pressSequentially('90001');
    await this.next();
    await this.step('dokumenty');
  }

  async fillDocuments(): Promise<void> {
    await this.dialog.getByRole('button', { name: /^Typ dokumentu/ }).click();
    await this.#page.getByRole('dialog', { name: 'Typ dokumentu' }).getByText('Dokument tożsamości').click();
    await this.dialog.locator('[name=proof_of_identity_front]').setInputFiles(picture('przod.jpg'));
    await this.dialog.locator('[name=proof_of_identity_back]').setInputFiles(picture('tyl.jpg'));
    await this.next();
    await this.step('dodatkowe');
  }

  async fillRest(pesel: string): Promise<void> {
    await this.fill({ 'PESEL:': pesel, 'Numer konta:': '61109010140000071219812874' });
    await this.field('Telefon:').click();
    await this.field('Telefon:').pressSequentially('500 600 701');
    await this.next();
    await this.step('login');
    await this.fill({ 'login:': 'zofia', 'E-mail:': 'zofia@example.com' });
    await this.fill({ 'hasło:': 'Zofia+2027', 'Powtórz hasło:': 'Zofia+2027' });
    for (const box of await this.dialog.getByRole('checkbox').all()) await box.check();
    await this.next();
  }
}

test('five tabs, a code, and the new player is in', async ({ open }) => {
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

test('a refusal leads back to its tab, and nothing typed is lost', async ({ open }) => {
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
  await expect(registration.field('PESEL:')).toHaveAccessibleDescription('Osoba o tym numerze PESEL ma już konto.');
  await registration.field('PESEL:').fill('85120312343');
  await registration.next();
  await registration.step('login');
  await registration.next();
  await expect(page.getByRole('dialog', { name: 'weryfikacja konta' })).toBeVisible();
});

test('a login forgets an unfinished registration', async ({ open }) => {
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

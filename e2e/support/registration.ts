import type { Locator, Page } from '@playwright/test';
import { expect } from './test.ts';

const picture = (name: string) => ({ name, mimeType: 'image/jpeg', buffer: Buffer.from('picture') });

export const ZOFIA = { name: 'Zofia', login: 'zofia', telephone: '500 600 701' };
export const ADAM = { name: 'Adam', login: 'adam', telephone: '500 600 999' };
type Person = typeof ZOFIA;

/** Selects the kind of registration that the phone app offers. */
export const offerRegistration = (page: Page, registrationType: string) =>
  page.context().addInitScript((type) => {
    Object.assign(globalThis, { quorvaInstallation: { registrationType: type } });
  }, registrationType);

export async function fill(dialog: Locator, values: Record<string, string>): Promise<void> {
  for (const [label, value] of Object.entries(values)) await dialog.getByLabel(label, { exact: true }).fill(value);
}

export async function choose(page: Page, values: Record<string, string>): Promise<void> {
  for (const [select, option] of Object.entries(values)) {
    await page.getByRole('button', { name: new RegExp(`^${select}`) }).click();
    await page.locator('.modal-select').getByRole('button', { name: option, exact: true }).click();
  }
}

export async function sendFirstStep(page: Page, { name, login }: Person): Promise<void> {
  const dialog = page.getByRole('dialog');
  const [password, email] = [`${name}+2027`, `${login}@example.com`];
  await fill(dialog, { 'Nazwa użytkownika:': login, 'Hasło:': password, 'Powtórz hasło:': password });
  await fill(dialog, { 'E-mail:': email, 'Powtórz adres email:': email });
  for (const box of await dialog.getByRole('checkbox').all()) await box.check();
  await dialog.getByRole('button', { name: 'kontynuuj' }).click();
}

export async function sendSecondStep(page: Page, { name, telephone }: Person): Promise<void> {
  const dialog = page.getByRole('dialog');
  await fill(dialog, { 'Imię:': name, 'Nazwisko:': 'Nowa', 'Adres 1:': 'Lipowa 1', 'Kod pocztowy:': '90-001' });
  await fill(dialog, { 'Miasto:': 'Łódź', 'Telefon:': telephone });
  await dialog.getByText('Kobieta').click();
  await choose(page, { 'wybierz rok': '1985', 'wybierz miesiąc': '02', 'wybierz dzień': '28' });
  await dialog.getByRole('button', { name: 'utwórz nowe konto' }).click();
}

export async function sendCode(page: Page): Promise<void> {
  const dialog = page.getByRole('dialog', { name: 'weryfikacja konta' });
  await dialog.getByLabel('Wprowadź swój kod:').fill('123456');
  await dialog.getByRole('button', { name: 'Kontynuuj' }).click();
}

export class Registration {
  readonly dialog;
  readonly #page;
  readonly #person;

  constructor(page: Page, person = ZOFIA) {
    this.#page = page;
    this.#person = person;
    this.dialog = page.getByRole('dialog', { name: 'zarejestruj się' });
  }

  open = () => this.#page.locator('mobile-menu-bottom').getByText('Rejestracja').click();
  field = (label: string) => this.dialog.getByLabel(label, { exact: true });
  next = () => this.dialog.getByRole('button', { name: /^(Następny|Zakończ)$/ }).click();
  step = (name: string) => expect(this.dialog.locator('[aria-current=step]')).toHaveText(name);
  fill = (values: Record<string, string>) => fill(this.dialog, values);

  async fillAll(pesel = '85120312343'): Promise<void> {
    await this.fillPerson();
    await this.fillDocuments();
    await this.fillRest(pesel);
  }

  async fillPerson(): Promise<void> {
    await this.fill({ 'imię:': this.#person.name, 'nazwisko:': 'Nowa' });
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
    const { name, login, telephone } = this.#person;
    await this.fill({ 'PESEL:': pesel, 'Numer konta:': '61109010140000071219812874' });
    await this.field('Telefon:').click();
    await this.field('Telefon:').pressSequentially(telephone);
    await this.next();
    await this.step('login');
    await this.fill({ 'login:': login, 'E-mail:': `${login}@example.com` });
    await this.fill({ 'hasło:': `${name}+2027`, 'Powtórz hasło:': `${name}+2027` });
    // The page ignores taps that follow each other too fast, so each tap is repeated until the box is ticked.
    for (const box of await this.dialog.getByRole('checkbox').all()) await expect(() => box.check()).toPass();
    await this.next();
  }
}

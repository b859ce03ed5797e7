import type { Page } from '@playwright/test';
import { expect } from './test.ts';

const picture = (name: string) => ({ name, mimeType: 'image/jpeg', buffer: Buffer.from('picture') });

/** The dialog as a new player meets it. */
export class Registration {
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

import type { Page } from '@playwright/test';
import { freePorts } from '../../tools/lib/ports.ts';
import { startOperator } from '../../tools/lib/processes.ts';
import { ReceiptTray } from './receipt-tray.ts';
import { build, expect, test as base } from './test.ts';

/**
 * A tap that lasts 120 ms, like a real one. In that time, the on-screen keyboard may open or close and move the button
 * away from the finger. An instant tap wouldn't show this fault.
 */
export const PRESS = { delay: 120 };

export class Terminal {
  readonly tray: ReceiptTray;
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
    this.tray = new ReceiptTray(page);
  }

  /** Opens an address and waits until the terminal has logged itself in. */
  async open(address = '/pl'): Promise<void> {
    await this.#page.goto(address);
    await this.takesNotes();
  }

  async takesNotes(): Promise<void> {
    await expect(this.#acceptor.locator('.tab')).toHaveText(/przyjmuje/);
  }

  async insert(...notes: number[]): Promise<void> {
    const tab = this.#acceptor.locator('.tab');
    await tab.click();
    for (const note of notes) {
      // An open dialog hides the note acceptor from screen readers, and so from `getByRole`.
      const button = this.#acceptor.getByRole('button', { name: String(note), exact: true, includeHidden: true });
      await button.click();
      await expect(this.#acceptor.locator('output')).toHaveText(`${note} przyjęto`);
    }
    await tab.click();
  }

  /** Types a printed code into the scanner's field, as if the camera had read it. */
  async scan(code: string): Promise<void> {
    await this.#page.getByRole('button', { name: 'menu' }).click();
    await this.#page.getByRole('button', { name: 'Sprawdź zakład' }).click();
    await this.#page.getByPlaceholder('Kod kuponu').fill(code);
    // Waits until the camera works or an error message is visible. The error message moves the button "Następny", so an
    // earlier click could miss the button.
    await this.#page.waitForFunction(
      () =>
        document.querySelector('qrcode-scanner-view [role=alert]') ??
        document.querySelector<HTMLVideoElement>('qrcode-scanner video')?.srcObject,
    );
    await this.#page.getByRole('dialog').getByRole('button', { name: 'Następny' }).click(PRESS);
  }

  async hasCredit(amount: string): Promise<void> {
    await expect(this.#page.locator('terminal-account .qv-account b')).toHaveText(`${amount} PLN`);
  }

  /** Types into a field with the on-screen keyboard. */
  async type(field: string, text: string): Promise<void> {
    await this.#page.getByPlaceholder(field).click(PRESS);
    const key = (name: string) => this.#keys.getByRole('button', { name, exact: true });
    await key('ok').waitFor();
    for (const sign of text) {
      const isLarge = sign !== sign.toLowerCase();
      if (!(await key(sign.toLowerCase()).isVisible())) await key(/\p{L}/u.test(sign) ? 'abc' : '123').click();
      if (isLarge) await key('Shift').click();
      await key(sign).click();
      if (isLarge) await key('Shift').click();
      if (isLarge) await expect(key('q')).toBeVisible();
    }
    await key('ok').click();
  }

  get #acceptor() {
    return this.#page.locator('note-acceptor');
  }
  get #keys() {
    return this.#page.locator('virtual-keyboard');
  }
}

export const test = base.extend<{ terminal: Terminal }>({
  viewport: { width: 1080, height: 1920 },
  operator: async ({}, use) => {
    const operator = await startOperator(await freePorts(2), '--app', `${build}/terminal`);
    await use(operator);
    operator.stop();
  },
  terminal: async ({ page }, use) => use(new Terminal(page)),
});

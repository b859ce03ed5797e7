import type { Locator, Page } from '@playwright/test';

/** Address of a league whose matches haven't started. */
export const LEAGUE = '/pl/zaklady-bukmacherskie/5/103/1006/pilka-nozna/hiszpania/i-liga';

export class BetslipPanel {
  readonly panel: Locator;
  readonly rows: Locator;
  readonly keypad: Locator;
  readonly placeButton: Locator;
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
    this.panel = page.locator('betslip .qv-panel');
    this.rows = this.panel.locator('article:visible');
    this.keypad = this.panel.locator('keypad');
    this.placeButton = this.panel.getByRole('button', { name: 'Postaw zakład' });
  }

  /** Picks the home team's odds in these rows of the list (counted from 0), and opens the betslip. */
  async fill(...matches: number[]): Promise<void> {
    for (const match of matches) await this.#page.locator('match-item').nth(match).locator('.qv-odds').first().click();
    await this.toggle();
    await this.rows.nth(matches.length - 1).waitFor();
  }

  toggle = () =>
    this.#page
      .locator('mobile-menu-bottom')
      .getByRole('button', { name: /^kupon/i })
      .click();
  tab = (name: string) => this.panel.getByRole('button', { name, exact: true }).click();
  field = (title: string) => this.panel.getByRole('button', { name: new RegExp(`^${title} [\\d-]`) });

  /** Types an amount into a field and leaves the keypad open. */
  async type(field: Locator, amount: string): Promise<void> {
    await field.click();
    await this.keypad.getByRole('button', { name: 'Wyczyść' }).click();
    for (const key of amount) await this.keypad.getByRole('button', { name: key, exact: true }).click();
  }

  async stake(field: Locator, amount: string): Promise<void> {
    await this.type(field, amount);
    await this.keypad.getByRole('button', { name: 'ok', exact: true }).click();
  }

  async coupons(): Promise<{ type: string; totalStake: { gross: number }; bets: { betItems: unknown[] }[] }[]> {
    return (await this.#page.request.get('/sportsbook/_api/v1/betslip/')).json();
  }
}

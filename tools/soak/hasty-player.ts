import type { Locator } from '@playwright/test';
import { BetslipPanel, LEAGUE } from '../../e2e/support/betslip.ts';
import { logInByRequest } from '../../e2e/support/log-in.ts';
import { pick } from '../../operator/random.ts';
import type { ClientRecord } from '../../src/records/system-settings.model.ts';
import type { MyBet } from '../../src/records/my-bet.model.ts';
import { HastyPerson } from './hasty-person.ts';
import { answers, besides } from './troubles.ts';

/** Time limit in ms for the app to show a result. It is long enough for a busy machine. */
const TIMEOUT = 60_000;
const PLACING = '_api/v1/betslip/';

type Report = 'placed' | 'refused' | 'unknown' | 'odds changed' | 'suspended' | 'nothing';

/** Simulates an impatient player who places one bet after another. */
export class HastyPlayer extends HastyPerson {
  readonly #slip = new BetslipPanel(this.page);
  #known = new Map<number, MyBet>();
  /** Expected balance, calculated from the stakes and payouts of the player's coupons. */
  #money = 0;

  async start(): Promise<void> {
    await logInByRequest(this.page);
    await this.#open();
    this.#known = new Map((await this.#coupons()).map((coupon) => [coupon.id, coupon]));
    this.#money = await this.#balance();
  }

  protected async act(): Promise<void> {
    await this.#fillSlip();
    await this.#place();
    await this.#compareMoney();
  }

  async #place(): Promise<void> {
    const restore = await this.#makeTrouble();
    await this.#press(this.#slip.placeButton, restore);
  }

  async #press(button: Locator, restore?: () => Promise<unknown>): Promise<void> {
    const wanted = await this.#onSlip();
    const stake = (await this.#slip.field('Stawka całkowita').last().textContent())!.trim();
    await this.tap(button);
    const isRestarted = this.trouble.startsWith('never') && (await this.#leave());
    const reported = await this.#listen();
    this.stories.push({ action: 'bet', trouble: this.trouble, reported });
    if (reported === 'nothing') this.complain('nobody told the player anything');

    const booked = await this.#newCoupons();
    const isHonest =
      isRestarted && reported === 'unknown' ? booked.length < 2 : booked.length === Number(reported === 'placed');
    if (!isHonest) this.complain(`told "${reported}", and ${booked.length} coupons were booked`);
    for (const coupon of booked) {
      const paid = `${coupon.totalStake.gross.toFixed(2)} PLN`;
      const said = await this.page.getByRole('dialog').textContent();
      if (paid !== stake || (reported === 'placed' && !said?.includes(`Stawka całkowita${paid}`)))
        this.complain(`wanted ${stake}, was told "${said}", paid ${paid}`);
      const selections = new Set(coupon.bets.flatMap(({ betItems }) => betItems.map(({ selection }) => selection.id)));
      if (selections.size !== wanted.length || !wanted.every((id) => selections.has(id)))
        this.complain('other bets were placed');
      this.#money -= coupon.totalStake.gross;
    }
    await restore?.();
    await this.#goOn(reported);
  }

  /** Closes or confirms the message that the app shows after a bet, such as a dialog about changed odds. */
  async #goOn(reported: Report): Promise<void> {
    const dialog = this.page.getByRole('dialog');
    const before = await this.#onSlip();
    if (reported === 'placed' && this.random() < 0.3) {
      await this.tap(dialog.getByRole('button', { name: 'zachowaj selekcje' }));
      await dialog.waitFor({ state: 'hidden' });
      if ((await this.#onSlip()).join() !== before.join()) this.complain('the kept selections are others');
      return;
    }
    if (reported === 'placed') {
      await this.tap(dialog.getByRole('button', { name: 'zamknij' }));
      await this.#slip.panel.waitFor({ state: 'hidden' });
      await this.page.waitForTimeout(300);
      if ((await this.#onSlip()).length > 0) this.complain('the second tap on "zamknij" picked odds');
      return;
    }
    if (reported === 'refused' || reported === 'unknown')
      await this.tap(dialog.getByRole('button', { name: /zamknij/i }));
    if (reported === 'odds changed' && this.random() < 0.5) {
      await this.#press(this.#slip.panel.getByRole('button', { name: 'potwierdź' }));
      return;
    }
    if (reported === 'odds changed') await this.tap(this.#slip.panel.getByRole('button', { name: 'anuluj' }));
    await dialog.waitFor({ state: 'hidden' });
    await this.page.waitForTimeout(700);
    const booked = await this.#newCoupons();
    if (booked.length > 0) this.complain(`a second tap placed ${booked.length} coupons`);
    for (const { totalStake } of booked) this.#money -= totalStake.gross;
    if (await dialog.isVisible()) await this.restart();
  }

  /**
   * Causes a network fault for the next bet, or changes its odds without the page's knowledge. The returned function
   * ends the fault.
   */
  async #makeTrouble(): Promise<() => Promise<unknown>> {
    if (this.random() < 0.3) {
      const { path, ...fault } = pick(this.random, besides);
      await this.control.failNext(path, fault);
    }
    if (this.random() < 0.15) {
      const [id] = await this.#onSlip();
      const isSuspended = this.random() < 0.5;
      this.trouble = isSuspended ? 'suspended unseen' : 'odds changed unseen';
      await this.control.troubleSockets({ delay: 3_000 });
      await this.control.changeSelection(id!, isSuspended ? { suspended: true } : { odds: 2 + this.random() });
      return async () => {
        // Waits for the delayed update with the changed odds.
        await this.page.waitForTimeout(3_000);
        await this.control.troubleSockets({ delay: 0 });
        if (isSuspended) await this.control.changeSelection(id!, { suspended: false });
      };
    }
    this.trouble = pick(this.random, Object.keys(answers));
    const fault = answers[this.trouble];
    if (fault) await this.control.failNext(PLACING, { method: 'POST', ...fault });
    return () => Promise.resolve();
  }

  /** Sometimes goes back or restarts the app, as an impatient player would. Returns whether the app was restarted. */
  async #leave(): Promise<boolean> {
    await this.page.waitForTimeout(600);
    const chance = this.random();
    if (chance < 0.3) await this.page.evaluate(() => document.dispatchEvent(new Event('backbutton')));
    if (chance > 0.7) await this.#open();
    return chance > 0.7;
  }

  async #listen(): Promise<Report> {
    const dialog = this.page.getByRole('dialog');
    const signs: [Report, Locator][] = [
      ['placed', this.page.getByRole('dialog', { name: 'Twój zakład został postawiony' })],
      ['unknown', dialog.getByText('zweryfikować czy zakład został postawiony')],
      ['refused', dialog.getByRole('alert').filter({ hasNotText: 'zweryfikować' })],
      ['odds changed', this.#slip.panel.getByRole('button', { name: 'potwierdź' })],
      ['suspended', this.#slip.panel.getByText('Wybór jest aktualnie zawieszony')],
    ];
    for (const end = Date.now() + TIMEOUT; Date.now() < end; await this.page.waitForTimeout(100)) {
      if (await dialog.getByText('jest przetwarzany').isVisible()) continue;
      for (const [reported, sign] of signs) if (await sign.isVisible()) return reported;
    }
    return 'nothing';
  }

  async #fillSlip(): Promise<void> {
    if ((await this.#onSlip()).length === 0) {
      const matches = this.page.locator('match-item', { has: this.page.locator('.qv-odds:enabled') });
      // Picks odds from the end of the list, because the first matches may start at any moment.
      const last = (await matches.count()) - 1;
      for (let left = Math.floor(this.random() * 4); left >= 0; left--) {
        const odds = matches.nth(last - left).locator('.qv-odds:enabled');
        await odds.first().click();
      }
      // Waits until the betslip's script has loaded and the selections are on the betslip.
      await this.page.waitForFunction(() => localStorage.getItem('betslip')?.includes('"selection"'));
    }
    if (!(await this.#slip.panel.isVisible())) {
      // Scrolls to the top, where the bottom bar is always visible. Scrolling down hides the bar.
      await this.page.evaluate(() => scrollTo(0, 0));
      await this.page.waitForTimeout(400);
      await this.tap(this.page.locator('mobile-menu-bottom').getByRole('button', { name: /^kupon/i }));
    }
    const bets = (await this.#onSlip()).length;
    const type = bets > 1 ? pick(this.random, ['singiel', 'kombi', 'system']) : 'singiel';
    await this.tap(this.#slip.panel.getByRole('button', { name: type, exact: true }));
    let parts = type === 'singiel' ? bets : 1;
    if (type === 'system') {
      const boxes = this.#slip.panel.getByRole('checkbox');
      for (const box of await boxes.all()) await box.uncheck();
      const isCombination = this.random() < 0.5;
      await boxes.nth(isCombination ? bets - 1 : 0).check();
      parts = isCombination ? 1 : bets;
    }
    // Picks a total stake that divides evenly among the bets, because the app would round any other total.
    const stake = (parts * (200 + Math.floor(this.random() * 150))) / 100;
    await this.#slip.type(this.#slip.field('Stawka całkowita').last(), stake.toFixed(2));
    await this.tap(this.#slip.keypad.getByRole('button', { name: 'ok', exact: true }));
  }

  async #compareMoney(): Promise<void> {
    for (const coupon of await this.#coupons()) {
      const before = this.#known.get(coupon.id);
      this.#money += coupon.payout.net - (before?.payout.net ?? 0);
      this.#known.set(coupon.id, coupon);
    }
    const held = await this.#balance();
    if (Math.abs(held - this.#money) > 0.001) {
      this.complain(`the account holds ${held}, by what was told it should be ${this.#money.toFixed(2)}`);
      this.#money = held;
    }
    const shown = this.page.getByText(new RegExp(`^\\s*${held.toFixed(2)} \\+`)).first();
    await shown.waitFor({ state: 'attached', timeout: 25_000 });
  }

  #onSlip = () =>
    this.page.evaluate(() => {
      const stored = JSON.parse(localStorage.getItem('betslip') ?? '{}') as { bets?: { selection: { id: number } }[] };
      return (stored.bets ?? []).map(({ selection }) => selection.id);
    });

  async #coupons(): Promise<MyBet[]> {
    const answer = await this.page.request.get(`/sportsbook/${PLACING}`, { headers: { Range: '=0-999' } });
    return (await answer.json()) as MyBet[];
  }

  async #newCoupons(): Promise<MyBet[]> {
    const fresh = (await this.#coupons()).filter(({ id }) => !this.#known.has(id));
    for (const coupon of fresh) this.#known.set(coupon.id, coupon);
    return fresh;
  }

  async #balance(): Promise<number> {
    const answer = await this.page.request.get('/sportsbook/_v1/clients/me');
    return ((await answer.json()) as ClientRecord).balance.real_money;
  }

  async #open(): Promise<void> {
    await this.page.goto('about:blank');
    await this.page.goto(`/#${LEAGUE}`);
    await this.page.locator('.qv-splash').waitFor({ state: 'hidden' });
  }

  protected async restart(): Promise<void> {
    await this.page.evaluate(() => localStorage.clear());
    await this.#open();
    await this.#newCoupons();
    this.#money = await this.#balance();
  }
}

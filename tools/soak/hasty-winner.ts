import type { Page } from '@playwright/test';
import { logInByRequest } from '../../e2e/support/log-in.ts';
import { Terminal } from '../../e2e/support/terminal.ts';
import { pick } from '../../operator/random.ts';
import type { Match } from '../../src/records/match.model.ts';
import type { MyBet } from '../../src/records/my-bet.model.ts';
import type { ClientRecord } from '../../src/records/system-settings.model.ts';
import { HastyPerson } from './hasty-person.ts';
import { answers } from './troubles.ts';

const SPORTSBOOK = '/sportsbook/_api/v1/';
const COUPONS = '/pl/zaklady/moje-zaklady';
/** Time limit in ms for the app to show a result. It is long enough for a busy machine. */
const TIMEOUT = 90_000;
const AMOUNT = /(\d[\d\s]*[.,]?\d*) PLN/;

const WORDS = 'soak-words';

/** Text patterns for the possible results, and whether money is paid in each case. */
type Signs = readonly (readonly [RegExp, 'paid' | 'nothing paid'])[];

/**
 * Simulates an impatient player who deposits money, withdraws it and collects winnings, or a cashier who pays out
 * tickets.
 */
export class HastyWinner extends HastyPerson {
  readonly #login: 'gracz' | 'kasjer';

  constructor(page: Page, url: string, random: () => number, login: 'gracz' | 'kasjer') {
    super(page, url, random);
    this.#login = login;
  }

  async start(): Promise<void> {
    // Stops the stand-in server's time. Otherwise, the player's balance could also change without his doing, for
    // example when a match ends.
    await this.control.holdTime();
    await logInByRequest(this.page, this.#login);
    // Records the text of every dialog and message. A fast tap may close them before the test can read them.
    await this.page.addInitScript((name) => {
      if (location.protocol !== 'http:' || window !== top) return;
      setInterval(() => {
        const words = new Set(JSON.parse(sessionStorage.getItem(name) ?? '[]') as string[]);
        const { size } = words;
        for (const one of document.querySelectorAll<HTMLElement>('[role=dialog], [role=status]'))
          words.add(one.innerText);
        if (words.size > size) sessionStorage.setItem(name, JSON.stringify([...words]));
      }, 30);
    }, WORDS);
    await this.#open('/pl');
  }

  protected async act(): Promise<void> {
    if (this.#login === 'kasjer') return this.#payTicketOut();
    const actions = [() => this.#fetchWin(), () => this.#cashOut(), () => this.#deposit(), () => this.#withdraw()];
    return pick(this.random, actions)();
  }

  protected async restart(): Promise<void> {
    await this.control.holdTime();
    await this.#open('/pl');
    await this.page.evaluate(() => localStorage.clear());
    await this.#open('/pl');
  }

  /** Pays out a ticket in cash. The screen must tell the cashier correctly whether the server has paid the ticket. */
  async #payTicketOut(): Promise<void> {
    const uuid = await this.control.sellWonTicket();
    // A cashier can only pay out tickets that she has scanned.
    await new Terminal(this.page).scan(uuid);
    await this.#button('Wypłata').click();
    await this.#makeTrouble('betslip/cashout/');
    await this.tap(this.#button('wypłata'));
    await this.#leave();
    const reported = await this.#listen([
      [/DOKONAJ WYPŁATY W KWOCIE/, 'paid'],
      [/brak możliwości wypłaty/, 'nothing paid'],
    ]);
    const ticket = await this.#coupon(uuid);
    this.#note('ticket, in cash', reported.text);
    if (reported.isPaid !== !ticket.isCashoutAvailable)
      this.complain(`told "${reported.text}", paid ${!reported.isPaid}`);
    if (reported.isPaid && reported.amount !== ticket.payout.net)
      this.complain(`told ${reported.text} of ${ticket.payout.net}`);
    // Closes the dialog that tells the cashier to hand out the money. The click may fail, because a fast tap or the
    // back button may already have closed the dialog.
    if (reported.isPaid)
      await this.#button('Potwierdź')
        .click({ timeout: 5_000 })
        .catch(() => undefined);
  }

  async #fetchWin(): Promise<void> {
    const uuid = await this.control.sellWonTicket();
    const { id } = await this.#coupon(uuid);
    await this.#open(`${COUPONS}/${uuid}`);
    await this.#compare('ticket, into the account', async () => {
      await this.#makeTrouble('betslip/cashout/');
      await this.tap(this.#button('Wypłata'));
      await this.#leave();
      return this.#listen([
        // The payout is confirmed on the ticket's page or in a notice. The notice must contain the ticket's number,
        // because the app may also show notices about earlier tickets.
        [new RegExp(`(Wypłacone|${id}: wypłacone)\\s+[\\d.,]+ PLN`), 'paid'],
        [/brak możliwości wypłaty/, 'nothing paid'],
      ]);
    });
  }

  async #cashOut(): Promise<void> {
    const { id, uuid } = await this.#placeBet();
    await this.#open(`${COUPONS}/${uuid}`);
    await this.#compare('cash-out', async () => {
      await this.#makeTrouble('betslip/cashout/');
      await this.tap(this.#button('Wypłać'));
      await this.#leave();
      const reported = await this.#listen([
        [/Podsumowanie[^]*Cash-out\s*[\d.,]+ PLN/, 'paid'],
        [new RegExp(`Kupon numer ${id} został wypłacony przed czasem`), 'paid'],
        [new RegExp(`Nic nie zostało wypłacone|${id} nie został wypłacony|Oferta nieaktualna`), 'nothing paid'],
      ]);
      return { ...reported, amount: (await this.#coupon(uuid)).payout.net };
    });
  }

  async #deposit(): Promise<void> {
    await this.#open('/pl/platnosci');
    await this.#button('Wpłata BLIK').click();
    const amount = 20 + Math.floor(this.random() * 50);
    await this.page.getByLabel('Kwota').fill(String(amount));
    await this.page.getByLabel('Kod BLIK').fill('123456');
    await this.#compare('deposit', async () => {
      await this.#makeTrouble('api/payment/');
      await this.tap(this.#button('Potwierdź'));
      const waiting = await this.#listen([
        [/Proszę potwierdź transakcję na telefonie/, 'nothing paid'],
        [/Nie wiemy, czy|nie powiodła się/i, 'nothing paid'],
      ]);
      if (!waiting.text.startsWith('Proszę')) {
        // The deposit may still succeed after an error message. The server's clock is moved forward, so that the money
        // arrives before the test makes another deposit.
        await this.control.stepTime(11_000);
        return { ...waiting, amount: undefined };
      }
      const isRestarted = await this.#leave();
      await this.control.stepTime(11_000);
      if (isRestarted) return { text: 'restarted', isPaid: true, amount };
      const reported = await this.#listen([
        [/Transakcja zakończona sukcesem|Wpłata[^.]*na Twoim koncie|wpłata[^.]*(dotarła|zaksięgowana)/i, 'paid'],
        [/nie została potwierdzona|wygasł/i, 'nothing paid'],
      ]);
      return { ...reported, amount };
    });
  }

  async #withdraw(): Promise<void> {
    await this.#open('/pl/platnosci/wypłata');
    await this.#button('Wypłata BANK_TRANSFER').click();
    await this.page.getByRole('button', { name: /^Konto/ }).click();
    await this.page.getByRole('button', { name: /^PL61/ }).click();
    // A different amount for each withdrawal, so that the test finds it in the list.
    const amount = 20 + this.stories.length / 100;
    await this.page.getByLabel('Kwota').fill(amount.toFixed(2));
    await this.#compare('withdrawal', async () => {
      await this.#makeTrouble('api/withdraw/');
      await this.tap(this.#button('Potwierdź'));
      const reported = await this.#listen([
        [new RegExp(`Wypłata została przyjęta|${amount.toFixed(2).replace('.', '[.]')} PLN`), 'paid'],
        [/Nie wiemy, czy|nie powiodła się/i, 'nothing paid'],
      ]);
      return { ...reported, amount: -amount };
    });
  }

  /**
   * Runs `work`, and reports an error if the balance has changed by a different amount than the app has told the
   * player.
   */
  async #compare(
    action: string,
    work: () => Promise<{ text: string; isPaid: boolean; amount?: number }>,
  ): Promise<void> {
    const before = await this.#balance();
    const { text, isPaid, amount } = await work();
    this.#note(action, text);
    // Even after a broken connection, the request may still reach the server a moment later.
    await this.page.waitForTimeout(500);
    const change = Math.round(100 * ((await this.#balance()) - before)) / 100;
    if (amount !== undefined && change !== (isPaid ? amount : 0))
      this.complain(`${action}: told "${text}" (${amount}), the account has ${change}`);
  }

  async #listen(signs: Signs): Promise<{ text: string; isPaid: boolean; amount: number }> {
    for (const end = Date.now() + TIMEOUT; Date.now() < end; await this.page.waitForTimeout(100)) {
      const again = this.page.getByRole('dialog').getByRole('button', { name: 'Sprawdź ponownie' });
      if (await again.isVisible()) await this.tap(again).catch(() => undefined);
      const words = await this.page.evaluate(
        (name) =>
          [document.body.innerText, ...(JSON.parse(sessionStorage.getItem(name) ?? '[]') as string[])].join('\n'),
        WORDS,
      );
      for (const [sign, outcome] of signs) {
        const [text] = sign.exec(words) ?? [];
        if (!text) continue;
        const after = words.slice(words.indexOf(text));
        const amount = Number(AMOUNT.exec(after)?.[1]?.replace(/\s/g, '').replace(',', '.'));
        return { text, isPaid: outcome === 'paid', amount };
      }
    }
    return { text: 'nothing', isPaid: false, amount: 0 };
  }

  async #makeTrouble(path: string): Promise<void> {
    await this.page.evaluate((name) => sessionStorage.removeItem(name), WORDS);
    this.trouble = pick(this.random, Object.keys(answers));
    const fault = answers[this.trouble];
    if (fault) await this.control.failNext(path, { method: path.startsWith('api') ? 'POST' : 'PUT', ...fault });
  }

  /** An impatient person may go back or restart the app. Returns whether he has restarted it. */
  async #leave(): Promise<boolean> {
    const chance = this.random();
    if (chance > 0.4) return false;
    await this.page.waitForTimeout(50 + this.random() * 600);
    if (chance < 0.15) await this.#open('/pl/wyniki');
    else await this.page.evaluate(() => document.dispatchEvent(new Event('backbutton')));
    return chance < 0.15;
  }

  async #open(address: string): Promise<void> {
    const open = async () => {
      await this.page.goto('about:blank');
      await this.page.goto(`/#${address}`);
    };
    // The browser may still be going back, which interrupts this navigation. In that case, the navigation is repeated.
    await open().catch(async () => {
      await this.page.waitForTimeout(1_000);
      await open();
    });
    await this.page.locator('.qv-splash').waitFor({ state: 'hidden' });
  }

  #button = (name: string) => this.page.getByRole('button', { name, exact: true });

  #note(action: string, text: string): void {
    const reported = text
      .replace(/[\d.,]+/g, '…')
      .split('\n')[0]!
      .slice(0, 40);
    this.stories.push({ action, trouble: this.trouble, reported });
    if (text === 'nothing') this.complain(`${action}: nobody told anything`);
  }

  async #placeBet(): Promise<MyBet> {
    const { request } = this.page;
    const list = await request.get(`${SPORTSBOOK}offer/matches/?is_live=false&sports_groups_ids=1006`);
    const { id, rate } = pick(this.random, (await list.json()) as Match[]).primaryMarkets[0]!.selections[0]!;
    const bets = [{ type: 'single', total_stake: 5, bet_items: [{ id, rate, stake: 5 }] }];
    const answer = await request.post(`${SPORTSBOOK}betslip/`, {
      data: { bet_mode: 'real', currency: 'PLN', rate_type: 'decimal', type: 'single', bets },
    });
    return (await answer.json()) as MyBet;
  }

  async #coupon(uuid: string): Promise<MyBet> {
    return (await (await this.page.request.get(`${SPORTSBOOK}betslip/details/${uuid}`)).json()) as MyBet;
  }

  async #balance(): Promise<number> {
    const answer = await this.page.request.get('/sportsbook/_v1/clients/me');
    return ((await answer.json()) as ClientRecord).balance.real_money;
  }
}

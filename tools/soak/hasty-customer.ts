import type { Locator } from '@playwright/test';
import { Terminal } from '../../e2e/support/terminal.ts';
import { pick } from '../../operator/random.ts';
import type { AcceptorTransactionsResponse } from '../../src/records/cash-acceptor.model.ts';
import type { MyBet } from '../../src/records/my-bet.model.ts';
import { HastyPerson } from './hasty-person.ts';
import { answers } from './troubles.ts';

const SPORTSBOOK = '/sportsbook/_api/v1/';
const TIMEOUT = 120_000;
const NOTES = [10, 20, 50, 100];

/**
 * Simulates impatient customers of a shop terminal. They insert notes and are paid in vouchers, and sometimes the
 * printer has no paper.
 */
export class HastyCustomer extends HastyPerson {
  /** Total amount that the customers have inserted or won, in cents. */
  #owed = 0;
  #ticket = '';

  async start(): Promise<void> {
    await this.control.holdTime();
    await this.page.addInitScript(() => {
      let drawn = '';
      const { drawImage } = CanvasRenderingContext2D.prototype;
      CanvasRenderingContext2D.prototype.drawImage = function (this: CanvasRenderingContext2D, ...args: unknown[]) {
        drawn = (args[0] as HTMLImageElement).src ?? '';
        Reflect.apply(drawImage, this, args);
      };
      // Imitates the terminal's printer. Printed receipts are kept in the local storage, so that they survive a reload.
      Object.assign(globalThis, {
        TerminalPrint: () => {
          if (localStorage.getItem('soak-paper') === 'none') throw new Error('Brak papieru');
          const papers = JSON.parse(localStorage.getItem('soak-papers') ?? '[]') as string[];
          localStorage.setItem('soak-papers', JSON.stringify([...papers, drawn]));
        },
      });
    });
    // If a payout gets no response, the app opens a dialog at some later time. This handler answers the dialog whenever
    // it appears.
    await this.page.addLocatorHandler(this.#questions.last(), () => this.#answer(), { noWaitAfter: true });
    await this.#open();
    this.#owed = await this.#credit();
  }

  get #questions(): Locator {
    const places = this.page.getByRole('dialog').or(this.page.locator('my-bets-details'));
    return places.getByRole('button', { name: /^(Sprawdź|Wydrukuj) ponownie$/ });
  }

  protected act(): Promise<void> {
    const actions = [
      () => this.#insert(),
      () => this.#insert(),
      () => this.#payCreditOut(),
      () => this.#payTicketOut('Wypłata cashvio'),
      () => this.#payTicketOut('Wypłata'),
    ];
    return pick(this.random, actions)();
  }

  protected async restart(): Promise<void> {
    await this.control.holdTime();
    await this.#open();
  }

  /** Checks that all of the money is either in the terminal's credit or on exactly one voucher. */
  override async end(): Promise<void> {
    await this.control.reset();
    await this.#settle();
    await this.page.waitForTimeout(12_000);
    const papers = await this.page.evaluate(() => JSON.parse(localStorage.getItem('soak-papers') ?? '[]') as string[]);
    const vouchers = papers.filter((one) => one.includes('/vouchers/'));
    const twice = vouchers.length - new Set(vouchers).size;
    if (twice > 0) this.complain(`${twice} vouchers were printed twice`);
    const printed = vouchers.reduce((sum, one) => sum + toCents(new URL(one).searchParams.get('amount')), 0);
    const credit = await this.#credit();
    if (printed + credit !== this.#owed)
      this.complain(`${this.#owed} were put in and won, ${printed} printed, ${credit} are left (all in cents)`);
  }

  async #insert(): Promise<void> {
    await this.#makeTrouble('acceptor-transactions');
    const acceptor = this.page.locator('note-acceptor');
    await acceptor.locator('.tab').click();
    const note = pick(this.random, NOTES);
    const button = acceptor.getByRole('button', { name: String(note), exact: true, includeHidden: true });
    await button.click();
    // Waits a frame, because until then the note acceptor still shows the result for the previous note.
    await this.page.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve))));
    const taken = acceptor.locator('output', { hasText: /przyjęto|nie przyjmuje|zwrócono/ });
    await taken.waitFor();
    if ((await taken.textContent())!.includes(`${note} przyjęto`)) this.#owed += 100 * note;
    await acceptor.locator('.tab').click();
    await this.#leave();
    await this.#settle('note');
  }

  async #payCreditOut(): Promise<void> {
    const button = this.page.locator('terminal-account').getByRole('button', { name: 'Wypłać' });
    if (!(await button.isVisible())) return this.#insert();
    await this.#makeTrouble('cash/cashvio-cashout/');
    await this.#dropPaper();
    await button.click();
    await this.tap(this.page.getByRole('dialog').getByRole('button', { name: 'potwierdź' }));
    await this.#leave();
    await this.#settle('credit, as a voucher');
  }

  async #payTicketOut(name: string): Promise<void> {
    const uuid = await this.control.sellWonTicket();
    this.#ticket = uuid;
    await this.#open();
    await new Terminal(this.page).scan(uuid);
    await this.#makeTrouble('betslip/cashout/');
    await this.#dropPaper();
    await this.tap(this.page.getByRole('button', { name, exact: true }));
    await this.#leave();
    await this.#settle(`ticket, "${name}"`);
    const answer = await this.page.request.get(`${SPORTSBOOK}betslip/details/${uuid}`);
    const { isCashoutAvailable, payout } = (await answer.json()) as MyBet;
    if (isCashoutAvailable) this.complain('the ticket is not paid');
    else this.#owed += Math.round(100 * payout.net);
  }

  /** Answers all of the app's dialogs, until no more appear. */
  async #settle(action?: string): Promise<void> {
    const dialog = this.page.getByRole('dialog');
    let reported = 'done';
    let calm = 0;
    for (const end = Date.now() + TIMEOUT; calm < 8; await this.page.waitForTimeout(100)) {
      if (Date.now() > end) {
        this.complain(`the screen still says "${(await dialog.allInnerTexts()).join()}"`);
        return this.restart();
      }
      if (await this.page.getByText('brak możliwości wypłaty').isVisible()) reported = 'refused';
      // While winnings are paid into the terminal's credit, no dialog is open. Only a busy button shows that the app is
      // still working.
      const isBusy = (await dialog.or(this.page.locator('[aria-busy=true]')).count()) > 0;
      calm = isBusy ? 0 : calm + 1;
      if (!(await this.#questions.last().isVisible())) continue;
      reported =
        (
          await this.#questions
            .last()
            .textContent()
            .catch(() => null)
        )?.trim() ?? reported;
      await this.#answer();
    }
    await this.page.evaluate(() => localStorage.removeItem('soak-paper'));
    if (!action) return;
    this.stories.push({ action, trouble: this.trouble, reported });
    if (reported === 'refused') this.complain(`${action}: was told "no"`);
  }

  /**
   * Presses the buttons in dialogs about payouts with an unknown outcome. Buttons covered by another dialog are
   * skipped.
   */
  async #answer(): Promise<void> {
    await this.page.evaluate(() => localStorage.removeItem('soak-paper'));
    for (const button of await this.#questions.all()) await button.click({ timeout: 1_000 }).catch(() => undefined);
    // Before it prints the voucher, the app may ask for the ticket's code, as proof that the customer holds the ticket.
    const code = this.page.getByPlaceholder('Kod kuponu');
    const isAskedFor = this.page.getByText('Zeskanuj kupon ponownie').waitFor({ timeout: 500 });
    // The dialog for typing the code opens a moment after the message that asks the customer to scan the ticket again.
    const canType = isAskedFor.then(() => code.waitFor({ timeout: 5_000 }));
    if (!(await canType.then(() => true).catch(() => false))) return;
    await code.fill(this.#ticket);
    await code.press('Enter');
  }

  async #makeTrouble(path: string): Promise<void> {
    this.trouble = pick(this.random, Object.keys(answers));
    const fault = answers[this.trouble];
    if (fault) await this.control.failNext(path, { method: 'PUT', ...fault });
  }

  async #dropPaper(): Promise<void> {
    if (this.random() < 0.3) await this.page.evaluate(() => localStorage.setItem('soak-paper', 'none'));
  }

  async #leave(): Promise<void> {
    const chance = this.random();
    if (chance > 0.4) return;
    await this.page.waitForTimeout(50 + this.random() * 3_000);
    if (chance < 0.2) await this.#open();
    else {
      await this.page.goBack();
      if (/blank|scanner/.test(this.page.url())) await this.#open();
      else await this.#hasStarted();
    }
  }

  async #open(address = '/pl'): Promise<void> {
    await this.page.goto(address);
    await this.#hasStarted();
  }

  async #hasStarted(): Promise<void> {
    await this.page.locator('terminal-account b').waitFor();
    // This element appears after the app has checked the payouts that were unfinished when it was last closed.
    await this.page.locator('payout-dialog').waitFor({ state: 'attached' });
  }

  async #credit(): Promise<number> {
    const answer = await this.page.request.put(`${SPORTSBOOK}cash/acceptor-transactions/`, { data: [] });
    return toCents(((await answer.json()) as AcceptorTransactionsResponse).realMoney);
  }
}

const toCents = (amount: unknown): number => Math.round(100 * Number(amount));

import type { Page } from '@playwright/test';
import type { Match } from '../src/records/match.model.ts';
import type { MyBet } from '../src/records/my-bet.model.ts';
import { BetslipPanel, LEAGUE } from './support/betslip.ts';
import { ReceiptTray, coverCamera, pointCameraAtTray } from './support/receipt-tray.ts';
import { logIn } from './support/log-in.ts';
import { tapTwice } from './support/tap-twice.ts';
import { test as atTerminal } from './support/terminal.ts';
import { expect, test } from './support/test.ts';

test.use({ serverTime: '2027-03-15T12:00:00Z' });

test("a cashier's day: from a printed login to the report of the till", async ({ control, open, page }) => {
  await pointCameraAtTray(page);
  await open('/pl?fakeApi=1');
  const { now } = await control.holdTime();
  const tray = new ReceiptTray(page);
  const slip = new BetslipPanel(page);
  const dialog = page.getByRole('dialog');
  const button = (name: string) => page.getByRole('button', { name, exact: true });

  await test.step('prints a login and uses it', async () => {
    await logIn(page, 'kasjer');
    await page.getByRole('button', { name: /Generate Login/ }).click();
    await dialog.getByLabel('Login').fill('kasjer');
    await dialog.getByLabel('Hasło').fill('Kasjer+2027');
    await dialog.getByLabel('PIN').fill('0412');
    await button('Wygeneruj').click();
    await tray.has(1);
    await button('menu').click();
    await button('Wyloguj').click();
    await expect(page.getByText('panel sprzedawcy')).toBeHidden();

    await button('menu').click();
    await button('Sprawdź zakład').click();
    await dialog.getByLabel('PIN').fill('0413');
    await button('Zaloguj się').click();
    await expect(dialog.getByRole('alert')).toContainText('Nieprawidłowy PIN');
    await expect(dialog.getByLabel('PIN')).toHaveValue('');
    await dialog.getByLabel('PIN').fill('0412');
    await button('Zaloguj się').click();
    await expect(page.getByText('panel sprzedawcy')).toBeVisible();
  });

  const match = await comingMatch(page);
  const selection = match.primaryMarkets[0]!.selections[0]!;

  await test.step("sells a customer's betslip", async () => {
    const code = await storeBetslip(page, `?betslip=single+${selection.id},12.5,${selection.rate.decimal}`);
    await coverCamera(page, true);
    await button('menu').click();
    await button('Sprawdź zakład').click();
    await dialog.getByLabel('Kod kuponu').fill(code.toLowerCase());
    await button('Następny').click();
    await slip.placeButton.click();
    await expect(dialog).toContainText('12.5 PLN');
    // The odds fall while the customer counts his money. He then raises the stake.
    await control.changeSelection(selection.id, { odds: 1.5 });
    await expect(slip.rows.locator('.sb-rate')).toHaveText('1.50');
    await button('otrzymano').click();
    await expect(slip.panel.getByRole('alert')).toContainText('na 1.50');
    await slip.stake(slip.field('Stawka całkowita'), '20');
    await slip.panel.getByRole('button', { name: 'potwierdź' }).click();
    await expect(dialog).toContainText('20 PLN');
    await control.failNext(BETSLIP, { method: 'POST', delay: 1_500 });
    await button('otrzymano').dblclick();
    await expect(button('otrzymano')).toBeHidden();
    await expect(dialog).toContainText('Twój zakład jest przetwarzany');
    // The back button must not close the dialog while the bet is being placed. If it did, the next customer's bets
    // could be added to this betslip.
    await page.evaluate(() => document.dispatchEvent(new Event('backbutton')));
    await expect(dialog).toContainText('Twój zakład został postawiony');
    await expect(slip.panel).toBeVisible();
    await dialog.getByRole('button', { name: 'zamknij' }).click();
    await tray.has(2);
    expect(await tray.code()).toBe((await coupons(page))[0]!.uuid);
  });

  await test.step('pays out what the ticket has won', async () => {
    await control.endMatch(match.id, { results: { [selection.id]: 'won' } });
    await button('menu').click();
    await button('Sprawdź zakład').click();
    await coverCamera(page, false);
    await button('Wypłata').waitFor();
    await tray.turn('Brak papieru');
    await button('Wypłata').click();
    await tapTwice(button('wypłata'), 300);
    await expect(dialog).toContainText('DOKONAJ WYPŁATY W KWOCIE');
    await expect(page.locator('ui-error-snack')).toHaveText('Brak papieru');
    await expect(dialog).toHaveCount(1);
    await button('Potwierdź').click();
    await expect(dialog).toContainText('Drukarka nie przyjęła wydruku');
    await tray.turn('Brak papieru');
    await button('Potwierdź').click();
    await tray.has(3);
  });

  await test.step('prints a report that matches the records', async () => {
    await open('/pl/raporty-dzienne?fakeApi=1');
    const dayOf = (date: Date) => date.toLocaleDateString('pl', { timeZone: 'Europe/Warsaw' });
    const isToday = (date?: string) => dayOf(new Date(date ?? 0)) === dayOf(new Date(now));
    const all = await coupons(page);
    const sold = all.filter(({ merchantData, created }) => merchantData && isToday(created));
    const paid = all.filter(({ merchantData }) => isToday(merchantData?.payoutInfo?.date));
    const total = (amounts: number[]) => amounts.reduce((sum, amount) => sum + amount, 0).toFixed(2);

    for (const day of ['data od', 'data do']) {
      await page.getByLabel(day).click();
      await page.locator('.mat-calendar-body-today').click();
      await expect(page.locator('mat-calendar')).toHaveCount(0);
      // Without this pause, the app would take the next tap for the second half of a double tap, and ignore it.
      await page.waitForTimeout(500);
    }
    await page.getByRole('button', { name: 'pokaż okres' }).click();
    const rows = page.locator('daily-report-summary section').filter({ hasText: 'sprzedawcy' });
    await expect(rows).toContainText(
      `środki pieniężne w: ${total(sold.map(({ totalStake }) => totalStake.gross))} PLN`,
    );
    await expect(rows).toContainText(`wypłata: ${total(paid.map(({ payout }) => payout.net))} PLN`);
    await page.getByRole('button', { name: 'wydrukuj okres' }).click();
    await tray.has(1);
  });
});

atTerminal(
  "a terminal's e-coupon has its number on the screen, even without paper",
  async ({ control, page, terminal }) => {
    await control.holdTime();
    await terminal.open(LEAGUE);
    const { tray } = terminal;
    const slip = new BetslipPanel(page);
    const dialog = page.getByRole('dialog');
    const stake = async (match: number) => {
      await page.locator('match-item').nth(match).locator('.qv-odds').first().click();
      await slip.stake(slip.field('Stawka całkowita'), '20');
    };
    const store = async (match: number) => {
      await stake(match);
      await slip.panel.getByRole('button', { name: 'e-kupon' }).click();
      const code = await dialog.filter({ hasText: 'Twój e-kupon został postawiony' }).locator('b').textContent();
      await dialog.getByRole('button', { name: 'Zamknij' }).click();
      return code;
    };
    const place = async (match: number) => {
      await stake(match);
      await slip.placeButton.click();
      await dialog.getByRole('button', { name: 'zamknij', exact: true }).click();
    };
    const code = await store(0);
    await tray.has(1);
    expect(await tray.code()).toBe(code);
    await expect(slip.rows).toHaveCount(0);

    await tray.turn('Brak papieru');
    expect(await store(1)).toMatch(/^[A-Z\d]{8}$/);
    await tray.turn('Brak papieru');
    await place(2);
    // The two receipts are the first e-coupon and the ticket. The printer had no paper for the second e-coupon, and an
    // e-coupon is never printed later, because the next customer could take it.
    await tray.has(2);

    await tray.turn('Brak papieru');
    await place(3);
    await dialog.getByRole('button', { name: 'anuluj' }).click();
    expect(await store(4)).toMatch(/^[A-Z\d]{8}$/);
    await expect(slip.rows).toHaveCount(1);
    await expect(dialog).toHaveCount(0);
  },
);

const BETSLIP = '/sportsbook/_api/v1/betslip/';

const coupons = async ({ request }: Page): Promise<MyBet[]> => (await request.get(BETSLIP)).json();

async function comingMatch({ request }: Page): Promise<Match> {
  const answer = await request.get('/sportsbook/_api/v1/offer/matches/?is_live=false&sports_groups_ids=1006');
  return ((await answer.json()) as Match[])[0]!;
}

const storeBetslip = async ({ request }: Page, payload: string): Promise<string> =>
  ((await (await request.post(`${BETSLIP}cache/`, { data: { ttl: 600, payload } })).json()) as { id: string }).id;

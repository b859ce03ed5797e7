import type { Page } from '@playwright/test';
import type { MyBet } from '../src/records/my-bet.model';
import { BetslipPanel, LEAGUE } from './support/betslip.ts';
import { logInByRequest, sendPassword } from './support/log-in.ts';
import { Terminal } from './support/terminal.ts';
import { expect, test as base } from './support/test.ts';

const LIST = '/pl/zaklady/moje-zaklady';
const amount = (value: number) =>
  `${value.toLocaleString('pl-PL', { minimumFractionDigits: 2, useGrouping: 'always' })} PLN`;

/** The player's coupons and balance, read from the server without the app. */
class Records {
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
  }

  coupons = async (status = ''): Promise<MyBet[]> =>
    (
      await this.#page.request.get(`/sportsbook/_api/v1/betslip/?status=${status}`, { headers: { range: '=0-59' } })
    ).json();
  balance = async (): Promise<number> => {
    const answer = await this.#page.request.get('/wallet-api/api/user/get-balance/?product_type=sportsbook');
    return ((await answer.json()) as { balance: number }).balance;
  };
  /** An open combination bet whose matches haven't started. */
  openCombi = async () => (await this.coupons('open')).findLast(({ type }) => type === 'combi')!;
}

/**
 * Each test starts with a logged-in player. Matches, odds and cash-out offers don't change until the test changes them.
 */
const test = base.extend<{ records: Records }>({
  records: async ({ control, page }, use) => {
    await control.holdTime();
    await logInByRequest(page);
    await use(new Records(page));
  },
});

const rows = (page: Page) => page.locator('my-bets-list-item-mobile');
const tab = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const takeOffer = (page: Page) => page.getByRole('button', { name: 'Wypłać', exact: true });
const summary = (page: Page) => page.getByRole('dialog', { name: 'Podsumowanie' });

test('cashing out a bet adds exactly the amount in the summary to the balance', async ({
  records,
  control,
  open,
  page,
}) => {
  await open(LEAGUE);
  const slip = new BetslipPanel(page);
  await slip.fill(0);
  await slip.stake(slip.field('Stawka całkowita'), '20');
  await slip.placeButton.click();
  await page.getByRole('dialog').getByRole('button', { name: 'zamknij' }).click();
  const [coupon] = await records.coupons();

  await page.getByRole('button', { name: 'menu' }).click();
  await page
    .getByRole('link', { name: /Moje zakłady/ })
    .last()
    .click();
  await tab(page, 'Otwarte');
  const offer = rows(page).first().locator('.fast-payout');
  await expect(offer).toContainText(amount(coupon!.earlyAmount!).replace(' PLN', ''));
  const selection = coupon!.bets[0]!.betItems[0]!;
  await control.changeSelection(selection.selection.id, { odds: selection.rate.decimal / 2 });
  await control.stepTime(5_000);
  await expect(offer).toHaveClass(/is-increased/);
  await rows(page).first().click();

  const before = await records.balance();
  await takeOffer(page).dblclick();
  const [paid] = await records.coupons();
  await expect(summary(page)).toContainText(`Cash-out${amount(paid!.payout.net)}`);
  expect(await records.balance()).toBeCloseTo(before + paid!.payout.net, 10);
  await summary(page).getByRole('button', { name: 'zamknij', exact: true }).click();
  await expect(takeOffer(page)).toBeHidden();
});

test('a cash-out is confirmed to the player, although answers are lost and he has left the page', async ({
  records,
  control,
  open,
  page,
}) => {
  const { uuid, id } = await records.openCombi();
  await open(`${LIST}/${uuid}`);
  await control.failNext(`cashout/${uuid}`, { method: 'PUT', drop: true, processed: true });
  await control.failNext(`cashout/${uuid}`, { method: 'PUT', status: 502, body: '<html>', times: 2 });
  await takeOffer(page).dblclick();
  await page.goBack();
  await expect(page.getByText(`Kupon numer ${id} został wypłacony przed czasem`)).toBeVisible();
  expect((await records.coupons()).find((coupon) => coupon.id === id)!.bonusInfo?.earlyCashout).toBe(true);
});

test('a cash-out that is paid only after the connection broke is never reported as unpaid', async ({
  records,
  control,
  open,
  page,
}) => {
  await control.setSwitches({ idempotencyKeys: false });
  const { uuid } = await records.openCombi();
  await open(`${LIST}/${uuid}`);
  await control.failNext(`cashout/${uuid}`, { method: 'PUT', cut: true });
  const sent = page.waitForRequest((request) => request.method() === 'PUT');
  await takeOffer(page).click();
  await page.waitForTimeout(2_000);
  await expect(page.getByText('Nic nie zostało wypłacone')).toBeHidden();
  await expect(page.getByText('Kupon mógł zostać wypłacony')).toBeVisible();
  await page.request.fetch(await sent);
  await expect(page.getByText('został wypłacony przed czasem')).toBeVisible();
  await expect(takeOffer(page)).toBeHidden({ timeout: 5_000 });
});

test('a cash-out is stopped when its amount changes while the button is pressed', async ({
  records,
  control,
  open,
  page,
}) => {
  const { uuid, bets } = await records.openCombi();
  await open(`${LIST}/${uuid}`);
  const panel = page.locator('my-bets-details-early-cashout .amount');
  const read = await panel.textContent();
  await takeOffer(page).hover();
  await page.mouse.down();
  const { selection, rate } = bets[0]!.betItems[0]!;
  await control.changeSelection(selection.id, { odds: rate.decimal * 1.5 });
  await control.stepTime(5_000);
  await expect(panel).not.toHaveText(read!);
  await page.mouse.up();
  await expect(page.getByRole('dialog', { name: /^kupon/ })).toContainText('Kwota wypłaty zmieniła się');
  await page.getByRole('dialog').getByRole('button', { name: 'Zamknij' }).click();

  await control.changeSelection(selection.id, { suspended: true });
  await control.stepTime(5_000);
  await expect(takeOffer(page)).toBeDisabled();
});

test('every coupon shows the amounts on record, in the list and on its page', async ({ records, open, page }) => {
  const all = await records.coupons();
  expect(new Set(all.map(({ status }) => status.name)).size).toBeGreaterThanOrEqual(5);
  await open(LIST);
  await expect(rows(page)).toHaveCount(all.length);
  for (const [index, coupon] of all.entries()) {
    const { gross, net } = coupon.payout;
    const isReturned = coupon.status.label === 'return';
    const shown = coupon.earlyAmount ?? (isReturned ? gross : net);
    await expect(rows(page).nth(index)).toContainText(shown ? amount(shown).replace(' PLN', '') : '-');
  }
  const kinds = new Map(all.map((coupon) => [`${coupon.type} ${coupon.status.name}`, coupon]));
  for (const coupon of kinds.values()) {
    await open(`${LIST}/${coupon.uuid}`);
    const isOpen = coupon.status.label === 'open';
    const figures = page.locator('my-bets-details-info');
    await expect(figures).toContainText(
      isOpen ? `Możliwa wygrana${amount(coupon.possibleWinnings.max)}` : `wypłata${amount(coupon.payout.net)}`,
    );
    await expect(figures).toContainText(amount(coupon.totalStake.gross));
  }
});

test('no coupon status breaks inside a word or overlaps the column beside it', async ({ records, open, page }) => {
  await open(LIST);
  await expect(rows(page)).toHaveCount((await records.coupons()).length);
  await expect(rows(page).filter({ hasText: 'wypłacony wcześniej' })).toHaveCount(1);
  for (const size of ['100%', '115%', '130%'])
    for (const width of [360, 390, 412, 430]) {
      await page.setViewportSize({ width, height: 844 });
      await page.evaluate((fontSize) => Object.assign(document.documentElement.style, { fontSize }).length, size);
      const broken = await page.locator('.qv-coupon .qv-cap').evaluateAll((all) =>
        all.flatMap((status) =>
          [...status.textContent.matchAll(/\S+/g)].flatMap(({ 0: word, index }) => {
            const range = new Range();
            range.selectNodeContents(status.parentElement!.previousElementSibling!);
            const type = range.getBoundingClientRect();
            range.setStart(status.firstChild!, index);
            range.setEnd(status.firstChild!, index + word.length);
            const { left, right, height } = range.getBoundingClientRect();
            return height > 1.5 * type.height || left < type.right || right > innerWidth ? word : [];
          }),
        ),
      );
      expect.soft(broken, `${width} px, ${size}`).toEqual([]);
    }
});

test(`a system's combinations open by their size, and "Wstecz" returns to the coupon`, async ({
  records,
  open,
  page,
}) => {
  const system = (await records.coupons('open')).find(({ type }) => type === 'system')!;
  await open(`${LIST}/${system.uuid}`);
  await page.getByRole('button', { name: /System 3\/4/ }).click();
  await expect(page.getByRole('heading', { name: /^kombinacja/ })).toHaveText(
    ['1 z 3', '2 z 3', '3 z 3'].map((one) => `kombinacja ${one}`),
  );
  await page.getByRole('link', { name: 'Wstecz' }).click();
  await expect(page.getByRole('button', { name: /System 2\/4/ })).toBeVisible();
});

test('long lists are paged, and of two requests the later one decides what is shown', async ({
  records,
  control,
  open,
  page,
}) => {
  await page.request.post('/control/coupons/settled', { data: { login: 'gracz', count: 300 } });
  await open(LIST);
  const active = page.locator('.qv-pager .is-active');
  const turn = (name: string) => page.locator('.qv-pager').getByRole('button', { name, exact: true }).click();
  await turn('3');
  await expect(active).toHaveText('3');
  await control.failNext('betslip/', { status: 500 });
  await turn('4');
  await expect(page.getByText('Problemy z połączeniem')).toBeVisible();
  await expect(active).toHaveText('3');
  await turn('4');
  await expect(active).toHaveText('4');
  await rows(page).nth(10).click();
  await page.getByRole('button', { name: 'Wstecz' }).click();
  await expect(active).toHaveText('4');
  await expect(rows(page).nth(10)).toBeInViewport();
  await tab(page, 'Stawka');
  await expect(active).toHaveText('1');

  await control.failNext('status=lost', { delay: 1_500 });
  await tab(page, 'Przegrane');
  await tab(page, 'Zwroty');
  await page.waitForTimeout(2_000);
  const count = (await records.coupons('return')).length;
  expect(count).toBeGreaterThan(20);
  await expect(rows(page)).toHaveText(Array.from({ length: 20 }, () => /zwrot/));
});

test("the next player sees none of the last player's bets", async ({ records, control, open, page }) => {
  const { uuid } = await records.openCombi();
  await open(LIST);
  await expect(rows(page).first()).toBeVisible();
  await page.request.post('/control/accounts/log-out', { data: { login: 'gracz' } });
  await expect(page.getByText('Zaloguj się, aby zobaczyć swoje zakłady')).toBeVisible();
  await expect(rows(page)).toHaveCount(0);
  // The login dialog opens by itself when the session ends.
  await sendPassword(page, 'premia');
  await page.getByRole('dialog', { name: 'Ustaw pin' }).getByRole('button', { name: 'Zamknij' }).click();
  await expect(page.getByText('Lista jest pusta')).toBeVisible();

  await open(`${LIST}/${uuid}`);
  await expect(page.locator('my-bets-details-info')).toBeVisible();
  await page.request.post('/control/accounts/log-out', { data: { login: 'premia' } });
  await expect(page.locator('my-bets-details-info')).toBeHidden();
  await sendPassword(page, 'premia');
  await page.getByRole('dialog', { name: 'Ustaw pin' }).getByRole('button', { name: 'Zamknij' }).click();
  await expect(page.locator('my-bets-details-info')).toBeVisible();
  await control.reset();
});

test.describe('won tickets without an account', () => {
  const OPENED_BY_CODE = { terminal: 'TERMINALWYGRANA2027001', cashier: 'KASAWYGRANA20270000001' };
  const button = (page: Page, name = 'Wypłata') => page.getByRole('button', { name, exact: true });

  test('are paid once to the player who is logged in, even when the answer is lost', async ({
    records,
    control,
    open,
    page,
  }) => {
    const before = await records.balance();
    await open(`${LIST}/${OPENED_BY_CODE.terminal}`);
    await button(page).dblclick();
    await expect(page.getByText('Wypłacone 22,00 PLN')).toBeVisible();
    await expect(button(page)).toBeHidden();

    await open(`${LIST}/${OPENED_BY_CODE.cashier}`);
    // The app is closed before the payout's response arrives. At its next start, it asks the server about that payout.
    await control.failNext('cashout/', { method: 'PUT', hang: true, processed: true });
    await button(page).click();
    await open();
    const [id] = /\d+/.exec(await page.getByRole('dialog').getByRole('alert').innerText())!;
    await page.getByRole('dialog').getByRole('button', { name: 'Sprawdź ponownie' }).click();
    await expect(page.getByText(`Kupon numer ${id}: wypłacone 22.00 PLN`)).toBeVisible();
    expect(await records.balance()).toBe(before + 44);
  });

  test('are paid out by a cashier, who sees when to hand over the money', async ({ control, open, page }) => {
    await logInByRequest(page, 'kasjer');
    await open(`${LIST}/${OPENED_BY_CODE.terminal}`);
    await expect(page.locator('my-bets-details-info')).toBeVisible();
    await expect(button(page), 'she has not seen the ticket').toBeHidden();
    await new Terminal(page).scan(OPENED_BY_CODE.terminal);
    await button(page).click();
    const dialog = page.getByRole('dialog');
    await expect(dialog).toContainText('Przygotuj środki ale nie dokonuj jeszcze wypłaty');
    await control.failNext('cashout/', { method: 'PUT', status: 400, body: { detail: 'kasa zamknięta' } });
    await button(page, 'wypłata').click();
    await expect(page.getByText('brak możliwości wypłaty: kasa zamknięta')).toBeVisible();
    await button(page, 'wypłata').dblclick();
    await expect(dialog).toContainText('DOKONAJ WYPŁATY W KWOCIE');
    await expect(dialog).toContainText('22 PLN');
    await dialog.getByRole('button', { name: 'Potwierdź' }).click();
    await expect(page.getByText('Wypłacone : ')).toBeVisible();

    await page.getByRole('button', { name: 'Wydrukuj potwierdzenie wypłaty' }).click();
    await page.getByLabel('imię').fill('Jan');
    await page.getByLabel('nazwisko').fill('Nowak');
    await page.getByLabel('PESEL').fill('1234567+901');
    await button(page, 'drukuj').click();
    await expect(dialog).toContainText('nieprawidłowy PESEL');
    const sent = page.waitForRequest(/confirmation_document/);
    await page.getByLabel('PESEL').fill('12345678901');
    await button(page, 'drukuj').click();
    expect((await sent).postDataJSON()).toEqual({ first_name: 'Jan', last_name: 'Nowak', pesel: '12345678901' });
    await expect(dialog).toBeHidden();
  });
});

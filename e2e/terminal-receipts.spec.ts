import type { Page } from '@playwright/test';
import type { Match } from '../src/records/match.model.ts';
import type { MyBet } from '../src/records/my-bet.model.ts';
import { setOption } from './support/app-objects.ts';
import { logInByRequest } from './support/log-in.ts';
import type { ReceiptTray } from './support/receipt-tray.ts';
import { test as base } from './support/terminal.ts';
import { expect } from './support/test.ts';

const SPORTSBOOK = '/sportsbook/_api/v1/';

/** Each test starts on a terminal that has logged itself in. */
const test = base.extend<{ tray: ReceiptTray }>({
  tray: async ({ page, terminal }, use) => {
    await page.goto('/pl?fakeApi=1');
    await expect(page.locator('coupon')).toBeAttached();
    await expect(page.getByText('200.00').first()).toBeVisible();
    await use(terminal.tray);
  },
});

test('a coupon is printed once, however often and in whatever way it is requested', async ({
  control,
  page,
  terminal,
  tray,
}) => {
  await control.holdTime();
  const coupon = await place(page);
  await push(page, coupon, 2);
  await tray.has(1);
  expect(await tray.code()).toBe(coupon.uuid);

  await tray.turn('Brak papieru');
  const second = await place(page);
  await push(page, second);
  await expect(page.getByText('Drukarka nie przyjęła wydruku')).toBeVisible();
  await page.getByRole('dialog').getByRole('button', { name: 'anuluj' }).click();
  // A terminal pays out money as printed vouchers. While it can't print, it refuses pay codes and won tickets, because
  // the customer couldn't get the money out.
  await terminal.scan('A'.repeat(24));
  await expect(page.getByRole('alert').getByText('Terminal teraz nie drukuje.')).toBeVisible();
  await page.getByRole('dialog').getByRole('button', { name: 'Zamknij' }).click();
  await terminal.scan(await control.sellWonTicket());
  await expect(page.getByText('Poproś pracownika o wypłatę.')).toBeVisible();
  const payouts = page.getByRole('button', { name: /^Wypłata/ });
  await expect(payouts).toHaveCount(0);
  await tray.turn('Brak papieru');
  // Now that there is paper again, the terminal prints the second ticket, which the server still lists as unprinted.
  await tray.has(2);
  expect(await tray.code()).toBe(second.uuid);
  await expect(payouts).toHaveCount(2);

  await page.reload();
  await expect(page.locator('coupon')).toBeAttached();
  // Only a terminal that is logged in gets coupons to print.
  await expect(page.getByText('180.00').first()).toBeVisible();
  await setOption(page, 'couponMerchantConfirmation', { enabled: true, preBetLiveTime: 86_400_000 });
  const third = await place(page);
  await push(page, third);
  await tray.has(1);
  expect(await tray.code()).toMatch(/^POS:[A-Z\d]{22}$/);
});

test('a cashier can remove a ticket that the terminal could not print, and the ticket never comes back', async ({
  page,
  terminal,
  tray,
}) => {
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  await page.addInitScript(() => void Object.assign(globalThis, { hasShopSession: true }));
  await tray.turn('Brak papieru');
  await push(page, await place(page));
  await expect(page.getByText('Drukarka nie przyjęła wydruku')).toBeVisible();
  await expect(button('Wydruk czeka')).toBeHidden();

  await logInByRequest(page, 'kasjer');
  await page.reload();
  await button('Wydruk czeka').click();
  await page.getByRole('dialog').getByRole('button', { name: 'potwierdź' }).click();
  await expect(button('Wydruk czeka')).toBeHidden();
  await button('Wyloguj').click();
  await terminal.takesNotes();
  await page.reload();
  await terminal.takesNotes();
  await expect(button('Wydrukuj ponownie')).toBeHidden();
  await tray.has(0);
});

const push = ({ request }: Page, { uuid }: MyBet, times = 1) =>
  request.post('/control/print/', { data: { uuid, times, login: 'terminal:default_terminal' } });

/** Places a single bet directly on the server, without the app. */
async function place({ request }: Page): Promise<MyBet> {
  const list = await request.get(`${SPORTSBOOK}offer/matches/?is_live=false&sports_groups_ids=1006`);
  const { id, rate } = ((await list.json()) as Match[])[0]!.primaryMarkets[0]!.selections[0]!;
  const bets = [{ type: 'single', total_stake: 10, bet_items: [{ id, rate, stake: 10 }] }];
  const answer = await request.post(`${SPORTSBOOK}betslip/`, {
    data: { bet_mode: 'real', currency: 'PLN', rate_type: 'decimal', type: 'single', bets },
  });
  return (await answer.json()) as MyBet;
}

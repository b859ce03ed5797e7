import type { Page } from '@playwright/test';
import { freePorts } from '../tools/lib/ports.ts';
import { startOperator } from '../tools/lib/processes.ts';
import type { Match } from '../src/records/match.model.ts';
import type { MyBet } from '../src/records/my-bet.model.ts';
import { setOption } from './support/app-objects.ts';
import { ReceiptTray } from './support/receipt-tray.ts';
import { build, expect, test as base } from './support/test.ts';

const SPORTSBOOK = '/sportsbook/_api/v1/';

/** A shop's terminal that has logged itself in. */
const test = base.extend<{ tray: ReceiptTray }>({
  operator: async ({}, use) => {
    const operator = await startOperator(await freePorts(2), '--app', `${build}/terminal`);
    await use(operator);
    operator.stop();
  },
  tray: async ({ page }, use) => {
    await page.goto('/pl?fakeApi=1');
    await expect(page.locator('coupon')).toBeAttached();
    await expect(page.getByText('200.00').first()).toBeVisible();
    await use(new ReceiptTray(page));
  },
});

test('a coupon comes out once, however often and by whichever way it is asked for', async ({ control, page, tray }) => {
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
  await tray.turn('Brak papieru');
  // The sportsbook still lists it as unprinted.
  await tray.has(2);
  expect(await tray.code()).toBe(second.uuid);

  await page.reload();
  await expect(page.locator('coupon')).toBeAttached();
  await setOption(page, 'couponMerchantConfirmation', { enabled: true, preBetLiveTime: 86_400_000 });
  const third = await place(page);
  await push(page, third);
  await tray.has(1);
  expect(await tray.code()).toMatch(/^POS:[A-Z\d]{22}$/);
});

const push = ({ request }: Page, { uuid }: MyBet, times = 1) =>
  request.post('/control/print/', { data: { uuid, times, login: 'terminal:default_terminal' } });

/** Places a single without the app, so that only the sportsbook knows of it. */
async function place({ request }: Page): Promise<MyBet> {
  const list = await request.get(`${SPORTSBOOK}offer/matches/?is_live=false&sports_groups_ids=1006`);
  const { id, rate } = ((await list.json()) as Match[])[0]!.primaryMarkets[0]!.selections[0]!;
  const bets = [{ type: 'single', total_stake: 10, bet_items: [{ id, rate, stake: 10 }] }];
  const answer = await request.post(`${SPORTSBOOK}betslip/`, {
    data: { bet_mode: 'real', currency: 'PLN', rate_type: 'decimal', type: 'single', bets },
  });
  return (await answer.json()) as MyBet;
}

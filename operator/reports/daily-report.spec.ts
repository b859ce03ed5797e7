import { expect, it } from 'vitest';
import { openOffice, SmallOffer, Visitor } from '../back-office.fixture.ts';
import { BEARER_CODES } from '../betting/demo-coupons.ts';

const REPORT = '/sportsbook/_api/v1/betslip/locations-cashier/daily-report/';

it('adds up what a day has brought into the till and taken out of it', async () => {
  const office = await openOffice(new SmallOffer([2.5, 1.5]));
  const cashier = new Visitor(office);
  await cashier.logIn('kasjer', 'Kasjer+2027');
  expect((await cashier.ask('GET', REPORT)).status).toBe(403);
  await cashier.standAtTill();
  const item = { id: 101, rate: { decimal: 2.5, fractional: '3/2' }, stake: 12.5 };
  const placed = await cashier.ask('POST', '/sportsbook/_api/v1/betslip/', {
    bet_mode: 'real',
    currency: 'PLN',
    rate_type: 'decimal',
    type: 'single',
    bets: [{ type: 'single', total_stake: 12.5, bet_items: [item] }],
  });
  expect(placed.status).toBe(200);
  const payout = { printer_width: 500, cashout_type: 'merchant' };
  await cashier.ask('PUT', `/sportsbook/_api/v1/betslip/cashout/${BEARER_CODES.cashier}`, payout);

  const day = '2027-03-15T00:00:00.000Z';
  const { body } = await cashier.ask('GET', `${REPORT}?date_from=${day}&date_to=${day}`);
  expect(body.summary).toMatchObject({
    cashIn: { merchants: { amount: 12.5, transactionsCount: 1 }, total: { amount: 12.5 } },
    cashOut: { merchants: { amount: 22, transactionsCount: 1 }, terminals: { amount: 0, transactionsCount: 0 } },
  });
  expect((await new Visitor(office).ask('GET', REPORT)).status).toBe(401);
});

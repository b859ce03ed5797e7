import { expect, it } from 'vitest';
import { openTestServer, SmallOffer, Visitor } from '../test-server.fixture.ts';
import { BEARER_CODES } from '../betting/demo-coupons.ts';

const REPORT = '/sportsbook/_api/v1/betslip/locations-cashier/daily-report/';

async function setUp() {
  const server = await openTestServer(new SmallOffer([2.5, 1.5]));
  const cashier = new Visitor(server);
  await cashier.logIn('kasjer', 'Kasjer+2027');
  expect((await cashier.ask('GET', REPORT)).status).toBe(400);
  await cashier.standAtTill();
  const sell = async () => {
    const item = { id: 101, rate: { decimal: 2.5, fractional: '3/2' }, stake: 12.5 };
    const placed = await cashier.ask('POST', '/sportsbook/_api/v1/betslip/', {
      bet_mode: 'real',
      currency: 'PLN',
      rate_type: 'decimal',
      type: 'single',
      bets: [{ type: 'single', total_stake: 12.5, bet_items: [item] }],
    });
    expect(placed.status).toBe(200);
  };
  const report = async (day: string) => (await cashier.ask('GET', `${REPORT}?date_from=${day}&date_to=${day}`)).body;
  return { server, cashier, sell, report };
}

it('adds up what a day has brought into the till and taken out of it', async () => {
  const { server, cashier, sell, report } = await setUp();
  await sell();
  const payout = { printer_width: 500, cashout_type: 'merchant' };
  await cashier.ask('PUT', `/sportsbook/_api/v1/betslip/cashout/${BEARER_CODES.cashier}`, payout);

  expect((await report('2027-03-15T00:00:00.000Z')).summary).toMatchObject({
    cashIn: { merchants: { amount: '12.50', transactionsCount: 1 }, total: { amount: '12.50' } },
    cashOut: {
      merchants: { amount: '22.00', transactionsCount: 1 },
      terminals: { amount: '0.00', transactionsCount: 0 },
    },
  });
  expect((await new Visitor(server).ask('GET', REPORT)).status).toBe(401);
});

it('ends a day at midnight, even when the clocks change on that day', async () => {
  const { server, sell, report } = await setUp();
  server.clock.step(new Date(2027, 2, 29, 0, 30).getTime() - server.clock.now());
  await sell();
  const sales = async (day: number) =>
    (await report(new Date(2027, 2, day).toISOString())).summary.cashIn.merchants.transactionsCount;
  expect([await sales(28), await sales(29)]).toEqual([0, 1]);
});

import { beforeEach, expect, it } from 'vitest';
import { openTestServer, SmallOffer, Visitor, type TestServer } from '../test-server.fixture.ts';

const HOUR = 60 * 60 * 1000;
let server: TestServer;
let player: Visitor;

beforeEach(async () => {
  server = await openTestServer(new SmallOffer([2, 2]));
  player = new Visitor(server);
  await player.logIn('gracz', 'Gracz+2027');
});

const limits = async () => (await player.ask('GET', '/wallet-api/api/user/set-limit/')).body;
const setLimit = (limit: string, period: string) =>
  player.ask('POST', '/wallet-api/api/user/set-limit/', { wager_limit_period: period, wager_limit: limit });

it('lowers a limit at once and raises it only later, with the consent of the player', async () => {
  await setLimit('50.00', 'W');
  expect(await limits()).toMatchObject({ wager_limit: 50, wager_limit_period: 'W', wager_limit_future: null });

  // 50 PLN a day is more than 50 PLN a week, so this change counts as a raise.
  await setLimit('50', 'D');
  expect(await limits()).toMatchObject({ wager_limit: 50, wager_limit_period: 'W', wager_limit_period_future: 'D' });
  await setLimit('80', 'W');
  expect(await limits()).toMatchObject({ wager_limit: 50, wager_limit_future: 80 });

  const balance = async () => (await player.ask('GET', '/wallet-api/api/user/get-balance/')).body;
  expect((await balance()).confirm_limits).toBeUndefined();
  server.clock.step(23 * HOUR);
  await setLimit('80', 'W');
  server.clock.step(HOUR);
  const [{ pk }] = (await balance()).confirm_limits;
  expect((await limits()).wager_limit).toBe(50);
  await player.ask('POST', '/wallet-api/api/user/confirm-limit/', { json: `{"confirm":[${pk}],"cancel":[]}` });
  expect(await limits()).toMatchObject({ wager_limit: 80, wager_limit_future: null });
});

it.each([
  { limit: 299, period: 'M', holds: true },
  { limit: 11, period: 'D', holds: false },
  { limit: 10, period: 'D', holds: false },
  { limit: 9, period: 'D', holds: true },
])('changes a limit of 70 a week to $limit a $period at once: $holds', async ({ limit, period, holds }) => {
  await setLimit('70', 'W');
  await setLimit(String(limit), period);
  expect((await limits()).wager_limit).toBe(holds ? limit : 70);
});

it.each([
  { name: 'each further raise', steps: [100, 200, 300, 400, 500], days: [1, 7, 92, 92] },
  { name: 'a removal, which is a raise, too', steps: [100, 0, 200, 0], days: [7, 7, 92] },
  { name: 'a raise that the player lowers while it waits', steps: [100, 500, 400, 600], days: [1, 1, 7] },
])('lets $name of parallel limits wait $days days', async ({ steps, days }) => {
  await player.logIn('premia', 'Premia+2027');
  const waits: number[] = [];
  for (const limit of steps) {
    await player.ask('POST', '/wallet-api/api/user/set-limit/', { lost_D: String(limit), wager_M: String(limit) });
    const { limits: rows } = await limits();
    const row = rows.find(({ type, period }: { type: string; period: string }) => type === 'lost' && period === 'D');
    const wait = Date.parse(row.future_valid_from) - server.clock.now();
    if (row.future_valid_from) waits.push(Math.round(wait / HOUR) / 24);
    server.clock.step(1000);
  }
  expect(waits).toEqual(days);
});

it('removes the daily one of parallel limits if the request names no period', async () => {
  await player.logIn('premia', 'Premia+2027');
  for (const row of ['wager_W', 'wager_D'])
    await player.ask('POST', '/wallet-api/api/user/set-limit/', { [row]: '50' });
  await setLimit('0', '');
  const rows = (await limits()).limits as { type: string; period: string; future_value: number | null }[];
  const waiting = rows.filter(({ future_value }) => future_value !== null);
  expect(waiting).toMatchObject([{ type: 'wager', period: 'D', future_value: 0 }]);
});

it('drops a cleared limit after a week', async () => {
  await setLimit('50', 'W');
  await setLimit('0', '');
  server.clock.step(6 * 24 * HOUR);
  expect((await limits()).wager_limit).toBe(50);
  server.clock.step(24 * HOUR);
  expect((await limits()).wager_limit).toBeNull();
});

it('refuses a bet that would exceed the limit together with earlier bets', async () => {
  const { wager_sum } = await limits();
  await setLimit(String(wager_sum + 50), 'W');
  const place = (stake: number) =>
    player.ask('POST', '/sportsbook/_api/v1/betslip/', {
      bet_mode: 'real',
      type: 'single',
      currency: 'PLN',
      rate_type: 'decimal',
      bets: [{ type: 'single', total_stake: stake, bet_items: [{ id: 101, rate: { decimal: 2 }, stake }] }],
    });
  expect((await place(30)).status).toBe(200);
  expect((await place(20.01)).body.code).toBe(5008);
  expect((await place(20)).status).toBe(200);
});

it.each([
  {
    sent: { wager_limit: 'dużo', wager_limit_period: 'D' },
    login: 'gracz',
    answer: { error_message: expect.any(String) },
  },
  { sent: { wager_limit: '5', wager_limit_period: '' }, login: 'gracz', answer: { error_message: expect.any(String) } },
  { sent: { deposit_D: '-5' }, login: 'premia', answer: { errors: { deposit_D: [expect.any(String)] } } },
  { sent: { deposit_D: '1.000' }, login: 'premia', answer: { errors: { deposit_D: [expect.any(String)] } } },
])('refuses $sent', async ({ sent, login, answer }) => {
  if (login === 'premia') await player.logIn('premia', 'Premia+2027');
  expect(await player.ask('POST', '/wallet-api/api/user/set-limit/', sent)).toMatchObject({
    status: 400,
    body: answer,
  });
});

it('counts game time in minutes used and hours allowed, and once for two open devices', async () => {
  const phone = new Visitor(server);
  for (const device of [player, phone]) await device.logIn('premia', 'Premia+2027');
  await player.ask('POST', '/wallet-api/api/user/set-limit/', { game_session_time_D: '1.6666666666666667' });
  for (let check = 0; check < 18; check++) {
    server.clock.step(10_000);
    for (const device of [player, phone]) await device.ask('GET', '/user-api/user/check-session/');
  }
  const rows = (await limits()).limits as { type: string; period: string }[];
  const row = rows.find(({ type, period }) => type === 'game_session_time' && period === 'D');
  expect(row).toMatchObject({ value: 100 / 60, sum: 3 });
});

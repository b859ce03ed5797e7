import { beforeEach, describe, expect, it } from 'vitest';
import { openTestServer, SmallOffer, Visitor, type TestServer } from '../test-server.fixture.ts';
import { BEARER_CODES } from './demo-coupons.ts';

let offer: SmallOffer;
let server: TestServer;
let player: Visitor;

beforeEach(async () => {
  offer = new SmallOffer([1.5, 4], [2.37, 3], [2, 1.8]);
  server = await openTestServer(offer);
  player = new Visitor(server);
  await player.logIn('gracz', 'Gracz+2027');
});

const item = (id: number, stake = 0) => ({ id, rate: { ...offer.get(id).rate }, stake, is_banker: false });
const slip = (type: string, ...bets: { ids: number[]; stake: number }[]) => ({
  bet_mode: 'real',
  bets: bets.map(({ ids, stake }) => ({
    bet_items: ids.map((id) => item(id, ids.length > 1 ? 0 : stake)),
    total_stake: stake,
    type: ids.length > 1 ? 'combi' : 'single',
  })),
  currency: 'PLN',
  rate_type: 'decimal',
  type,
  tax: 0.12,
});
const place = (body: object, by = player) => by.ask('POST', '/sportsbook/_api/v1/betslip/', body);

describe('placing', () => {
  it.each([
    {
      name: 'singles',
      body: () => slip('single', { ids: [101], stake: 10 }, { ids: [201], stake: 10 }),
      stake: { gross: 20, net: 17.6, tax: 2.4 },
      winnings: { min: 13.2, max: 34.06 },
    },
    {
      name: 'a combination, its odds rounded before the stake is multiplied',
      body: () => slip('combi', { ids: [101, 201], stake: 10 }),
      stake: { gross: 10, net: 8.8, tax: 1.2 },
      winnings: { min: 31.33, max: 31.33 },
    },
    {
      name: 'a system',
      body: () =>
        slip(
          'system',
          { ids: [101, 201], stake: 3.33 },
          { ids: [101, 301], stake: 3.33 },
          { ids: [201, 301], stake: 3.33 },
        ),
      stake: { gross: 9.99, net: 8.79, tax: 1.2 },
      winnings: { min: 8.79, max: 33.11 },
    },
  ])('takes exactly the stake for $name', async ({ body, stake, winnings }) => {
    const before = await player.balance();
    const { status, body: coupon } = await place(body());
    expect(status).toBe(200);
    expect(coupon).toMatchObject({ totalStake: stake, possibleWinnings: winnings, status: { label: 'open' } });
    expect(await player.balance()).toBeCloseTo(before - stake.gross, 10);
    expect((await player.ask('GET', `/sportsbook/_api/v1/betslip/details/${coupon.uuid}`)).body.id).toBe(coupon.id);
    expect((await player.ask('GET', '/sportsbook/_api/v1/betslip/')).body[0].id).toBe(coupon.id);
  });

  it('places one bet for each player and idempotency key, and repeats the first answer', async () => {
    const other = new Visitor(server);
    await other.logIn('premia', 'Premia+2027');
    const send = (by: Visitor, body: object) =>
      by.ask('POST', '/sportsbook/_api/v1/betslip/', body, { 'idempotency-key': 'k1' });
    const before = await player.balance();
    const first = await send(player, slip('single', { ids: [101], stake: 10 }));
    expect((await send(player, slip('single', { ids: [101], stake: 10 }))).body).toEqual(first.body);
    expect(await player.balance()).toBe(before - 10);
    expect((await send(other, slip('single', { ids: [101], stake: 1 }))).body.code).toBe(5004);
    expect((await send(other, slip('single', { ids: [101], stake: 10 }))).body.code).toBe(5004);
  });

  it('taxes the whole amount of high winnings', async () => {
    offer.get(101).rate.decimal = 30;
    const { body } = await place(slip('single', { ids: [101], stake: 100 }));
    expect(body.possibleWinnings.max).toBe(2376);
  });

  it.each([
    { name: 'a stake under the minimum', stake: 1.99, code: 5004 },
    { name: 'a stake with three decimals', stake: 2.004, code: 5004 },
    { name: 'a stake over the balance', stake: 9999, code: 5005 },
    { name: 'a suspended selection', stake: 5, code: 5006, change: () => (offer.get(101).isSuspended = true) },
    { name: 'a match that is over', stake: 5, code: 5002, change: () => (offer.list[0]!.isVisible = false) },
    { name: 'a stake over the limit', stake: 50, code: 5004, change: () => (offer.get(101).limit = 20) },
    { name: 'two bets on one match in a combination', stake: 5, code: 5003, ids: [101, 102] },
    { name: 'a stake that is always refused', stake: 111.99, code: 5099 },
  ])('refuses $name and takes nothing', async ({ stake, code, change, ids = [101] }) => {
    const body = slip(ids.length > 1 ? 'combi' : 'single', { ids, stake });
    change?.();
    const before = await player.balance();
    const answer = await place(body);
    expect(answer).toMatchObject({ status: 400, body: { code, title: expect.any(String) } });
    expect(await player.balance()).toBe(before);
  });

  it.each([
    { policy: 'none', lower: 5001, higher: 5001 },
    { policy: 'accept_higher', lower: 5001, higher: undefined },
    { policy: 'accept_any', lower: undefined, higher: undefined },
  ])('applies the stored policy $policy to changed odds', async ({ policy, lower, higher }) => {
    await player.ask('PUT', '/sportsbook/_v1/clients/me', { oddsChange: policy, id: 'me' });
    for (const [odds, code] of [
      [1.4, lower],
      [1.6, higher],
    ] as const) {
      offer.get(101).rate.decimal = 1.5;
      const body = slip('single', { ids: [101], stake: 5 });
      offer.get(101).rate.decimal = odds;
      const answer = await place(body);
      expect(answer.body.code).toBe(code);
      const rate = code ? answer.body.selections[0].rate : answer.body.bets[0].betItems[0].rate;
      expect(rate.decimal).toBe(odds);
    }
  });

  it.each([111.01, 111.06])('refuses a stake of %s once per betslip, and then accepts it', async (stake) => {
    const body = slip('single', { ids: [101], stake });
    expect((await place(body)).status).toBe(400);
    expect((await place(body)).status).toBe(200);
  });

  it('answers guests with 401 and malformed slips with an error record', async () => {
    expect((await place(slip('single', { ids: [101], stake: 5 }), new Visitor(server))).status).toBe(401);
    const good = slip('single', { ids: [101], stake: 5 });
    for (const body of [
      {},
      { ...good, bets: [] },
      { ...good, bets: [null] },
      { ...good, bets: [{ total_stake: -5, bet_items: [item(101)] }] },
      { ...good, bets: [{ total_stake: 5, bet_items: [{ id: '101; --', rate: null }] }] },
      { ...good, type: '__proto__' },
    ]) {
      expect(await place(body)).toMatchObject({ status: 400, body: { code: 5000, title: expect.any(String) } });
    }
  });

  it('spends a win bonus on one combination and multiplies its winnings', async () => {
    const lucky = new Visitor(server);
    await lucky.logIn('premia', 'Premia+2027');
    const before = await lucky.balance();
    const body = { ...slip('combi', { ids: [101, 201], stake: 20 }), bet_mode: 'bonus' };
    const { body: coupon } = await place(body, lucky);
    expect(coupon.possibleWinnings.max).toBe(125.31);
    expect((await lucky.ask('GET', '/sportsbook/_v1/clients/me')).body.balance.bonus_code).toBeUndefined();
    expect((await place(body, lucky)).body.code).toBe(5009);
    expect(await lucky.balance()).toBe(before);
    offer.settle(1, 'won', 'lost');
    offer.settle(2, 'won', 'lost');
    expect(await lucky.balance()).toBe(before + 125.31);
  });
});

describe('results', () => {
  it.each([
    { name: 'both won', results: ['won', 'won'], label: 'won', paid: 31.33 },
    { name: 'one lost', results: ['won', 'lost'], label: 'lost', paid: 0 },
    { name: 'one returned: its odds count as 1', results: ['won', 'return'], label: 'won', paid: 13.2 },
    { name: 'all returned: the whole stake comes back', results: ['return', 'return'], label: 'return', paid: 10 },
  ] as const)('settles a combination, $name', async ({ results, label, paid }) => {
    const { body: coupon } = await place(slip('combi', { ids: [101, 201], stake: 10 }));
    const before = await player.balance();
    offer.settle(1, results[0], 'lost');
    offer.settle(2, results[1], 'lost');
    offer.settle(2, results[1], 'lost');
    const { body } = await player.ask('GET', `/sportsbook/_api/v1/betslip/details/${coupon.uuid}`);
    expect(body).toMatchObject({ status: { label }, payout: { net: paid }, isCashoutAvailable: false });
    expect(body.totalStake.net, 'no tax on a returned stake').toBe(label === 'return' ? 10 : 8.8);
    expect(await player.balance()).toBeCloseTo(before + paid, 10);
  });

  it('counts as possible winnings only what can still be won', async () => {
    const { body: coupon } = await place(
      slip('single', { ids: [101], stake: 10 }, { ids: [201], stake: 10 }, { ids: [301], stake: 10 }),
    );
    offer.settle(1, 'lost', 'won');
    offer.settle(2, 'return', 'return');
    const { body } = await player.ask('GET', `/sportsbook/_api/v1/betslip/details/${coupon.uuid}`);
    expect(body).toMatchObject({ possibleWinnings: { min: 10, max: 27.6 }, totalRate: { decimal: 3 } });
  });

  it('lets only the owner cash out, once and at the offered amount', async () => {
    const { body: coupon } = await place(slip('combi', { ids: [101, 201], stake: 10 }));
    expect(coupon).toMatchObject({ earlyAmount: 7.92, active: true });
    offer.get(201).rate.decimal = 1.5;
    server.clock.step(5_000);
    const { session } = await player.info();
    expect(server.published).toContainEqual({
      channel: `user_${session}`,
      item: { data: { betslipId: coupon.id, value: 12.51, active: true } },
    });

    const take = (early_amount: number, by = player) =>
      by.ask('PUT', `/sportsbook/_api/v1/betslip/cashout/${coupon.uuid}`, {
        cashout_type: 'currentSession',
        early_amount,
      });
    const stranger = new Visitor(server);
    await stranger.logIn('premia', 'Premia+2027');
    const readBy = async (reader: Visitor) =>
      (await reader.ask('GET', `/sportsbook/_api/v1/betslip/details/${coupon.uuid}`)).body;
    expect(await readBy(player)).toMatchObject({ earlyAmount: 12.51, active: true });
    for (const reader of [stranger, new Visitor(server)]) {
      expect(await readBy(reader)).toMatchObject({ id: coupon.id });
      expect(await readBy(reader)).not.toHaveProperty('earlyAmount');
    }
    expect((await take(12.51, stranger)).status).toBe(400);
    expect((await take(7.92)).body).toMatchObject({ title: expect.any(String) });
    const before = await player.balance();
    const taken = await take(12.51);
    expect(taken.body).toMatchObject({ payout: { net: 12.51 }, bonusInfo: { earlyCashout: true } });
    expect(taken.body.earlyAmount).toBeUndefined();
    expect((await take(12.51)).status).toBe(400);
    offer.settle(1, 'won', 'lost');
    offer.settle(2, 'won', 'lost');
    expect(await player.balance()).toBeCloseTo(before + 12.51, 10);
    const offers = server.published.map(({ item }) => item['data']);
    expect(offers.at(-1)).toEqual({ betslipId: coupon.id, value: 12.51, active: false });
  });

  it('taxes a high cash-out like a win', async () => {
    offer.get(101).rate.decimal = 40;
    const { body: coupon } = await place(slip('single', { ids: [101], stake: 100 }));
    offer.get(101).rate.decimal = 1.2;
    server.clock.step(5_000);
    const before = await player.balance();
    const { body } = await player.ask('PUT', `/sportsbook/_api/v1/betslip/cashout/${coupon.uuid}`, {
      cashout_type: 'currentSession',
      early_amount: 2640,
    });
    expect(body.payout).toEqual({ gross: 2640, net: 2376, tax: 264 });
    expect(await player.balance()).toBeCloseTo(before + 2376, 10);
  });
});

describe('coupons', () => {
  const list = (query: string, range = '=0-59') =>
    player.ask('GET', `/sportsbook/_api/v1/betslip/?${query}`, undefined, { range });

  it('filters and sorts before it cuts a page', async () => {
    const { body, headers } = await list('status=won&sort=-payout_net', '=0-1');
    expect(headers['content-range']).toMatch(/^0-1\/7$/);
    const [first, second] = body;
    expect(first.payout.net).toBeGreaterThan(second.payout.net);
    for (const status of ['lost', 'return']) {
      const labels = (await list(`status=${status}`)).body.map(
        (coupon: { status: { label: string } }) => coupon.status.label,
      );
      expect(new Set(labels)).toEqual(new Set([status]));
    }
    expect((await list('date_from=2027-03-15T00%3A00%3A00Z')).body).toEqual([]);
    expect((await list('date_from=gestern')).status).toBe(400);
  });

  it('adds as many settled coupons as a test needs, without changing the balance', async () => {
    const before = await player.balance();
    await player.ask('POST', '/control/coupons/settled', { login: 'gracz', count: 300 });
    const { body, headers } = await list('status=closed', '=240-299');
    expect([body.length, Number(String(headers['content-range']).split('/')[1])]).toEqual([60, 312]);
    expect(await player.balance()).toBe(before);
  });

  it.each([
    { way: 'currentSession', login: 'gracz', paid: 22 },
    { way: 'merchant', login: 'kasjer', paid: 0 },
    { way: 'cashvio', login: 'gracz', paid: 0 },
  ])('pays a bearer once, by $way', async ({ way, login, paid }) => {
    await player.logIn(login, login === 'gracz' ? 'Gracz+2027' : 'Kasjer+2027');
    if (login === 'kasjer') await player.standAtTill();
    const before = await player.balance();
    const pay = () =>
      player.ask('PUT', `/sportsbook/_api/v1/betslip/cashout/${BEARER_CODES.terminal}`, {
        printer_width: 500,
        cashout_type: way,
      });
    const { body } = await pay();
    const status = { name: 'wypłacony', label: 'won' };
    expect(body).toMatchObject({ isCashoutAvailable: false, payout: { net: 22 }, status });
    if (way === 'merchant') expect(body.merchantData.payoutInfo.location).toBeTruthy();
    if (way === 'cashvio') {
      const voucher = await server.app.inject(new URL(body.cashvioVoucher.url).href.replace(/^https?:\/\/[^/]+/, ''));
      expect(voucher.body).toContain('22.00 PLN');
    }
    expect((await pay()).body.detail).toBeTruthy();
    expect(await player.balance()).toBe(before + paid);
    const { body: later } = await player.ask('GET', `/sportsbook/_api/v1/betslip/details/${BEARER_CODES.terminal}`);
    expect(later.merchantData).toEqual(body.merchantData);
  });

  it('returns the same voucher, even days later, to the account that repeats its idempotency key', async () => {
    const { uuid } = (await player.ask('POST', '/control/coupons/won-ticket')).body;
    const pay = (by = player, key = 'k1') =>
      by.ask(
        'PUT',
        `/sportsbook/_api/v1/betslip/cashout/${uuid}`,
        { printer_width: 500, cashout_type: 'cashvio' },
        { 'idempotency-key': key },
      );
    const { body } = await pay();
    expect(body.cashvioVoucher.url).toContain('amount=22.00');
    const other = new Visitor(server);
    await other.logIn('premia', 'Premia+2027');
    for (const refused of [await pay(other), await pay(player, 'k2')]) expect(refused.status).toBe(400);
    server.clock.step(3 * 24 * 60 * 60_000);
    await player.logIn('gracz', 'Gracz+2027');
    expect((await pay()).body).toEqual(body);
  });
});

describe('validation', () => {
  const validate = async (query: string) =>
    (await player.ask('GET', `/sportsbook/_api/v1/betslip/validate/${query}`)).body;

  it('names conflicts, missing selections and limits', async () => {
    offer.get(101).limit = 50;
    expect(await validate('single/?selections=101%2C102%2C201%2C999')).toEqual({
      conflicts: [{ conflictedSelection: 101 }, { conflictedSelection: 102 }],
      missedSelections: [999],
      limits: { 101: 50, 102: -1, 201: -1 },
    });
    expect(await validate('combi/?selections=101,201')).toMatchObject({ conflicts: [], limit: 50 });
  });

  it('lists every combination of a system, with its bankers', async () => {
    const variants = await validate('system/?selections=101%2C201%2C301&variants=2%2C3&bankers=201');
    expect(variants.map((variant: { selections: number[] }) => variant.selections)).toEqual([
      [101, 201],
      [201, 301],
      [101, 201, 301],
    ]);
  });

  it('answers at once for a system that leaves out one of 40 selections', async () => {
    const odds = Array.from({ length: 40 }, () => [1.5, 2.5]);
    const visitor = new Visitor(await openTestServer(new SmallOffer(...odds)));
    const ids = odds.map((_, index) => 100 * (index + 1) + 1);
    const url = `/sportsbook/_api/v1/betslip/validate/system/?selections=${ids.join()}&variants=39`;
    expect((await visitor.ask('GET', url)).body).toHaveLength(40);
  });

  it('refuses malformed selections and unknown bet types', async () => {
    expect(await validate('single/?selections=1;2')).toMatchObject({ message: expect.any(String) });
    expect((await player.ask('GET', '/sportsbook/_api/v1/betslip/validate/jackpot/?selections=101')).status).toBe(404);
  });
});

it('stores a betslip under a code that expires', async () => {
  const payload = '?betslip=single+101,5,1.5';
  const guest = new Visitor(server);
  const { body } = await guest.ask('POST', '/sportsbook/_api/v1/betslip/cache/', { ttl: 60, payload });
  expect(body.id).toMatch(/^[A-Z0-9]{8}$/);
  const load = () => player.ask('GET', `/sportsbook/_api/v1/betslip/cache/${body.id}`);
  expect((await load()).body).toEqual({ payload });
  server.clock.step(61_000);
  expect((await load()).status).toBe(404);
});

it("lists a terminal's unprinted tickets for a day", async () => {
  const terminal = new Visitor(server);
  await terminal.standAtTill();
  const signed_data = JSON.stringify({ id: 'till-1', transaction_id: 1, deposit_value: '20' });
  await terminal.ask('PUT', '/sportsbook/_api/v1/cash/acceptor-transactions/', [{ signed_data, signature: '' }]);
  const { body: ticket } = await place(slip('single', { ids: [101], stake: 10 }), terminal);
  const unprinted = async () => (await terminal.ask('GET', '/sportsbook/_api/v1/betslip/details/unprinted')).body;
  expect(await unprinted()).toMatchObject([{ uuid: ticket.uuid }]);
  server.clock.step(24 * 3_600_000);
  expect(await unprinted()).toEqual([]);
});

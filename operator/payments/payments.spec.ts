/*
 * Exercises payments through the HTTP API of a test server and compares answers, balances and
 * history rows. Most tests act as the player `gracz`, whose balance starts at 500 zł, and some log
 * the same visitor in to another account. Time passes only where a test steps the server's clock,
 * which is how deposits expire and withdrawals complete without waiting.
 */
import { beforeEach, expect, it } from 'vitest';
import { openTestServer, type TestServer, Visitor } from '../test-server.fixture.ts';

let server: TestServer;
let player: Visitor;

// Deposits, vouchers and histories live in the server's memory, so a new server keeps one test's
// payments out of the next.
beforeEach(async () => {
  server = await openTestServer();
  player = new Visitor(server);
  await player.logIn('gracz', 'Gracz+2027');
});

/**
 * Returns the answer without checking its status, so that tests can inspect refusals too. Fields
 * in `sent` override the default.
 */
const deposit = (id: number, sent: object, headers = {}) =>
  player.ask('POST', `/payment-api/api/payment/${id}?product_type=sportsbook`, { dry_run: '', ...sent }, headers);
/**
 * The history is newest first, so this is the latest payment, or undefined if the list is empty.
 */
const lastRow = async () => (await player.ask('GET', '/payment-api/rest/usertransactions/')).body.results[0];
const pathOf = (address: string) => new URL(address).pathname;

// Status 2 is completed, 4 failed and 3 cancelled. Only `ok` adds the 50.50 to the 500.
it.each([
  { result: 'ok', balance: 550.5, status: 2 },
  { result: 'fail', balance: 500, status: 4 },
  { result: 'abort', balance: 500, status: 3 },
])(
  `a deposit that ends with "$result" on the bank's page counts once and leads back to the app`,
  async ({ result, balance, status }) => {
    const headers = { origin: 'http://localhost:5180', device: 'mobile-app' };
    const { body } = await deposit(12, { amount: '50.50' }, headers);
    const page = pathOf(body.payment_link);
    // The second round asks for `ok` whatever the first result was, like a player who goes back to
    // the bank's page. `finish` ignores it because the deposit is no longer open, so the address
    // below still carries the first result.
    for (const again of [result, 'ok']) {
      const { headers: sent } = await server.app.inject({ method: 'POST', url: `${page}/${again}` });
      expect(sent.location).toBe(`http://localhost:5180/#/pl/platnosci#action:payment.message:${result}`);
    }
    expect(await player.balance()).toBe(balance);
    expect(await lastRow()).toMatchObject({ status, transaction_value: '50.50' });
    const message = () => player.ask('GET', `/payment-api/rest/user-transaction-message/${result.toUpperCase()}/`);
    expect((await message()).body.message).toContain('50,50 PLN');
    await player.ask('GET', '/user-api/user/logout/');
    expect((await message()).body.message, 'after the login has expired').toContain('Zaloguj się');
  },
);

// The amount selects the outcome: 20 is paid, 14 fails, and 15 is still undecided after the ten
// seconds.
it.each([
  { amount: '20', answer: { status: 200, body: { status: true } }, balance: 520 },
  { amount: '14', answer: { status: 400, body: { error: expect.any(String) } }, balance: 500 },
  { amount: '15', answer: { status: 200, body: { status: false } }, balance: 500 },
])('a BLIK payment of $amount has the result that is set for this amount', async ({ amount, answer, balance }) => {
  const { body } = await deposit(11, { amount, blik_code: '123456' });
  const ask = () =>
    player.ask('GET', `/payment-api/tpay/verify-deposit-status/${body.options.reference_no as string}/`);
  expect((await ask()).body).toEqual({ status: false });
  // Long enough for the payments of 20 and 14 to end by themselves. Until then, even a payment
  // that will succeed reports `false`.
  server.clock.step(10_000);
  expect(await ask()).toMatchObject(answer);
  expect(await player.balance()).toBe(balance);
  await player.logIn('nowy', 'Nowy+2027');
  expect((await ask()).status, 'for another player, the payment has not failed').toBe(401);
});

it('takes a withdrawal from the balance at once, pays it back when cancelled, and refuses more than there is', async () => {
  // 51 is the id of the bank account that the demo data gives to `gracz`, so no IBAN has to be
  // sent.
  const withdraw = (amount: string) =>
    player.ask('POST', '/payment-api/api/withdraw/31?product_type=sportsbook', { amount, used_account: '51' });
  // One grosz more than the balance. The refusal books nothing, so the next two payouts leave 500
  // - 100 - 50 = 350.
  expect((await withdraw('500.01')).body.errors.amount).toHaveLength(1);
  await withdraw('100');
  await withdraw('50');
  expect(await player.balance()).toBe(350);
  const pending = async () => (await player.ask('GET', '/payment-api/rest/userwithdrawals/')).body.results;
  // The newest withdrawal comes first, so this is the one of 50, and cancelling it brings 350 back
  // to 400.
  const [latest] = await pending();
  await player.ask('POST', `/payment-api/rest/userwithdrawals/cancel/${latest.id}/`);
  expect(await player.balance()).toBe(400);
  // A withdrawal takes two minutes, so the remaining payout of 100 is now completed and leaves the
  // pending list.
  server.clock.step(2 * 60_000);
  expect(await pending()).toEqual([]);
  // The top row is the cancelled payout of 50. It keeps status 3 because cancelling removed it
  // from the withdrawals that get completed.
  expect(await lastRow()).toMatchObject({ transaction_type: 'W', status: 3 });
});

it('moves money once for each idempotency key, and returns the same link again', async () => {
  const twice = async (path: string, sent: object) => {
    // The path doubles as the key: both calls of a pair share it, while the deposit and the
    // withdrawal have different ones.
    const ask = () => player.ask('POST', `/payment-api/api/${path}`, sent, { 'idempotency-key': path });
    return [(await ask()).body, (await ask()).body];
  };
  const [first, second] = await twice('payment/12?product_type=sportsbook', { amount: '50' });
  expect(new URL(first.payment_link).pathname).toMatch(/bank/);
  expect(second).toEqual(first);
  await twice('withdraw/31?product_type=sportsbook', { amount: '100', used_account: '51' });
  // The deposit was only started, so just the withdrawal counts. Booking it twice would leave 300.
  expect(await player.balance()).toBe(400);
  // 23 demo rows, one deposit and one withdrawal. Without the key, the repeats would make it 27.
  expect((await player.ask('GET', '/payment-api/rest/usertransactions/')).body.count).toBe(25);
});

it('refuses deposits until the player has accepted the statement, and above his limit', async () => {
  await player.logIn('premia', 'Premia+2027');
  // The status must not be 403, because the app would then send the request again with a new CSRF token.
  expect((await deposit(12, { amount: '50' })).status).toBe(400);
  const accept = () => player.ask('POST', '/user-api/user/accept_extra_statements/', { terms: 'true' });
  // Consent alone isn't enough for `premia`: a deposit limit must be set first, which the next
  // request does.
  expect((await accept()).status).toBe(400);
  await player.ask('POST', '/wallet-api/api/user/set-limit/', { deposit_D: '100', wager_D: '100', lost_D: '100' });
  expect((await accept()).body).toEqual({ status: 'success' });
  expect((await deposit(12, { amount: '50' })).status).toBe(200);
  const refusal = async (amount: string) => (await deposit(12, { amount })).body.errors.amount[0];
  // The open deposit of 50 and the new 50.01 make 100.01, just over the limit of 100. The time in
  // the message is half an hour after the first deposit was started.
  expect(await refusal('50.01'), 'the first one can still be paid').toContain('50,00 PLN (do 13:30)');
  // The open deposit is now aborted and stops counting, so the full 100 is available again.
  server.clock.step(30 * 60_000);
  expect(await refusal('100.01')).not.toContain('(do');
  expect((await deposit(12, { amount: '100' })).status).toBe(200);
});

it('adds the money of a promo code after a minute, whichever other bonuses the player has', async () => {
  await player.logIn('premia', 'Premia+2027');
  const balance = await player.balance();
  await player.ask('POST', '/user-api/promocodes/use/', { code: 'BONUS10' });
  // The two steps stop at 59 and 61 seconds, on either side of the minute.
  server.clock.step(59_000);
  expect(await player.balance()).toBe(balance);
  server.clock.step(2_000);
  expect(await player.balance()).toBe(balance + 10);
});

/**
 * A character repeated 24 times has the form of a code. The server hasn't issued it, so it is
 * worth 50 zł.
 */
const payCode = (id: number, code = 'A') => deposit(id, { pay_code: code.repeat(24) });

it('pays a voucher in once, and reports success only to the page that did so', async () => {
  const open = async () => pathOf((await payCode(25)).body.options.iframe_src);
  // Both pages can be opened, because a voucher is marked as used only when a deposit with it
  // succeeds.
  const pages = [await open(), await open()];
  const approve = async (page: string) => (await player.ask('POST', page, { result: 'ok' })).body;
  // The first approval sets the voucher's value to 0, so `finish` turns the second `ok` into a
  // failure.
  expect([await approve(pages[0]!), await approve(pages[1]!)]).toEqual([{ isPaid: true }, { isPaid: false }]);
  expect(await player.balance()).toBe(550);
});

it('takes vouchers from a player within his deposit limit, and from a cashier by both payment methods', async () => {
  // 58 is the cashier's own method, so a player is refused before his code is even looked at.
  expect((await payCode(58)).body.error_message).toContain('kodem');
  const limit = { deposit_limit: '99', deposit_limit_period: 'D' };
  await player.ask('POST', '/wallet-api/api/user/set-limit/', limit);
  // The second `A` counts only its own 50, as deposits with the same voucher are left out. For
  // `B`, both open deposits count: 50 + 50 + 50 = 150, over the limit of 99.
  const entered = [await payCode(25), await payCode(25), await payCode(25, 'B')];
  expect(
    entered.map(({ status }) => status),
    'the same code again, then another',
  ).toEqual([200, 200, 400]);
  expect(entered[2]!.body.error_message).toContain('99,00');
  await player.logIn('kasjer', 'Kasjer+2027');
  await player.standAtTill();
  // The limit check returns at once for accounts that aren't players'.
  for (const id of [25, 58]) expect((await payCode(id)).status).toBe(200);
});

it("shows a terminal's customers no bank's page, and only the payments of the last minutes", async () => {
  player = new Visitor(server);
  await player.standAtTill();
  await player.info();
  const methods = await player.ask('GET', '/payment-api/api/payment/', undefined, { device: 'terminal' });
  expect(methods.body.map(({ name }: { name: string }) => name)).toEqual(['BLIK', 'TPAY', 'CASHVIO']);
  await deposit(11, { amount: '20', blik_code: '123456' });
  expect(await lastRow()).toMatchObject({ status: 1 });
  // One millisecond more than three minutes, after which a terminal's list no longer shows the
  // row.
  server.clock.step(3 * 60_000 + 1);
  expect(await lastRow()).toBeUndefined();
});

it('pays nothing out before the player has sent his documents', async () => {
  await player.logIn('dwa', 'Dwa+2027');
  await player.ask('POST', '/user-api/2fa/check_2fa_token/', { email_token: '123456' });
  // Amount and bank account are filled in, and the balance of 100 would cover the payout, so the
  // missing documents are what stops it.
  const sent = { amount: '100', iban: 'PL61109010140000071219812874', iban_account_number_confirm: 'true' };
  expect(await player.ask('POST', '/payment-api/api/withdraw/31?product_type=sportsbook', sent)).toMatchObject({
    status: 400,
    body: { error: expect.any(String) },
  });
  expect(await player.balance()).toBe(100);
});

import { createSign, generateKeyPairSync } from 'node:crypto';
import { beforeEach, expect, it } from 'vitest';
import { openTestServer, type TestServer, Visitor } from '../test-server.fixture.ts';

const base = '/sportsbook/_api/v1/';
let server: TestServer;
let terminal: Visitor;

const keys = generateKeyPairSync('rsa', {
  modulusLength: 1024,
  publicKeyEncoding: { type: 'spki', format: 'pem' },
  privateKeyEncoding: { type: 'pkcs1', format: 'pem' },
});
function sign(data: object) {
  const signed_data = JSON.stringify(data);
  return { signed_data, signature: createSign('RSA-SHA1').update(signed_data).sign(keys.privateKey, 'hex') };
}
const note = (transaction_id: string | number, deposit_value: string, id = 'kiosk-1') =>
  sign({ id, utc_time: '', deposit_value, transaction_id, server_confirmed: false });
const report = async (...deposits: object[]) =>
  (await terminal.ask('PUT', `${base}cash/acceptor-transactions/`, deposits)).body;
const cashOut = (key?: string) =>
  terminal.ask(
    'PUT',
    `${base}cash/cashvio-cashout/`,
    { printer_width: 600 },
    key === undefined ? {} : { 'idempotency-key': key },
  );

beforeEach(async () => {
  server = await openTestServer();
  terminal = new Visitor(server);
  await terminal.ask('POST', `${base}auth/terminal/map/`, { name: 'kiosk-1', public_key: keys.publicKey });
  const token = (await terminal.ask('GET', `${base}auth/terminal/generate-token/`)).body;
  const terminal_signed_id = sign({ id: 'kiosk-1', utc_time: '', user_data: token });
  await terminal.ask('POST', `${base}auth/terminal/`, { terminal_signed_id });
});

it('books each note once, to its terminal, and none that is not signed by it', async () => {
  const forged = { ...note(3, '500'), signature: 'ab' };
  expect(await report(note('a', '20'), note(2, '50'), forged, note('x', 'x'), {})).toEqual({
    transactions: [
      { transactionId: 'a', status: 'confirmed' },
      { transactionId: 2, status: 'confirmed' },
      { transactionId: 3, status: 'rejected' },
      { transactionId: 'x', status: 'rejected' },
      { transactionId: '', status: 'rejected' },
    ],
    currency: 'PLN',
    realMoney: 70,
  });
  await terminal.logIn('gracz', 'Gracz+2027');
  const before = await terminal.balance();
  expect(await report(note('a', '20'), note('b', '10'))).toMatchObject({ realMoney: 80 });
  expect(await report()).toMatchObject({ realMoney: 80 });
  expect(await terminal.balance()).toBe(before);
  terminal = new Visitor(server);
  expect(await report(note('c', '5')), 'after the login has expired').toMatchObject({ realMoney: 85 });
});

it('returns the same voucher until money moves again', async () => {
  expect((await cashOut()).status).toBe(400);
  await report(note(1, '50'));
  const { body } = await cashOut();
  expect(body.cashvioVoucher.url).toContain('amount=50.00');
  expect((await cashOut()).body).toEqual(body);
  expect(await report(note(1, '50'))).toMatchObject({ realMoney: 0 });
  await report(note(2, '20'));
  expect((await cashOut()).body.cashvioVoucher.url).toContain('amount=20.00');
});

it('returns the first voucher for a repeated idempotency key, and refuses a new key for the same money', async () => {
  await report(note(1, '50'));
  const { body } = await cashOut('a');
  expect((await cashOut('b')).status).toBe(400);
  await report(note(2, '20'));
  expect((await cashOut('a')).body).toEqual(body);
  expect(await report()).toMatchObject({ realMoney: 20 });
});

import { createSign, generateKeyPairSync } from 'node:crypto';
import { beforeEach, describe, expect, it } from 'vitest';
import { openTestServer, Visitor, type TestServer } from '../test-server.fixture.ts';

const keys = () =>
  generateKeyPairSync('rsa', {
    modulusLength: 1024,
    publicKeyEncoding: { type: 'spki', format: 'pem' },
    privateKeyEncoding: { type: 'pkcs1', format: 'pem' },
  });
const { publicKey, privateKey } = keys();

let server: TestServer;
let device: Visitor;
beforeEach(async () => {
  server = await openTestServer();
  device = new Visitor(server);
});

const path = '/sportsbook/_api/v1/auth/terminal/';
const map = (public_key = publicKey) => device.ask('POST', `${path}map/`, { name: 'kiosk-1', public_key });
const setApproval = (...uses: string[]) => device.ask('POST', '/control/terminal/approve', { name: 'kiosk-1', uses });
const token = async (): Promise<string> => (await device.ask('GET', `${path}generate-token/`)).body;

function sign(userData: string, key = privateKey, id = 'kiosk-1') {
  const signed_data = `{"id": "${id}", "utc_time": "2027-03-15 12:00:00", "user_data": "${userData}"}`;
  const signature = createSign('RSA-SHA1').update(signed_data).sign(key, 'hex');
  return { terminal_signed_id: { signature, signed_data } };
}

it('lets a mapped device in by its own signature, once per token', async () => {
  expect((await map()).body).toEqual({ name: 'kiosk-1' });
  const signed = sign(await token());
  const thief = new Visitor(server);
  await thief.info();
  expect((await thief.ask('POST', path, signed)).status, 'in another browser').toBe(400);
  // A customer's login changes the cookie, but not the session.
  await device.logIn('gracz', 'Gracz+2027');
  expect((await device.ask('POST', path, signed)).body).toMatchObject({ type: 'terminal', name: 'kiosk-1' });
  expect(await device.info()).toMatchObject({ status: 'logged', user_type: 't' });
  expect((await device.ask('POST', path, signed)).status).toBe(400);
  expect((await device.ask('POST', path, sign(await token(), keys().privateKey))).status).toBe(400);
});

it('lets only a cashier replace the public key of a mapped device, and nobody that of an approved one', async () => {
  expect(await map('')).toMatchObject({ status: 400, body: { detail: expect.any(String) } });
  await map();
  expect((await map()).body, 'the same key again').toEqual({ name: 'kiosk-1' });
  expect((await map(keys().publicKey)).body.detail).toBeTruthy();
  await device.logIn('kasjer', 'Kasjer+2027');
  await setApproval('till');
  expect((await map(keys().publicKey)).body.detail).toBeTruthy();
  await setApproval();
  expect((await map(keys().publicKey)).status).toBe(200);
});

it('accepts unknown devices by default, and keeps a cashier logged in when her device logs in', async () => {
  await device.logIn('kasjer', 'Kasjer+2027');
  const { body } = await device.ask('POST', path, sign(await token()));
  expect(body).toMatchObject({ type: 'merchant', login: 'kasjer' });
});

describe('where unknown devices are refused', () => {
  const logIn = async () => (await device.ask('POST', path, sign(await token()))).status;
  const data = JSON.stringify({ id: 'kiosk-1', transaction_id: 1, deposit_value: '100.00' });
  const signature = createSign('RSA-SHA1').update(data).sign(privateKey, 'hex');
  const payIn = async () =>
    (await device.ask('PUT', '/sportsbook/_api/v1/cash/acceptor-transactions/', [{ signature, signed_data: data }]))
      .body.transactions?.[0].status;
  const report = async () => {
    const days = 'date_from=2027-03-15T00:00:00.000Z&date_to=2027-03-15T00:00:00.000Z';
    return (await device.ask('GET', `/sportsbook/_api/v1/betslip/locations-cashier/daily-report/?${days}`)).status;
  };

  beforeEach(async () => {
    server.context.switches.refuseUnknownDevices = true;
    await map();
  });

  it('lets a mapped device do only what it is approved for, as long as it is approved', async () => {
    expect(await logIn()).toBe(400);
    await setApproval('till');
    expect(await logIn(), 'it would keep notes that do not count').toBe(400);
    await setApproval('notes');
    expect(await logIn()).toBe(200);
    expect(await payIn()).toBe('confirmed');
    await setApproval('till');
    expect([(await device.info()).status, await payIn()]).toEqual(['not_logged', 'rejected']);
    await setApproval('notes');

    await device.logIn('kasjer', 'Kasjer+2027');
    expect([await logIn(), await report()]).toEqual([200, 400]);
    await setApproval('till');
    expect([await report(), await payIn()]).toEqual([200, 'rejected']);
    // Mapping the device again with the same public key must not revoke its approval.
    await map();
    expect([await logIn(), await report()]).toEqual([200, 200]);
    await setApproval();
    expect([await report(), (await device.info()).login]).toEqual([400, 'kasjer']);
  });

  it('lets a cashier without an approved device neither move money nor change or block her account', async () => {
    const changes = [
      ['GET', '/sportsbook/_api/v1/betslip/'],
      ['POST', '/payment-api/api/withdraw/31?product_type=sportsbook', { amount: '100', used_account: '51' }],
      ['POST', '/user-api/user/change_password/', { old_password: 'Kasjer+2027' }],
      ['POST', '/user-api/user/time_block/', { time: 'x' }],
    ] as const;
    const refusals = async () => {
      const words = [];
      for (const [method, url, body] of changes) words.push((await device.ask(method, url, body)).body.detail);
      return words;
    };
    const refused = 'Tylko na zatwierdzonym urządzeniu kasy.';
    await device.logIn('kasjer', 'Kasjer+2027');
    expect(await refusals()).toEqual([refused, refused, refused, refused]);
    await setApproval('till');
    await logIn();
    expect(await refusals()).not.toContain(refused);
  });
});

it.each([{}, { terminal_signed_id: 'x' }, { terminal_signed_id: { signed_data: '{', signature: '' } }])(
  'refuses %j',
  async (body) => {
    expect(await device.ask('POST', path, body)).toMatchObject({ status: 400, body: { detail: expect.any(String) } });
  },
);

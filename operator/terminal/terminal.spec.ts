import { createSign, generateKeyPairSync } from 'node:crypto';
import { beforeEach, expect, it } from 'vitest';
import { openOffice, Visitor, type TestOffice } from '../back-office.fixture.ts';

const keys = () =>
  generateKeyPairSync('rsa', {
    modulusLength: 1024,
    publicKeyEncoding: { type: 'spki', format: 'pem' },
    privateKeyEncoding: { type: 'pkcs1', format: 'pem' },
  });
const { publicKey, privateKey } = keys();

let office: TestOffice;
let device: Visitor;
beforeEach(async () => {
  office = await openOffice();
  device = new Visitor(office);
});

const path = '/sportsbook/_api/v1/auth/terminal/';
const token = async (): Promise<string> => (await device.ask('GET', `${path}generate-token/`)).body;

function sign(userData: string, key = privateKey, id = 'kiosk-1') {
  const signed_data = `{"id": "${id}", "utc_time": "2027-03-15 12:00:00", "user_data": "${userData}"}`;
  const signature = createSign('RSA-SHA1').update(signed_data).sign(key, 'hex');
  return { terminal_signed_id: { signature, signed_data } };
}

it('lets a mapped device in by its own signature, once per token', async () => {
  expect((await device.ask('POST', `${path}map/`, { name: 'kiosk-1', public_key: publicKey })).body).toEqual({
    name: 'kiosk-1',
  });
  const signed = sign(await token());
  expect((await device.ask('POST', path, signed)).body).toMatchObject({ type: 'terminal', name: 'kiosk-1' });
  expect(await device.info()).toMatchObject({ status: 'logged', user_type: 't' });
  expect((await device.ask('POST', path, signed)).status).toBe(403);
  expect((await device.ask('POST', path, sign(await token(), keys().privateKey))).status).toBe(403);
});

it('keeps the key of a mapped device from everybody but a cashier', async () => {
  const map = (public_key: string) => device.ask('POST', `${path}map/`, { name: 'kiosk-1', public_key });
  await map(publicKey);
  expect((await map(keys().publicKey)).body.detail).toBeTruthy();
  await device.logIn('kasjer', 'Kasjer+2027');
  expect((await map(keys().publicKey)).status).toBe(200);
});

it('takes unknown devices until told otherwise, and makes a cashier of a cashier', async () => {
  await device.logIn('kasjer', 'Kasjer+2027');
  const { body } = await device.ask('POST', path, sign(await token()));
  expect(body).toMatchObject({ type: 'merchant', login: 'kasjer' });
});

it('where unknown devices are refused, lets a mapped one in and takes its notes once it is released', async () => {
  office.context.switches.refuseUnknownDevices = true;
  await device.ask('POST', `${path}map/`, { name: 'kiosk-1', public_key: publicKey });
  const logIn = async () => (await device.ask('POST', path, sign(await token()))).status;
  const data = JSON.stringify({ id: 'kiosk-1', transaction_id: 1, deposit_value: '100.00' });
  const signature = createSign('RSA-SHA1').update(data).sign(privateKey, 'hex');
  const payIn = async () =>
    (await device.ask('PUT', '/sportsbook/_api/v1/cash/acceptor-transactions/', [{ signature, signed_data: data }]))
      .body.transactions?.[0].status;
  expect(await logIn()).toBe(403);
  expect(await payIn()).not.toBe('confirmed');
  await device.ask('POST', '/control/terminal/release', { name: 'kiosk-1' });
  expect(await logIn()).toBe(200);
  expect(await payIn()).toBe('confirmed');
});

it.each([{}, { terminal_signed_id: 'x' }, { terminal_signed_id: { signed_data: '{', signature: '' } }])(
  'refuses %j',
  async (body) => {
    expect(await device.ask('POST', path, body)).toMatchObject({ status: 400, body: { detail: expect.any(String) } });
  },
);

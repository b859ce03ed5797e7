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
  office.context.switches.refuseUnknownDevices = true;
  expect((await device.ask('POST', path, sign(await token()))).body.detail).toBeTruthy();
});

it.each([{}, { terminal_signed_id: 'x' }, { terminal_signed_id: { signed_data: '{', signature: '' } }])(
  'refuses %j',
  async (body) => {
    expect(await device.ask('POST', path, body)).toMatchObject({ status: 400, body: { detail: expect.any(String) } });
  },
);

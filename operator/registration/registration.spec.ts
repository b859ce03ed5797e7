import { expect, it } from 'vitest';
import { openTestServer, SmallOffer, Visitor } from '../test-server.fixture.ts';

const SINGLE = '/user-api/user/register/singlestep/';
const SMS = '/user-api/user/register/sms_verification/';

const complete = {
  first_name: 'Zofia',
  last_name: 'Nowa',
  nationality: 'pl',
  gender: 'f',
  address_1: 'Lipowa 1',
  postal_code: '90-001',
  city: 'Łódź',
  proof_of_identity_type: 'P',
  birth_date: '1985-12-03',
  national_id_number: '85120312343',
  telephone: '+48 500 600 701',
  iban: 'PL61109010140000071219812874',
  promocode: '',
  wager_D: '500',
  wager_M: '5000',
  game_session_time_D: '4',
  game_session_time_M: '60',
  login: 'zofia',
  email: 'zofia@example.com',
  email_repeat: 'zofia@example.com',
  password: 'Zofia+2027',
  password_repeat: 'Zofia+2027',
  accept_terms: 'true',
  agree_personal_data_process: 'true',
  confirm_data_true: 'true',
  confirm_bank_account_owner: 'true',
};
const { login, email, password, accept_terms } = complete;
/** Form data for the first step of a registration in two steps. */
const account = { login, email, email_repeat: email, password, password_repeat: password, accept_terms };
const BASIC = '/user-api/user/register/basic/';
const sendPersonalStep = (visitor: Visitor, changes: Partial<typeof complete> = {}) => {
  const form = new FormData();
  for (const name of ['first_name', 'last_name', 'birth_date', 'gender', 'address_1', 'postal_code', 'city'] as const)
    form.append(name, changes[name] ?? complete[name]);
  return visitor.ask('POST', '/user-api/user/register/personal/', form);
};
const picture = (name = 'front.jpg', bytes = 3, type = 'image/jpeg') =>
  new File([new Uint8Array(bytes)], name, { type });

async function setUp() {
  const offer = new SmallOffer([1.5, 4]);
  const server = await openTestServer(offer);
  const visitor = new Visitor(server);
  await visitor.info();
  const send = async (changes: Partial<typeof complete> = {}, front = picture(), address = SINGLE) => {
    const form = new FormData();
    for (const [name, value] of Object.entries({ ...complete, ...changes })) form.append(name, value);
    form.append('proof_of_identity_front', front);
    return visitor.ask('POST', address, form);
  };
  return { server, offer, visitor, send };
}

it.each([
  {
    name: 'missing data of an earlier tab',
    changes: { password: '', login: '' },
    errors: ['login', 'password', 'password_repeat'],
  },
  { name: 'a wrong check digit', changes: { national_id_number: '85120312344' }, errors: ['national_id_number'] },
  {
    name: 'a PESEL that only the last tab refuses',
    changes: { national_id_number: '44051401359' },
    errors: ['national_id_number'],
  },
  {
    name: 'a missing password before this PESEL',
    changes: { national_id_number: '44051401359', password: '' },
    errors: ['password', 'password_repeat'],
  },
  { name: 'a telephone with a digit too few', changes: { telephone: '+48 50060070' }, errors: ['telephone'] },
  { name: 'a minor', changes: { birth_date: '2009-03-16' }, errors: ['birth_date'] },
  { name: 'an impossible date', changes: { birth_date: '1985-02-31' }, errors: ['birth_date'] },
  {
    name: 'a taken login and e-mail',
    changes: { login: 'gracz', email: 'GRACZ@example.com', email_repeat: 'GRACZ@example.com' },
    errors: ['login', 'email'],
  },
  {
    name: 'an identity card without its back side',
    changes: { proof_of_identity_type: 'ID' },
    errors: ['proof_of_identity_back'],
  },
  { name: 'a large picture', front: picture('a.jpg', 9 * 1024 * 1024 + 1), errors: ['proof_of_identity_front'] },
  { name: 'a text file as a picture', front: picture('a.txt', 3, 'text/plain'), errors: ['proof_of_identity_front'] },
])('refuses $name', async ({ changes, front, errors }) => {
  const { send } = await setUp();
  const { status, body } = await send(changes, front);
  expect([status, Object.keys(body.errors).sort()]).toEqual([400, errors.sort()]);
});

it('opens an account after an SMS code; the account can deposit, bet and log in again', async () => {
  const { server, offer, visitor, send } = await setUp();
  expect((await send({ promocode: 'BONUS10' })).body).toEqual({ sms_verification: true });
  expect((await visitor.ask('GET', SINGLE)).body.status).toBe('sms_verification');
  expect((await visitor.ask('GET', SMS)).body.user.telephone).toBe('48500600701');
  expect((await visitor.logIn('zofia', 'Zofia+2027')).body).toEqual({ status: 'register_personal' });

  expect((await visitor.ask('GET', `${SMS}?phone=12`)).body.errors).toHaveProperty('telephone');
  expect((await visitor.ask('GET', `${SMS}?phone=0048%20500600702`)).body.status).toBe('sms_verification');
  expect((await visitor.ask('GET', `${SMS}?phone=%2B48500600702`)).body).toHaveProperty('error_message');
  expect((await visitor.ask('GET', SMS)).body.user.telephone, 'where the code went').toBe('0048500600702');
  const code = (text: string, telephone: string) => visitor.ask('POST', SMS, { code: text, telephone });
  expect((await code('123456', '48500600701')).body.errors).toHaveProperty('code');
  expect((await code('111111', '%2B48500600702')).body.errors).toHaveProperty('code');
  expect((await code('123456', '%2B48500600702')).body).toMatchObject({ success: true, user: { first_name: 'Zofia' } });
  expect(await visitor.info()).toMatchObject({ status: 'logged', login: 'zofia', has_limits: true });
  expect(await visitor.balance()).toBe(0);
  const read = async (path: string) => (await visitor.ask('GET', path)).body;
  expect((await read('/user-api/user/get_user_documents/')).documents.i).toMatchObject([{ name: 'front.jpg' }]);
  expect((await read('/user-api/user/details/')).payment.bank_account).toMatch(/^PL61.*2874$/);
  expect((await read('/wallet-api/api/user/get-user-bonus-queue/')).count).toBe(1);
  server.clock.step(62_000);
  expect((await read('/wallet-api/api/user/list_bonuses/')).results).toMatchObject([{ raw_status: 'R' }]);
  expect(await visitor.balance(), 'the bonus of the code').toBe(10);

  const payment = { dry_run: '', amount: '50' };
  const { body } = await visitor.ask('POST', '/payment-api/api/payment/12?product_type=sportsbook', payment);
  await server.app.inject({ method: 'POST', url: `${new URL(body.payment_link).pathname}/ok` });
  const betItem = { id: 101, rate: offer.get(101).rate, stake: 10, is_banker: false };
  const bet = { bet_items: [betItem], total_stake: 10, type: 'single' };
  const slip = { bet_mode: 'real', bets: [bet], currency: 'PLN', rate_type: 'decimal', type: 'single', tax: 0.12 };
  expect((await visitor.ask('POST', '/sportsbook/_api/v1/betslip/', slip)).status).toBe(200);
  expect(await visitor.balance()).toBe(50);

  const later = new Visitor(server);
  expect((await later.logIn('zofia', 'Zofia+2027')).body.status).toBe('success');
  await later.ask('POST', '/user-api/user/restore_password/', { mail: '', telephone: '500 600 702' });
  expect((await later.ask('POST', '/user-api/user/restore_password/', { code: '123456' })).status).toBe(200);
});

it('refuses a person who has an account in the same way, whether or not he has excluded himself', async () => {
  const { server, visitor, send } = await setUp();
  const other = { login: 'marta', email: 'marta@example.com', email_repeat: 'marta@example.com' };
  await send({ ...other, login: 'maria' });
  await send();
  const code = { code: '123456', telephone: '48500600701' };
  await visitor.ask('POST', SMS, code);
  const { body: refusal } = await send(other);
  expect(refusal).toEqual({ error: expect.any(String) });
  expect((await visitor.ask('POST', '/user-api/user/time_block/', { time: '1d' })).status).toBe(200);
  expect((await send(other)).body).toEqual(refusal);
  // Registration in two steps doesn't ask for the PESEL, so the player is identified by name and date of birth.
  const stranger = new Visitor(server);
  await stranger.info();
  const third = { login: 'ewa.k', email: 'ewa@example.com', email_repeat: 'ewa@example.com' };
  await stranger.ask('POST', BASIC, { ...account, ...third, protection_facilities_read: 'true' });
  expect((await sendPersonalStep(stranger)).body).toEqual(refusal);
  expect((await sendPersonalStep(stranger, { birth_date: '1985-12-04' })).status).toBe(200);
  expect((await visitor.logIn('maria', 'Zofia+2027')).body.status).toBe('register_personal');
  // The code is right. The server refuses it because the player has opened another account since she started this
  // registration.
  expect(Object.keys((await visitor.ask('POST', SMS, code)).body.errors)).toEqual(['code']);

  await visitor.logIn('gracz', 'Gracz+2027');
  const { first_name, last_name, birth_date } = (await visitor.ask('GET', '/user-api/user/details/')).body;
  const sixth = { login: 'adam', email: 'adam@example.com', email_repeat: 'adam@example.com' };
  expect((await send({ ...sixth, first_name, last_name, birth_date })).body).toEqual(refusal);
});

it('reserves the login and e-mail of an unfinished registration for a day', async () => {
  const { server, send } = await setUp();
  await send();
  const other = new Visitor(server);
  expect((await other.logIn('zofia', 'Zofia+2027')).body).toEqual({ status: 'register_personal' });
  expect((await other.ask('GET', SMS)).body.status).toBe('sms_verification');
  expect(Object.keys((await send()).body.errors)).toEqual(['login', 'email']);
  server.clock.step(24 * 3_600_000 + 1);
  expect((await other.ask('POST', SMS, { code: '123456', telephone: '48500600701' })).status).toBe(400);
  expect((await send()).status).toBe(200);
});

it('opens an account that is activated by e-mail after a minute', async () => {
  const { server, visitor, send } = await setUp();
  expect((await send({}, picture(), `${SINGLE}?product_type=sportsbook`)).body).toEqual({ sms_verification: false });
  expect((await visitor.ask('GET', SINGLE)).body.status).toBe('open_mail');
  server.clock.step(61_000);
  expect((await visitor.ask('GET', SINGLE)).body.status).toBe('open_basic');
  expect((await visitor.logIn('zofia', 'Zofia+2027')).body.status).toBe('success');
});

it('replaces a registration that waits for its code by the next one, but not one that waits for its e-mail link', async () => {
  const { server, visitor, send } = await setUp();
  const marta = { first_name: 'Marta', national_id_number: '85120312350' };
  const other = { ...marta, login: 'marta', email: 'marta@example.com', email_repeat: 'marta@example.com' };
  const third = { login: 'ewa.k', email: 'ewa@example.com', email_repeat: 'ewa@example.com' };
  await send();
  expect((await send({ ...other, telephone: '500600710' })).body).toEqual({ sms_verification: false });
  // A browser may repeat the request automatically if the response was lost. The repeated request must succeed, too.
  expect((await send({ ...other, telephone: '500600710' })).status).toBe(200);
  expect((await send({ ...other, password: 'Ktos+2027', password_repeat: 'Ktos+2027' })).body.errors).toEqual({
    login: [expect.any(String)],
    email: [expect.any(String)],
  });
  await send(third);
  await visitor.ask('POST', SMS, { code: '123456', telephone: '48500600701' });
  expect((await visitor.info()).login).toBe('ewa.k');

  server.clock.step(61_000);
  expect((await visitor.logIn('marta', 'Zofia+2027')).status).toBe(200);
  const atHome = new Visitor(server);
  expect((await atHome.logIn('zofia', 'Zofia+2027')).body).toEqual({ status: 'register_personal' });
  expect((await atHome.ask('GET', SMS)).body).toMatchObject({
    status: 'sms_verification',
    user: { first_name: 'Zofia' },
  });
});

it('opens an account in two steps, the second only for somebody who knows the password from the first', async () => {
  const { server, visitor: first } = await setUp();
  expect(Object.keys((await first.ask('POST', BASIC, { ...account, promocode: 'XYZ' })).body.errors)).toEqual([
    'protection_facilities_read',
    'promocode',
  ]);
  await first.ask('POST', BASIC, { ...account, protection_facilities_read: 'true' });
  const visitor = new Visitor(server);
  expect((await visitor.logIn(login, 'Ktos+2027')).status).toBe(406);
  expect((await visitor.logIn(login, password)).body).toEqual({ status: 'register_personal' });
  expect((await first.ask('GET', BASIC)).body.status).toBe('open_basic');
  expect((await visitor.ask('GET', BASIC)).body.status).toBe('open_personal');

  const { body } = await sendPersonalStep(visitor);
  expect(body, 'no telephone, no code').toEqual({ user: { first_name: 'Zofia', last_name: 'Nowa' } });
  server.clock.step(61_000);
  await visitor.logIn(login, password);
  expect(await visitor.info(), 'no form has asked for limits').toMatchObject({ status: 'logged', has_limits: false });
});

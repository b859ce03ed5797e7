import { beforeEach, expect, it, vi } from 'vitest';
import { openTestServer, Visitor, type TestServer } from '../test-server.fixture.ts';

let server: TestServer;
let visitor: Visitor;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockReturnValue();
  server = await openTestServer();
  visitor = new Visitor(server);
  await visitor.logIn('gracz', 'Gracz+2027');
});

const get = async (path: string) => (await visitor.ask('GET', `/user-api/${path}`)).body;
const post = (path: string, body?: object) => visitor.ask('POST', `/user-api/${path}`, body);

it('changes a telephone number only with the code that was sent to it, and saves nothing of a refused form', async () => {
  const { personal, language } = await get('user/edit_profile/');
  const save = (change: object) => post('user/edit_profile/', { ...personal, language, ...change });
  const telephone = '600 700 800';
  expect((await save({ telephone, city: 'Gdynia' })).body.errors).toHaveProperty('sms_code');
  const { client_ref } = await get('user/edit_sms_code/?phone=600700800');
  const code = { sms_code: '123456', edit_client_ref: client_ref };
  for (const wrong of [{ ...code, sms_code: '1' }, { sms_code: '123456' }, { ...code, telephone: '600700801' }])
    expect((await save({ telephone, ...wrong })).body.errors).toHaveProperty('sms_code');
  expect(Object.keys((await save({ telephone, ...code, postal_code: '1', city: '' })).body.errors)).toEqual([
    'city',
    'postal_code',
  ]);
  expect(await get('user/details/?with_payment=1')).toMatchObject({ city: personal.city, telephone: '500100201' });

  expect((await save({ telephone, ...code, city: 'Gdynia', gdpr_personal_data_processing: 1 })).status).toBe(200);
  expect(await get('user/details/?with_payment=1')).toMatchObject({
    city: 'Gdynia',
    telephone: '600700800',
    payment: { transaction_value__sum: 0 },
    wallet: { totalBalance: 500 },
  });
  expect(await get('user/edit_profile/')).toMatchObject({
    gdpr_personal_data_processing: true,
    gdpr_email_contact: false,
  });
});

it('for three days, a telephone number that a second player has added resets only the first one’s password', async () => {
  const telephone = '500100205';
  const { personal, language } = await get('user/edit_profile/');
  const { client_ref } = await get(`user/edit_sms_code/?phone=${telephone}`);
  const code = { sms_code: '123456', edit_client_ref: client_ref };
  expect((await post('user/edit_profile/', { ...personal, language, telephone, ...code })).status).toBe(200);
  for (const message of [/^\[SMS\] 500100201: .*zmieniony/, /^\[e-mail\] gracz@example.com: .*zmieniony/])
    expect(console.log).toHaveBeenCalledWith(expect.stringMatching(message));

  const remind = async (mail: string, to = telephone) => {
    const { body } = await post('user/restore_password/', { mail, telephone: to });
    expect(body).toEqual({ status: 'sms_password_recovery_step_2' });
    const { status } = await post('user/restore_password/', { code: '123456' });
    return status === 200 && (await visitor.info()).login;
  };
  visitor = new Visitor(server);
  await visitor.info();
  expect([await remind('gracz@example.com'), await remind('')]).toEqual([false, false]);
  expect(console.log).toHaveBeenLastCalledWith(`[SMS] ${telephone}: Podaj w przypomnieniu adres e-mail swojego konta.`);
  expect(await remind('gracz@example.com', '500100202')).toBe(false);
  expect(console.log).toHaveBeenLastCalledWith('[SMS] 500100202: Podaj w przypomnieniu sam numer telefonu.');
  expect(await remind('Premia@example.com')).toBe('premia');
  server.clock.step(3 * 24 * 3_600_000);
  expect(await remind('gracz@example.com')).toBe('gracz');
});

it.each([
  { name: 'rachunek.pdf', type: 'application/pdf', status: 'approved' },
  { name: 'zle.png', type: 'image/png', status: 'rejected' },
  { name: 'film.mp4', type: 'video/mp4', status: undefined },
])(
  'checks $name: refuses it at once, or sends a message with the result a minute later',
  async ({ name, type, status }) => {
    const form = new FormData();
    form.set('document_type', 'p');
    form.set('file-1', new File(['…'], name, { type }));
    const sent = await post('user/upload_document/', form);
    if (!status) return expect(sent).toMatchObject({ status: 400, body: { error_message: expect.any(String) } });
    const read = () => get('user/get_user_documents/');
    expect(await read()).toMatchObject({ documents: { p: [{ name, status: 'pending' }] }, status: { p: 'pending' } });
    server.clock.step(60_000);
    expect((await read()).status).toEqual({ i: 'approved', p: status, m: 'not_required' });
    expect((await get('inbox/me/')).results[0]).toMatchObject({ id: 1026, is_unread: true });
  },
);

it('keeps a blocked player out until his block ends, whatever way he logs in, and says until when', async () => {
  expect((await post('user/time_block/', { time: 'x' })).status).toBe(400);
  expect((await post('user/time_block/', { time: '3m' })).status).toBe(200);
  expect((await visitor.info()).status).toBe('not_logged');
  const error_message = 'Konto jest zablokowane do 15.06.2027, 14:00.';
  const check = () => visitor.ask('GET', '/user-api/user/check-session/');
  expect(await check()).toMatchObject({ status: 401, body: { status: 'logout', error_message } });
  const logIn = () => visitor.logIn('gracz', 'Gracz+2027');
  expect(await logIn()).toMatchObject({ status: 406, body: { error_message } });
  await post('user/restore_password/', { mail: '', telephone: '500100201' });
  expect((await post('user/restore_password/', { code: '123456' })).body).toEqual({ error_message });

  server.clock.step(92 * 24 * 60 * 60_000);
  expect((await check()).body).toEqual({ status: 'not_logged' });
  expect((await logIn()).status).toBe(200);
  await post('user/time_block/', { time: 'permanent' });
  expect((await logIn()).body.error_message).toBe('Konto jest zablokowane na stałe.');
});

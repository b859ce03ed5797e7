import { beforeEach, describe, expect, it, vi } from 'vitest';
import { openTestServer, Visitor, type TestServer } from '../test-server.fixture.ts';

let server: TestServer;
let visitor: Visitor;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockReturnValue();
  server = await openTestServer();
  visitor = new Visitor(server);
});

const post = (path: string, body?: object) => visitor.ask('POST', `/user-api/${path}`, body);

describe('login', () => {
  it('opens a session with its own key for the live channel, and drops that key at logout', async () => {
    expect(await visitor.info()).toMatchObject({ status: 'not_logged', csrf_token: expect.stringMatching(/.{20}/) });
    expect((await visitor.ask('GET', '/user-api/user/check-session/')).status).toBe(401);
    expect((await visitor.logIn('gracz', 'Gracz+2027')).body).toEqual({ status: 'success', user: 'GRACZ' });
    const first = await visitor.info();
    expect(first).toMatchObject({ status: 'logged', login: 'gracz', user_type: 'p' });
    expect(await visitor.balance()).toBe(500);
    await visitor.logIn('gracz', 'Gracz+2027');
    const second = await visitor.info();
    expect(second.session).not.toBe(first.session);
    expect(second.csrf_token).toBe(first.csrf_token);

    await visitor.ask('GET', '/user-api/user/logout/');
    expect(await visitor.info()).toMatchObject({ status: 'not_logged', session: '' });
    expect((await visitor.ask('GET', '/wallet-api/api/user/get-balance/')).status).toBe(401);
  });

  it('locks for a minute after three wrong passwords, also for the right one', async () => {
    for (const password of ['a', 'b', 'Gracz 2027']) {
      expect(await visitor.logIn('gracz', password)).toMatchObject({
        status: 406,
        body: { error_message: expect.any(String) },
      });
    }
    expect((await visitor.logIn('gracz', 'Gracz+2027')).body.error_message).toContain('60 s');
    server.clock.step(60_000);
    expect((await visitor.logIn('gracz', 'Gracz+2027')).status).toBe(200);
  });

  it('also counts wrong passwords that are typed to change the password, until a right one resets the count', async () => {
    await visitor.logIn('gracz', 'Gracz+2027');
    const next = { new_password: 'Gracz+2027', new_password_repeat: 'Gracz+2027' };
    const statuses: number[] = [];
    for (const old_password of ['a', 'b', 'Gracz+2027', 'a', 'b', 'c', 'Gracz+2027'])
      statuses.push((await post('user/change_password/', { old_password, ...next })).status);
    expect(statuses).toEqual([400, 400, 200, 400, 400, 406, 406]);
  });

  it.each([
    ['dwa', 1],
    ['dwasms', 2],
  ])('asks %s for the second login step before the session opens', async (login, channel) => {
    expect((await visitor.logIn(login, 'Dwa+2027')).body).toEqual({ status: 'ask_for_email_token', channel });
    expect((await visitor.info()).status).toBe('not_logged');
    const wrong = await post('2fa/check_2fa_token/', { email_token: '000000' });
    expect(wrong).toMatchObject({ status: 400, body: { errors: { email_token: [expect.any(String)] } } });
    expect((await post('2fa/check_2fa_token/', { email_token: '123456' })).body.status).toBe('success');
    expect((await visitor.info()).login).toBe(login);
  });

  it('counts wrong codes of the second step over all sessions, and refuses every code for a minute after too many', async () => {
    const enter = (email_token: string) => post('2fa/check_2fa_token/', { email_token });
    await visitor.logIn('dwa', 'Dwa+2027');
    for (let wrong = 0; wrong < 4; wrong++) await enter('000000');
    visitor = new Visitor(server);
    await visitor.logIn('dwa', 'Dwa+2027');
    await enter('000000');
    expect((await enter('123456')).status).toBe(400);
    server.clock.step(60_000);
    expect((await enter('123456')).status).toBe(200);
  });

  it('says why the operator has ended it', async () => {
    await visitor.logIn('gracz', 'Gracz+2027');
    const reason = 'Zalogowano na innym urządzeniu';
    expect((await visitor.ask('POST', '/control/accounts/log-out', { login: 'gracz', reason })).body).toEqual({
      ended: 1,
    });
    expect(await visitor.ask('GET', '/user-api/user/check-session/')).toMatchObject({
      status: 401,
      body: { status: 'logout', error_message: reason },
    });
  });

  it('refuses changes without the token of the session', async () => {
    await visitor.logIn('gracz', 'Gracz+2027');
    visitor.token = 'stolen';
    expect((await post('user/change_password/', { old_password: 'Gracz+2027' })).status).toBe(403);
  });

  it("isn't shared with pages opened as files, which log in with a cookie of their own", async () => {
    const asFile = { origin: 'null' };
    const info = async (headers = {}) => (await visitor.ask('GET', '/user-api/user/info/', undefined, headers)).body;
    await visitor.logIn('gracz', 'Gracz+2027');
    const { headers } = await visitor.ask('GET', '/user-api/user/info/', undefined, asFile);
    expect([headers['set-cookie']].flat()).toEqual([expect.stringMatching(/HttpOnly; Secure; SameSite=None/)]);

    const { status, csrf_token } = await info(asFile);
    expect(status).toBe('not_logged');
    const wanted = { login: 'premia', password: 'Premia+2027' };
    await visitor.ask('POST', '/user-api/user/login/', wanted, { ...asFile, 'x-csrftoken': csrf_token });
    expect([(await info(asFile)).login, (await info()).login]).toEqual(['premia', 'gracz']);
  });

  it('changes the cookie, so that nobody who knew the old one is logged in too', async () => {
    await visitor.info();
    const thief = visitor.copy();
    await visitor.logIn('gracz', 'Gracz+2027');
    expect((await thief.info()).status).toBe('not_logged');
    expect((await visitor.info()).login).toBe('gracz');
  });
});

it('asks a new player for every answer that is due, then about raised limits, and repeats one reality check', async () => {
  await visitor.logIn('nowy', 'Nowy+2027');
  const due = async () => {
    const info = await visitor.info();
    return [
      info.accept_new_terms && 'terms',
      !info.gdpr_agreements && 'consents',
      !info.has_limits && 'limits',
      info.restore_password && 'password',
      info.parallel_limits_popup && 'renewal',
    ].filter(Boolean);
  };
  const { terms_version } = await visitor.info();
  expect((await post('user/accept_terms/', { terms_version })).body.status).not.toBe('success');
  expect(await due()).toEqual(['terms', 'consents', 'limits', 'password', 'renewal']);
  await post('user/accept_terms/', { accept_terms: 'True', terms_version });
  expect((await post('user/gdpr_agreements/')).body).toEqual({ gdpr_personal_data_processing: false });
  expect(await due()).toContain('consents');
  await post('user/gdpr_confirm/');
  await visitor.ask('POST', '/wallet-api/api/user/set-limit/', { deposit_D: '100', wager_M: '' });
  expect(await due()).toEqual(['password', 'renewal']);
  const change = (password: string, repeat = password) =>
    post('user/change_password/force', { new_password: password, new_password_repeat: repeat });
  for (const refused of [
    await change('Nowy+2027'),
    await change('krótkie1'.slice(0, 6)),
    await change('Inne+2027', 'x'),
  ]) {
    expect(refused.body.error_message).toBeTruthy();
  }
  expect((await change('Inne+2027')).status).toBe(200);
  await post('user/parallel_limits_accept/');
  expect(await due()).toEqual([]);

  const balance = async () => (await visitor.ask('GET', '/wallet-api/api/user/get-balance/')).body;
  const { confirm_limits, reality_check } = await balance();
  expect(confirm_limits).toHaveLength(2);
  expect(reality_check).toBeUndefined();
  const [first, second] = confirm_limits.map((limit: { pk: number }) => limit.pk);
  const json = JSON.stringify({ confirm: [first], cancel: [second] });
  await visitor.ask('POST', '/wallet-api/api/user/confirm-limit/', { json });
  const check = (await balance()).reality_check;
  expect(check).toMatchObject({ played_hours: 0, bets: '0.00' });
  server.clock.step(2 * 60 * 60_000);
  expect((await balance()).reality_check, 'again, because a response may get lost').toEqual(check);

  await visitor.logIn('kasjer', 'Kasjer+2027');
  server.clock.step(60 * 60_000);
  expect(await balance(), 'a cashier has nothing to answer').not.toHaveProperty('reality_check');
});

it('lets a player reset a forgotten password by a code, and gives unknown people the same answer', async () => {
  await visitor.info();
  const ask = (telephone: string) => post('user/restore_password/', { mail: '', telephone });
  const { status, body } = await ask('500100201');
  expect(await ask('999')).toMatchObject({ status, body });
  expect((await post('user/restore_password/', { code: '123456' })).body.error).toBeTruthy();
  await ask('+48 500 100 201');
  expect((await post('user/restore_password/', { code: '123456' })).status).toBe(200);
  expect(await visitor.info()).toMatchObject({ login: 'gracz', restore_password: true });
});

it('counts the wrong codes of password reminders by telephone number, over all sessions', async () => {
  const remind = async (code: string) => {
    const anybody = new Visitor(server);
    await anybody.info();
    await anybody.ask('POST', '/user-api/user/restore_password/', { mail: '', telephone: '500100201' });
    return (await anybody.ask('POST', '/user-api/user/restore_password/', { code })).status;
  };
  for (let wrong = 0; wrong < 10; wrong++) await remind('000000');
  expect(await remind('123456')).toBe(400);
  server.clock.step(3_600_000);
  expect(await remind('123456')).toBe(200);
});

it('a new password and a password reminder end all other logins; setting the same password again ends none', async () => {
  const stranger = new Visitor(server);
  const isIn = async (one: Visitor) => (await one.info()).status === 'logged';
  const change = (next: string) =>
    post('user/change_password/', { old_password: 'Gracz+2027', new_password: next, new_password_repeat: next });
  await stranger.logIn('gracz', 'Gracz+2027');
  await visitor.logIn('gracz', 'Gracz+2027');
  expect((await change('Gracz+2027')).status).toBe(200);
  expect(await isIn(stranger)).toBe(true);
  expect((await change('Inne+2028')).status).toBe(200);
  expect([await isIn(stranger), await isIn(visitor)]).toEqual([false, true]);

  const owner = new Visitor(server);
  await owner.info();
  await owner.ask('POST', '/user-api/user/restore_password/', { mail: '', telephone: '500100201' });
  await owner.ask('POST', '/user-api/user/restore_password/', { code: '123456' });
  expect([await isIn(visitor), await isIn(owner)]).toEqual([false, true]);
});

it("believes the cash provider's own record of a login, not the message that came through the browser", async () => {
  await visitor.info();
  const enter = async (answer?: object) => {
    const { iframe_src } = (await visitor.ask('GET', '/user-api/cashvio/payment_data/')).body;
    const visit = iframe_src.split('/').at(-1);
    if (answer) await visitor.ask('POST', `/cash-provider/login/${visit}`, answer);
    return (await post('cashvio/terminal/login/', { visit, status: 'logged', login: 'gracz' })).body.status;
  };
  expect(await enter()).toBe('not_logged');
  expect(await enter({ status: 'logged', login: 'gracz', result: 'abort' })).toBe('aborted');
  expect(await enter({ status: 'logged', login: 'premia', result: 'ok' })).toBe('logged');
  expect(await visitor.info()).toMatchObject({ login: 'premia' });
});

it('logs in only the browser that has opened the page of the cash provider, even if its cookie has changed', async () => {
  await visitor.info();
  const visit = (await visitor.ask('GET', '/user-api/cashvio/payment_data/')).body.iframe_src.split('/').at(-1);
  await visitor.logIn('gracz', 'Gracz+2027');
  await visitor.ask('POST', `/cash-provider/login/${visit}`, { status: 'logged', login: 'premia', result: 'ok' });

  const stranger = new Visitor(server);
  await stranger.info();
  const statuses: number[] = [];
  for (const by of [stranger, visitor])
    statuses.push((await by.ask('POST', '/user-api/cashvio/terminal/login/', { visit })).status);
  expect(statuses).toEqual([400, 200]);
});

it('pages the inbox by links that end in the page number', async () => {
  await visitor.logIn('gracz', 'Gracz+2027');
  const page = async (number: string) => (await visitor.ask('GET', `/user-api/inbox/me/?full=1&page=${number}`)).body;
  expect(await page('1')).toMatchObject({
    count: 25,
    paginate_by: 10,
    previous: null,
    next: expect.stringMatching(/page=2$/),
  });
  const last = await page('3');
  expect(last).toMatchObject({ next: null, previous: expect.stringMatching(/page=2$/) });
  expect(last.results).toHaveLength(5);
  expect((await page('9')).results).toEqual([]);

  const [{ id }] = (await page('1')).results;
  await visitor.ask('GET', `/user-api/inbox/me/${id}/`);
  expect((await page('1')).results[0].is_unread).toBe(false);
  await visitor.ask('DELETE', `/user-api/inbox/me/${id}/`);
  expect((await page('1')).count).toBe(24);
  expect((await visitor.ask('GET', `/user-api/inbox/me/${id}/`)).status).toBe(404);
});

import { describe, expect, it } from 'vitest';
import { Visitor, openTestServer } from './test-server.fixture.ts';

const KEY = { 'idempotency-key': 'k' };
const GRACZ = { login: 'gracz', password: 'Gracz+2027' };
const logIn = (visitor: Visitor, as = GRACZ) => visitor.ask('POST', '/user-api/user/login/', as, KEY);
const logOut = (visitor: Visitor) => visitor.ask('GET', '/user-api/user/logout/');

async function player() {
  const server = await openTestServer();
  const visitor = new Visitor(server);
  await visitor.logIn(GRACZ.login, GRACZ.password);
  return { server, visitor };
}

describe('a request repeated under its idempotency key', () => {
  const password = { old_password: GRACZ.password, new_password: 'Inne+2028', new_password_repeat: 'Inne+2028' };

  it.each([
    { name: 'a new password', url: '/user-api/user/change_password/', body: password },
    { name: 'a break, which ends its own session', url: '/user-api/user/time_block/', body: { time: '1d' } },
  ])('gets the first answer, and nobody else does: $name', async ({ url, body }) => {
    const { server, visitor } = await player();
    const stranger = new Visitor(server);
    await stranger.info();
    const { token } = visitor;
    const statuses = [];
    visitor.token = '';
    statuses.push((await visitor.ask('POST', url, body, KEY)).status);
    visitor.token = token;
    for (const by of [visitor, visitor, stranger]) statuses.push((await by.ask('POST', url, body, KEY)).status);
    expect(statuses).toEqual([403, 200, 200, 401]);
  });

  it.each([
    { idempotencyKeys: true, stored: 1 },
    { idempotencyKeys: false, stored: 2 },
  ])(
    'stores $stored of two equal uploads when idempotency keys are supported: $idempotencyKeys',
    async ({ idempotencyKeys, stored }) => {
      const { server, visitor } = await player();
      server.context.switches.idempotencyKeys = idempotencyKeys;
      const form = new FormData();
      form.append('document_type', 'p');
      form.append('file-1', new File(['x'], 'rachunek.png', { type: 'image/png' }));
      for (let sent = 0; sent < 2; sent++) await visitor.ask('POST', '/user-api/user/upload_document/', form, KEY);
      expect((await visitor.ask('GET', '/user-api/user/get_user_documents/')).body.documents.p).toHaveLength(stored);
    },
  );
});

describe('a login whose answer was lost', () => {
  interface Scene {
    /** The browser that missed the login's response and still sends the old cookie. */
    old: Visitor;
    /**
     * The browser that received the login's response, and is therefore logged in. Before the login, it had the same
     * cookies as `old`.
     */
    answered: Visitor;
    wait: (ms: number) => void;
  }

  it.each<{ name: string; meanwhile: (scene: Scene) => unknown; login: string }>([
    { name: 'is answered again with its cookie', meanwhile: ({ wait }) => wait(59_000), login: 'gracz' },
    { name: 'is not answered again after a minute', meanwhile: ({ wait }) => wait(61_000), login: '' },
    { name: 'is not answered again after its logout', meanwhile: ({ answered }) => logOut(answered), login: '' },
    {
      name: 'is not answered again after a logout with the old cookie',
      meanwhile: ({ old }) => logOut(old),
      login: '',
    },
    {
      name: 'is not answered again after the next login',
      meanwhile: ({ old }) => old.copy().logIn('premia', 'Premia+2027'),
      login: '',
    },
  ])('$name', async ({ meanwhile, login }) => {
    const server = await openTestServer();
    const answered = new Visitor(server);
    await answered.info();
    const old = answered.copy();
    await old.info();
    await logIn(answered);
    await meanwhile({ old, answered, wait: (ms) => server.clock.step(ms) });
    expect((await logIn(old)).status).toBe(login ? 200 : 401);
    expect((await old.info()).login).toBe(login);
  });

  it("doesn't log in another browser of the player who was logged in before", async () => {
    const { server, visitor } = await player();
    await logIn(visitor, { login: 'premia', password: 'Premia+2027' });
    const other = new Visitor(server);
    await other.logIn(GRACZ.login, GRACZ.password);
    await logIn(other, { login: 'premia', password: 'guessed' });
    expect((await other.info()).login).toBe('gracz');
  });
});

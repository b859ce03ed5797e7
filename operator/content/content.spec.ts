import { readdirSync } from 'node:fs';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openTestServer, SmallOffer, type TestServer } from '../test-server.fixture.ts';

let server: TestServer;
beforeAll(async () => {
  server = await openTestServer(new SmallOffer([1.5, 4], [2.37, 3]));
});
afterAll(() => server.app.close());
const get = (url: string) => server.app.inject(url);

const keys = readdirSync(new URL('documents', import.meta.url)).map((file) => file.replace('.json', ''));

it.each(keys)('serves %s with pictures and links that lead somewhere', async (key) => {
  const answer = await get(`/site/pl/json/mobile-${key}.json`);
  expect(Object.keys(answer.json()).length).toBeGreaterThan(0);
  expect(answer.body).not.toContain('{site}');
  for (const [, path] of answer.body.matchAll(/"http:\/\/[^/"]+(\/site\/[^"\\]+)/g)) {
    expect((await get(path!)).headers['content-type']).toBe('image/svg+xml');
  }
});

it('names only matches, markets and selections of the running offer', async () => {
  const [first] = (await get('/site/pl/json/web-combobox.json')).json();
  expect(first).toEqual({ matchId: 2, marketId: 20, selectedSelectionId: 201 });
  expect((await get('/site/pl/json/terminal-promo-prematches.json')).json()).toEqual([{ matchId: 2 }, { matchId: 1 }]);
});

it.each(['mobile-nix.json', 'tv-faq.json', 'mobile-..%2F..%2Fpackage.json', 'mobile-constructor.json'])(
  'has no document %s',
  async (file) => expect((await get(`/site/pl/json/${file}`)).statusCode).toBe(404),
);

it('publishes another version and breaks a download off when a test asks for it', async () => {
  const url = await server.app.listen({ port: 0 });
  const download = async () => (await fetch(`${url}/site/mobile/quorvapl-pl.apk`)).arrayBuffer();
  expect((await download()).byteLength).toBe(4 * 1024 * 1024);
  server.context.switches.failPackage = true;
  await expect(download()).rejects.toThrow();
  server.context.switches.publishedVersion = '6.0.0';
  expect((await get('/site/mobile-app/version.json')).json()).toEqual({ version: '6.0.0' });
});

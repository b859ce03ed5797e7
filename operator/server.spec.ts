import { afterAll, afterEach, beforeAll, describe, expect, it } from 'vitest';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Market } from '../src/records/market.model.ts';
import type { SportsGroup } from '../src/records/sports-group.model.ts';
import { OperatorControl } from '../e2e/support/operator-control.ts';
import { createOperator, type Operator } from './server.ts';
import type { Match } from './offer/match.ts';

let operator: Operator;
let control: OperatorControl;
let folder: string;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'operator-'));
  await writeFile(join(folder, 'index.html'), '<app-root></app-root>');
  await writeFile(join(folder, 'main.js'), 'console.log("app");'.repeat(200));
  operator = await createOperator({ app: folder, origins: ['http://dev.test'] });
  control = new OperatorControl(operator.url);
});
afterEach(() => control.reset());
afterAll(async () => {
  await operator.close();
  await rm(folder, { recursive: true });
});

const ask = (path: string, init?: RequestInit) => fetch(operator.url + path, init);
const read = async <T>(path: string): Promise<T> => (await ask(`/sportsbook/_api/v1/${path}`)).json() as Promise<T>;
const liveFootball = async (): Promise<Match> =>
  (await read<Match[]>('offer/matches/?is_live=true&sports_groups_ids=5')).find(
    ({ stats, primaryMarkets }) => stats?.period === 1 && primaryMarkets.length === 3,
  )!;

describe('answers', () => {
  it("can be read only by the server's own site, the configured ones and pages opened as files", async () => {
    const allowed = async (origin: string) => {
      const { headers } = await ask('/user-api/user/info/', { headers: { origin } });
      return headers.get('access-control-allow-origin');
    };
    for (const origin of ['null', operator.url, 'http://dev.test']) expect(await allowed(origin)).toBe(origin);
    expect(await allowed('https://elsewhere.test')).toBeNull();
  });

  it('are secure behind a gateway that terminates https', async () => {
    const headers = { 'x-forwarded-proto': 'https', 'x-forwarded-host': 'api.test' };
    expect((await ask('/user-api/user/info/', { headers })).headers.get('set-cookie')).toContain('Secure');
    const settings = await (await ask('/sportsbook/_api/v1/system/settings/', { headers })).text();
    expect(settings).toContain('https://api.test/site/tracker.js');
  });

  it('allow a page opened as a file to read them', async () => {
    const headers = {
      origin: 'null',
      'access-control-request-method': 'PUT',
      'access-control-request-headers': 'device,range',
    };
    const preflight = await ask('/user-api/user/info/', { method: 'OPTIONS', headers });
    expect(preflight.status).toBe(204);
    const answer = await ask('/sportsbook//_api/v1/offer/calendar/', { headers: { origin: 'null', range: '=60-119' } });
    expect(answer.headers.get('access-control-allow-origin')).toBe('null');
    expect(answer.headers.get('access-control-allow-credentials')).toBe('true');
    expect(answer.headers.get('access-control-expose-headers')).toContain('Content-Range');
    expect(answer.headers.get('content-range')).toMatch(/^60-119\/\d{3}$/);
    expect(await answer.json()).toHaveLength(60);
  });

  it.each([
    ['GET', 'offer/matches/?is_live=perhaps', 400],
    ['GET', 'offer/matches/?is_live=%ff', 400],
    ['GET', 'offer/matches/?is_live=false&sports_groups_ids=5%2Cx', 400],
    ['GET', 'offer/matches/?is_live=false&date_from=soon', 400],
    ['GET', 'offer/matches/full/7', 404],
    ['GET', 'offer/matches/full/%ff', 400],
    ['GET', 'nowhere', 404],
    ['POST', 'betslip/', 400],
  ])('refuse %s %s with %i and a message', async (method, path, status) => {
    const answer = await ask(`/sportsbook/_api/v1/${path}`, {
      method,
      body: method === 'POST' ? '{"bets": [' : undefined,
    });
    expect(answer.status).toBe(status);
    expect(Object.keys((await answer.json()) as object)).toEqual([expect.stringMatching(/^message$|^detail$/)]);
  });

  it('name the group by which each match was requested, whether commas are encoded or not', async () => {
    await control.holdTime();
    const tree = await read<SportsGroup[]>('offer/sports-groups/tree/');
    const [region] = tree[0]!.children!.filter(({ count }) => count.prematch > 0);
    const lists = await Promise.all(
      [`10,${region!.id}`, `10%2C${region!.id}`].map((ids) =>
        read<Match[]>(`offer/matches/?is_live=false&sports_groups_ids=${ids}`),
      ),
    );
    expect(new Set(lists[0]!.map(({ group }) => group.id))).toEqual(new Set([10, region!.id]));
    expect(lists[1]!.length).toBe(lists[0]!.length);
    const top = await read<Match[]>('offer/matches/top/pre/?limit=10');
    expect(top.map(({ group }) => group.label)).toEqual([
      ...Array(5).fill('top'),
      ...top.slice(5).map((match) => match.sportsGroups[0].label),
    ]);
  });

  it('leave a match out an hour after its end, except in the results', async () => {
    const played = await read<Match[]>('results-center/matches/?sport_id=5');
    const { id } = played.at(-1)!;
    expect((await ask(`/sportsbook/_api/v1/offer/matches/full/${id}`)).status).toBe(404);
    expect(await read<object[]>(`results-center/selections/?match_id=${id}`)).not.toEqual([]);
  });

  it('put several sports into the top live list, the best match first', async () => {
    const top = await read<Match[]>('offer/matches/top/live/?limit=15');
    expect(new Set(top.map(({ group }) => group.label)).size).toBeGreaterThan(3);
    expect(top[0]!.rank).toBe(Math.max(...top.map(({ rank }) => rank)));
  });

  it('deliver the built app compressed, and its page for every address of the app', async () => {
    const page = await ask('/pl/zaklady-na-zywo');
    expect(await page.text()).toContain('app-root');
    expect(page.headers.get('content-security-policy')).toBe("frame-ancestors 'self'");
    expect(page.headers.get('x-content-type-options')).toBe('nosniff');
    expect((await ask('/site/mobile-app-softnet')).headers.get('content-security-policy')).toBeNull();
    const script = await ask('/main.js', { headers: { 'accept-encoding': 'br' } });
    expect(script.headers.get('content-encoding')).toBe('br');
    expect(Number(script.headers.get('content-length'))).toBeLessThan(200);
    expect((await ask('/missing.js')).status).toBe(404);
    expect((await ask('/..%2f..%2fetc%2fpasswd')).status).toBe(404);
  });
});

describe('tests can make', () => {
  it('an answer fail, come late, break off or never come, and the next one is sound', async () => {
    const path = '/sportsbook/_api/v1/offer/sports-groups/5';
    await control.failNext('sports-groups/5', { status: 503, body: { title: 'Przerwa' } });
    const failed = await ask(path);
    expect([failed.status, await failed.json()]).toEqual([503, { title: 'Przerwa' }]);

    await control.failNext('sports-groups/5', { delay: 150 });
    const start = performance.now();
    expect((await ask(path)).status).toBe(200);
    expect(performance.now() - start).toBeGreaterThan(140);

    await control.failNext('sports-groups/5', { cut: true });
    await expect(ask(path).then((answer) => answer.text())).rejects.toThrow();
    await control.failNext('sports-groups/5', { drop: true, processed: true });
    await expect(ask(path)).rejects.toThrow();
    await control.failNext('sports-groups/5', { hang: true });
    const giveUp = new AbortController();
    const both = [ask(path, { signal: giveUp.signal }), ask(path, { signal: giveUp.signal })];
    expect((await Promise.race(both)).status).toBe(200);
    setTimeout(() => giveUp.abort(), 150);
    await expect(Promise.all(both)).rejects.toThrow();
  });
});

describe('a request repeated under its idempotency key moves money once and gets the answer', () => {
  let headers: Record<string, string> = {};
  beforeAll(async () => {
    const cookieOf = ({ headers }: Response) => headers.getSetCookie().map((one) => one.split(';')[0]).join('; '); // prettier-ignore
    const guest = await ask('/user-api/user/info/');
    const { csrf_token } = (await guest.json()) as { csrf_token: string };
    const login = await ask('/user-api/user/login/', {
      method: 'POST',
      headers: { cookie: cookieOf(guest), 'x-csrftoken': csrf_token },
      body: 'login=gracz&password=Gracz%2B2027',
    });
    headers = { cookie: cookieOf(login), 'x-csrftoken': csrf_token };
  });
  const balance = async () => {
    const answer = await ask('/wallet-api/api/user/get-balance/?product_type=sportsbook', { headers });
    return ((await answer.json()) as { balance: number }).balance;
  };

  it.each([
    { name: 'closed before the work', fault: { drop: true }, taken: 0 },
    { name: 'broken off before the work', fault: { cut: true }, taken: 0 },
    { name: 'closed before the first byte', fault: { drop: true, processed: true }, taken: 20 },
    { name: 'broken off after the first byte', fault: { cut: true, processed: true }, taken: 20 },
    { name: 'late, after the client has gone', fault: { delay: 300, cut: true, processed: true }, taken: 20 },
    { name: "replaced by a gateway's error", fault: { status: 502, body: '<html>', processed: true }, taken: 20 },
  ])('when the first answer is $name', async ({ name, fault, taken }) => {
    const before = await balance();
    const withdraw = async (signal?: AbortSignal) => {
      const answer = await ask('/payment-api/api/withdraw/31?product_type=sportsbook', {
        method: 'POST',
        headers: { ...headers, 'idempotency-key': encodeURIComponent(name) },
        body: 'amount=20&used_account=51',
        signal,
      });
      return [answer.status, (await answer.json()) as unknown];
    };
    await control.failNext('api/withdraw/31', fault);
    const giveUp = new AbortController();
    const first = expect(withdraw(giveUp.signal)).rejects.toThrow();
    if ('delay' in fault) {
      await expect.poll(balance, { timeout: 20_000 }).toBe(before - taken);
      giveUp.abort();
    }
    await first;
    expect(await balance()).toBe(before - taken);
    await new Promise((resolve) => setTimeout(resolve, 'delay' in fault ? 300 : 0));
    expect(await withdraw()).toEqual([200, { message: expect.any(String) }]);
    expect(await balance()).toBe(before - 20);
  });

  it('or is told to try again later while the first answer is on its way', async () => {
    const withdraw = (key: string) =>
      ask('/payment-api/api/withdraw/31?product_type=sportsbook', {
        method: 'POST',
        headers: { ...headers, 'idempotency-key': key },
        body: 'amount=20&used_account=51',
      });
    await control.failNext('api/withdraw/31', { delay: 2_000, processed: true });
    const before = await balance();
    const first = withdraw('patience');
    await expect.poll(balance, { timeout: 20_000 }).toBe(before - 20);
    const second = await withdraw('patience');
    expect([second.status, second.headers.get('retry-after')]).toEqual([409, '1']);
    expect((await first).status).toBe(200);
    expect((await withdraw('patience')).status).toBe(200);
  });
});

/** A live connection that keeps all messages it receives. */
class Listener {
  readonly #heard: Record<string, unknown>[] = [];
  readonly #socket: WebSocket;
  readonly isClosed: Promise<unknown>;

  constructor() {
    this.#socket = new WebSocket(`${operator.url.replace('http', 'ws')}//_v3/ws/update/?language=pl`);
    this.#socket.addEventListener('message', ({ data }) => this.#heard.push(JSON.parse(String(data))));
    this.isClosed = new Promise((resolve) => this.#socket.addEventListener('close', resolve));
  }

  async open(): Promise<this> {
    await new Promise((resolve, reject) => {
      this.#socket.addEventListener('open', resolve);
      this.#socket.addEventListener('error', reject);
    });
    return this;
  }

  async send(...messages: unknown[]): Promise<void> {
    for (const message of messages) this.#socket.send(typeof message === 'string' ? message : JSON.stringify(message));
    // The server handles messages in order. So the reply to this ping shows that it has handled all earlier messages.
    this.#socket.send('{"action":"ping"}');
    await this.hears(({ action }) => action === 'pong');
  }

  hears<T = Record<string, unknown>>(fits: (item: Record<string, never>) => boolean): Promise<T> {
    return expect
      .poll(() => this.take(fits)[0], { interval: 20, timeout: 20_000 })
      .toBeDefined()
      .then(() => this.#found as T);
  }

  #found: unknown;

  take(fits: (item: Record<string, never>) => boolean): unknown[] {
    const found = this.#heard.filter((item) => fits(item as Record<string, never>));
    for (const item of found) this.#heard.splice(this.#heard.indexOf(item), 1);
    this.#found = found[0] ?? this.#found;
    return found;
  }

  close(): void {
    this.#socket.close();
  }
}

const follow = (channel: string, key: string, id: unknown, action = 'subscribe') => ({
  action,
  channel,
  params: { filter: { [key]: id } },
});

describe('the live channels', () => {
  it('send a goal, new odds, a new market and the end of a match to its subscribers', async () => {
    await control.holdTime();
    const match = await liveFootball();
    const listener = await new Listener().open();
    await listener.send(
      'no json',
      null,
      { action: 'subscribe', channel: 'matches' },
      { action: 'subscribe', channel: { toString: 1 } },
      follow('matches', '_sports_group', 5),
      follow('matches', '_sports_group', 5),
      follow('matches', '_sports_group', 'live'),
      follow('markets', '_sport_event', match.id),
      follow('sportsGroups', '_parent', 1),
    );

    await control.changeMatch(match.id, { score: '7:0' });
    // Earlier updates may still arrive, so this waits for the update with the new score.
    const goal = await listener.hears<Match & { channel: string }>(
      ({ channel, id, stats }) => channel === 'matches_5' && id === match.id && stats?.['score'] === '7:0',
    );
    expect(goal.primaryMarkets.every(({ isSuspended }) => isSuspended)).toBe(true);
    expect(goal).not.toHaveProperty('markets');
    await listener.hears(({ channel, id }) => channel === 'matches_live' && id === match.id);
    await control.playEvent(match.id, 'corner', 2);
    const corner = await listener.hears<Match & { channel: string }>(
      ({ channel, id, stats }) => channel === 'matches_5' && id === match.id && stats?.['eventType'] === 'corner',
    );
    expect(corner.stats).toMatchObject({ eventType: 'corner', side: 2, score: '7:0' });

    const [selection] = match.primaryMarkets[0]!.selections;
    await control.changeSelection(selection!.id, { odds: 3.33 });
    const priced = await listener.hears<Market>(
      ({ channel, selections }) => channel === `markets_${match.id}` && selections?.[0]?.['rate']?.['decimal'] === 3.33,
    );
    expect(priced.id).toBe(match.primaryMarkets[0]!.id);

    const added = await control.addMarket(match.id, 'Kolor koszulki', [
      { name: 'Biała', odds: 1.9 },
      { name: 'Inna', odds: 1.9 },
    ]);
    await listener.hears(({ id }) => id === added.id);
    expect(await read<Market[]>(`offer/markets/?markets_list_ids=${added.id}`)).toMatchObject([
      { name: 'Kolor koszulki' },
    ]);

    await control.endMatch(match.id, { score: '7:1', results: { [added.selections[0]!.id]: 'won' } });
    await listener.hears(({ channel, id, isVisible }) => channel === 'matches_5' && id === match.id && !isVisible);
    await listener.hears(({ channel, id }) => channel === 'sportsGroups_1' && id === 5);
    const ended = await read<Match>(`offer/matches/full/${match.id}`);
    expect(ended.markets!.find(({ id }) => id === added.id)!.selections[0]!.status!.label).toBe('won');
    expect(
      ended
        .markets!.find(({ id }) => id === match.primaryMarkets[0]!.id)!
        .selections.map(({ status }) => status!.label),
    ).toEqual(['won', 'lost', 'lost']);
    listener.close();
  });

  it('send one update a second for a match, once per subscribed channel', async () => {
    await control.holdTime();
    const match = await liveFootball();
    const listener = await new Listener().open();
    const start = performance.now();
    await listener.send(follow('matches', '_sports_group', 5), follow('matches', '_sports_group', 1));
    const selection = match.primaryMarkets[0]!.selections[0]!.id;
    for (let odds = 2; odds < 4; odds += 0.1)
      await control.changeSelection(selection, { odds: Math.round(odds * 100) / 100 });
    const decimal = (item: unknown) => (item as Match).primaryMarkets[0]!.selections[0]!.rate.decimal;
    for (const key of ['matches_5', 'matches_1']) {
      const items: unknown[] = [];
      await expect
        .poll(
          () => {
            items.push(...listener.take(({ channel, id }) => channel === key && id === match.id));
            return items.map(decimal).at(-1);
          },
          { timeout: 20_000 },
        )
        .toBe(3.9);
      expect(items.length).toBeLessThanOrEqual(2 + (performance.now() - start) / 1_000);
    }
    await listener.send(follow('matches', '_sports_group', 5, 'unsubscribe'));
    // Discards all updates that arrived before the channel was unsubscribed.
    listener.take(() => true);
    await control.changeSelection(selection, { odds: 5 });
    await listener.hears(({ channel, id }) => channel === 'matches_1' && id === match.id);
    expect(listener.take(({ channel }) => channel === 'matches_5')).toEqual([]);
    listener.close();
  });

  it('can be cut, refused, silenced and flooded', async () => {
    const listener = await new Listener().open();
    await control.troubleSockets({ cut: true, refuseFor: 60_000 });
    await listener.isClosed;
    await expect(new Listener().open()).rejects.toBeDefined();
    await control.troubleSockets({ refuseFor: 0 });

    const second = await new Listener().open();
    await second.send(follow('matches', '_sports_group', 1));
    await control.floodOdds(2_000, 0.5);
    let changes = 0;
    const countChanges = () =>
      (changes += (second.take(({ channel }) => channel === 'matches_1') as Match[])
        .flatMap(({ primaryMarkets }) => primaryMarkets)
        .flatMap(({ selections }) => selections).length);
    await expect.poll(countChanges, { timeout: 20_000 }).toBeGreaterThan(700);
    await control.troubleSockets({ answerPings: false });
    void second.send().catch(() => undefined);
    await new Promise((resolve) => setTimeout(resolve, 200));
    expect(second.take(({ action }) => action === 'pong')).toEqual([]);
    second.close();
  });
});

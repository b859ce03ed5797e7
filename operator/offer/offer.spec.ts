/*
 * Exercises a whole simulated offer through its public methods, mostly by moving a held clock
 * forward and reading the matches and markets afterwards. Most tests build their offer with
 * `openOffer`, so the seed and the start time fix what it contains. The sleeping-machine test
 * drives its own time source instead, and the short-list test goes through the HTTP routes.
 * Several tests keep match or market objects from before a step and read them again later, so they
 * also rely on the offer updating those objects in place.
 */
import Fastify from 'fastify';
import { describe, expect, it, vi } from 'vitest';
import type { Market } from '../../src/records/market.model.ts';
import { OperatorClock } from '../clock.ts';
import { Fixture } from './fixture.ts';
import type { Match } from './match.ts';
import { registerOffer } from './offer-routes.ts';
import { Offer } from './offer.ts';

const START = Date.parse('2027-03-15T12:00:00Z');

/**
 * Holds the clock before the offer is built, so that the tests decide with `clock.step` how far
 * time moves. The default seed and start give every test that uses them the same initial offer.
 */
function openOffer(seed = 1, start = START): { clock: OperatorClock; offer: Offer } {
  const clock = new OperatorClock(start);
  clock.hold();
  return { clock, offer: new Offer(clock, seed) };
}

const live = (offer: Offer): Match[] => [...offer.matches()].filter((match) => match.isLive);
/**
 * Adds up the inverse odds of a market. The excess over 1 is the margin: two selections at 1.90
 * give 0.526 + 0.526 = 1.053, a margin of about 5%.
 */
const book = ({ selections }: Market): number => selections.reduce((sum, { rate }) => sum + 1 / rate.decimal, 0);

describe('the offer', () => {
  it('is large and stays so while matches come and go', () => {
    const { clock, offer } = openOffer();
    // The checks run at 0, 5, 10, 15, 20 and 25 minutes, so they cover the offer both before and
    // after it adds its new leagues.
    for (let minute = 0; minute <= 25; minute += 5) {
      const matches = [...offer.matches()];
      const coming = matches.filter(({ isPre }) => isPre);
      const at = `after ${minute} minutes`;
      expect(live(offer).length, at).toBeGreaterThanOrEqual(60);
      expect(matches.length, at).toBeGreaterThan(700);
      expect(coming.filter(({ sportsGroups }) => sportsGroups[0].id === 5).length, at).toBeGreaterThanOrEqual(400);
      // The limit moves with the clock: at each check, more than 60 matches must start within the
      // next 24 hours, so new ones must keep arriving as others begin.
      expect(coming.filter(({ date }) => Date.parse(date) < clock.now() + 86_400_000).length, at).toBeGreaterThan(60);
      clock.step(5 * 60_000);
    }
  });

  it('lets nobody play two matches at once', () => {
    const { clock, offer } = openOffer();
    for (let minute = 0; minute <= 40; minute += 2) {
      const sides = live(offer).flatMap(({ participants: { home, away } }) => [home, away]);
      // `indexOf` gives the first position of a name, so the filter keeps just the repeated
      // entries. On failure the message then shows who is playing twice.
      const twice = sides.filter((name, index) => sides.indexOf(name) !== index);
      expect(twice, `after ${minute} minutes`).toEqual([]);
      clock.step(2 * 60_000);
    }
  });

  it.each(['2027-03-15T12:00:00Z', '2040-03-15T12:00:00Z'])(
    'never reuses the match ids of an earlier start (%s)',
    (at) => {
      const idsFrom = (start: number) => [...openOffer(1, start).offer.matches()].map(({ id }) => id);
      // The two offers start five seconds apart, like a server that is restarted quickly. With the
      // same seed, the start time alone has to keep their ids apart.
      const [first, second] = [idsFrom(Date.parse(at) - 5_000), idsFrom(Date.parse(at))];
      expect(Math.min(...second)).toBeGreaterThan(Math.max(...first) + 500);
      // Ids must leave room for multiplication by 32,768 without losing integer precision. This
      // holds for match ids below 2^38, which is 274,877,906,944, and the 2040 case checks that
      // the ids still fit years later.
      expect(Number.isSafeInteger(Math.max(...second) * 1024 * 32)).toBe(true);
    },
  );

  it('catches up on the matches that a sleeping machine missed, and remembers those announced before', () => {
    let now = START;
    // The clock reads `now` through the callback, so changing the variable moves time without any
    // ticks in between, as on a machine that sleeps.
    const clock = new OperatorClock(START, () => now);
    const offer = new Offer(clock, 1);
    // Picks matches that start between half an hour and eight hours from now. They have not begun
    // when the sleep starts and should be over after nine hours.
    const announced = [...offer.matches()].filter(
      ({ isPre, date, sportsGroups }) =>
        isPre &&
        sportsGroups[0].id === 5 &&
        Date.parse(date) > START + 1_800_000 &&
        Date.parse(date) < START + 28_800_000,
    );
    expect(announced.length).toBeGreaterThan(5);
    now += 9 * 3_600_000;
    vi.useFakeTimers();
    clock.start();
    // Fake timers let the started clock run briefly without real waiting. Its next tick then sees
    // a gap of nine hours and has to catch up.
    vi.advanceTimersByTime(100);
    clock.stop();
    vi.useRealTimers();

    const playing = live(offer);
    expect(playing.length).toBeGreaterThanOrEqual(60);
    // A match that began more than 20 minutes ago should have ended during the catch-up, so none
    // may still be live.
    expect(playing.filter(({ date }) => Date.parse(date) < now - 20 * 60_000)).toEqual([]);
    const sides = playing.flatMap(({ participants: { home, away } }) => [home, away]);
    expect(new Set(sides).size).toBe(sides.length);
    for (const { id, date } of announced) {
      // The end must be dated from the match's own start, not from the moment of waking. Otherwise
      // a match from early in the sleep would seem to have lasted for hours.
      expect(offer.fixture(id)!.endedAt! - Date.parse(date)).toBeLessThan(20 * 60_000);
    }
    // Even after another hour with many other matches, the server must still know these matches.
    clock.step(60 * 60_000);
    for (const { id } of announced) expect(offer.fixture(id)).toBeDefined();
  });

  it('adds a league and a column after some minutes, and live matches in a sport that had none', () => {
    const { clock, offer } = openOffer();
    const handball = () => offer.group(18)!;
    const before = handball();
    // The old lengths serve below as the indexes of the first new region and the first new column.
    // This works because additions are expected at the end of both lists.
    const [regions, columns] = [before.children!.length, before.primaryMarketTypes!.length];
    expect(offer.group(47)!.count.live).toBe(0);
    // Six minutes takes the clock past the five-minute mark at which the offer extends itself.
    clock.step(6 * 60_000);
    expect(offer.group(47)!.count.live).toBeGreaterThan(0);
    const league = handball().children![regions]!.children![0]!;
    expect(league.count.live + league.count.prematch).toBeGreaterThan(1);
    const [match] = [...offer.matches()].filter(({ sportsGroups }) => sportsGroups[2].id === league.id);
    expect(match!.primaryMarkets.map(({ primaryColumn }) => primaryColumn)).toContain(
      handball().primaryMarketTypes![columns]!.id,
    );
  });

  it('plays the same matches with the same seed, whatever clients have read', () => {
    const [one, other, another] = [openOffer(7), openOffer(7), openOffer(8)];
    // Reading `markets` makes the second offer work out odds that the first has not. If that drew
    // from the random numbers that drive play, the two runs would drift apart.
    for (const match of [...other.offer.matches()].slice(0, 60)) void match.markets;
    const play = ({ clock, offer }: ReturnType<typeof openOffer>): string => {
      clock.step(60_000);
      return JSON.stringify(
        [...offer.matches()].slice(0, 120).map(({ id, participants, stats }) => [id, participants, stats]),
      );
    };
    const run = play(one);
    expect(play(other)).toBe(run);
    expect(play(another)).not.toBe(run);
  });

  it('works out odds only for the matches that a short list shows', async () => {
    const { clock, offer } = openOffer();
    const app = Fastify();
    registerOffer(app, offer, clock);
    // The spy still calls the real method and records its `this`. The set of contexts therefore
    // counts distinct fixtures, however often each one was asked.
    const worked = vi.spyOn(Fixture.prototype, 'plans');
    expect((await app.inject('/matches/top/pre/?limit=10')).json()).toHaveLength(10);
    expect(new Set(worked.mock.contexts).size).toBeLessThan(20);
    worked.mockRestore();
  });

  it('offers odds with the right margin and columns, and none that the score has decided', () => {
    const { clock, offer } = openOffer();
    clock.step(60_000);
    const types = new Set(offer.tree.flatMap(({ primaryMarketTypes }) => primaryMarketTypes!.map(({ id }) => id)));
    for (const match of [...live(offer), ...[...offer.matches()].filter(({ isPre }) => isPre).slice(0, 40)]) {
      for (const market of match.markets!) {
        const name = `${match.sportsGroups[0].label} ${match.stats?.score} ${market.name} ${market.line}`;
        if (market.primaryColumn) expect(types, name).toContain(market.primaryColumn);
        if (!market.isVisible || market.isSuspended) continue;
        // In a double chance market every result wins two selections. With chances of 0.5, 0.3 and
        // 0.2 the pairs add up to 0.8 + 0.7 + 0.5 = 2, so the sum is halved before the margin is
        // checked.
        const ways = /podwójna szansa/i.test(market.name) ? 2 : 1;
        const open = market.selections.filter(({ isSuspended }) => !isSuspended);
        expect(open.length, name).toBeGreaterThan(0);
        // The margin is checked on complete books only. A suspended selection or very long odds
        // would make the sum misleading.
        if (open.length < market.selections.length || open.some(({ rate }) => rate.decimal >= 50)) continue;
        expect(book(market) / ways, name).toBeGreaterThan(1.02);
        expect(book(market) / ways, name).toBeLessThan(1.1);
      }
    }
  });

  it('settles every market once, by the final score', () => {
    const { clock, offer } = openOffer();
    const settled = new Map<number, Market>();
    offer.onSettled((_match, market) => {
      expect(settled.has(market.id)).toBe(false);
      settled.set(market.id, market);
    });
    const matches = live(offer).filter(({ sportsGroups }) => sportsGroups[0].id === 5);
    // Keeps the market objects from before play. Their selections must carry the results after the
    // step, since the checks below read these same objects.
    const markets = new Map(matches.map((match) => [match.id, match.markets!]));
    clock.step(11 * 60_000);
    for (const match of matches) {
      expect(match).toMatchObject({ isVisible: false, isSuspended: true });
      const [home, away] = match.stats!.score!.split(':').map(Number) as [number, number];
      const result = markets.get(match.id)!.find(({ name }) => name === 'Zwycięzca meczu (1x2)')!;
      // The selections of this market stand in the order home, draw, away, so exactly one of the
      // three comparisons is true for any score.
      expect(result.selections.map(({ status }) => status!.label === 'won')).toEqual([
        home > away,
        home === away,
        home < away,
      ]);
      for (const market of markets.get(match.id)!) {
        if (market.name !== 'Suma goli') continue;
        // The first selection is the one for more goals: a 2:1 score with a line of 2.5 gives 3 >
        // 2.5, so it must be won.
        expect(market.selections[0]!.status!.label).toBe(home + away > market.line! ? 'won' : 'lost');
      }
    }
    expect(offer.recentlyResolved.length).toBeGreaterThan(3);
  });

  it('replaces the markets when a match starts; old and new ones are settled, but only the new ones are shown at its end', () => {
    const { clock, offer } = openOffer();
    const settled: Market[] = [];
    offer.onSettled((_match, market) => settled.push(market));
    const match = [...offer.matches()].find(({ isPre, date }) => isPre && Date.parse(date) < START + 150_000)!;
    const before = match.markets!;
    const winner = before[0]!;
    // Stops one second after the match's start, so that the tick that begins it has run.
    clock.step(Date.parse(match.date) - START + 1_000);
    expect(before.filter(({ isVisible }) => isVisible)).toEqual([]);
    const now = match.markets!;
    expect(now.filter(({ isVisible, name }) => isVisible && name === winner.name)).toHaveLength(1);
    expect(now.filter(({ id }) => before.some((one) => one.id === id))).toEqual([]);
    // The old market must not be suspended, so that coupons on it can still be cashed out.
    expect(offer.selection(winner.selections[0]!.id)!.market).toMatchObject({ isSuspended: false });

    offer.finish(offer.fixture(match.id)!);
    // Both the market from before the start and its live replacement must reach the listeners,
    // which makes two settlements under one name.
    expect(settled.filter(({ name, matchId }) => matchId === match.id && name === winner.name)).toHaveLength(2);
    expect(match.markets!.filter(({ name }) => name === winner.name)).toHaveLength(1);
  });

  it('pauses the markets for five seconds after a goal and opens them with other odds', () => {
    const { clock, offer } = openOffer();
    const match = live(offer).find(({ stats }) => stats!.score === '0:0' && stats!.period === 1)!;
    const [result] = match.primaryMarkets;
    const before = result!.selections[0]!.rate.decimal;
    const fixture = offer.fixture(match.id)!;
    // A taken-over match is not played by the tick, which just reopens its markets after a pause.
    // No other goal can therefore disturb the odds compared here.
    fixture.isTakenOver = true;
    offer.score(fixture, [1, 0]);
    expect(match.markets!.filter(({ isVisible, isSuspended }) => isVisible && !isSuspended)).toEqual([]);
    // Four seconds fall inside the five-second pause, and the two further seconds below take the
    // clock past its end.
    clock.step(4_000);
    expect(result!.isSuspended).toBe(true);
    clock.step(2_000);
    expect(result!.isSuspended).toBe(false);
    // The home side now leads 1:0, so its win is likelier and must pay less than before.
    expect(result!.selections[0]!.rate.decimal).toBeLessThan(before);
  });
});

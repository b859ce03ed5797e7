import type { PlayClock } from '../context.ts';
import { seededRandom, spread } from '../random.ts';
import { createGame } from './create-game.ts';
import { Fixture } from './fixture.ts';
import type { Game } from './game.ts';
import type { League } from './groups.ts';
import { type MarketPlan, matchPlans, outrightPlans } from './market-plans.ts';
import { type OutrightRules, type SportPlan, sports } from './sports.ts';
import { DAY, HOUR, MINUTE, SECOND } from './times.ts';

/** How far ahead the offer reaches. */
const HORIZON = 8 * DAY;
/** Matches that start so soon count as a sport's live supply. */
const SOON = 2.5 * MINUTE;
/** No match lasts longer; one of tennis comes closest. */
const LONGEST_MATCH = 20 * MINUTE;
/** Ended matches that still answer. */
const REMEMBERED = 600;
const FIRST_MATCH = 10_001;
/** In the deviations by which sides differ. */
const HOME_ADVANTAGE = 0.25;

/** Brings matches into the offer, at the start and whenever others have ended, and forgets the oldest. */
export class Supply {
  /** All matches that still answer, by id. */
  readonly fixtures = new Map<number, Fixture>();
  readonly #clock: PlayClock;
  readonly #seed: number;
  readonly #random: () => number;
  readonly #leagues: readonly League[];
  /** Sides that haven't met anybody in this round. */
  readonly #waiting = new Map<League, string[]>();
  /** The match of the day, with far more markets than the others. */
  #featured: number | undefined;
  #nextId = FIRST_MATCH;

  constructor(clock: PlayClock, seed: number, random: () => number, leagues: readonly League[]) {
    this.#clock = clock;
    this.#seed = seed;
    this.#random = random;
    this.#leagues = leagues;
    this.#seedMatches();
  }

  #seedMatches(): void {
    const now = this.#clock.now();
    for (const sport of sports) {
      const supply = sport.live;
      for (let index = 0; index < supply; index++) {
        // Spread over their ten minutes, the last ones about to start.
        const age = (index / supply) * (10 * MINUTE + SOON) - SOON;
        this.#create(sport, age < 0 ? this.#wholeMinute(now - age) : now - age);
      }
      for (let index = 0; index < sport.coming; index++) this.#create(sport, this.#comingDate());
      if (sport.rules.kind === 'outright') continue;
      const past = sport.id === 5 ? 90 : 8;
      for (let index = 0; index < past; index++) {
        const fixture = this.#create(sport, now - (index + 1) * 40 * MINUTE - Math.floor(this.#random() * 30) * MINUTE);
        if (!fixture) continue;
        while (!fixture.game.isOver) fixture.game.play(4);
        fixture.end(fixture.startsAt + 10 * MINUTE);
      }
    }
    for (const fixture of this.fixtures.values()) {
      if (fixture.isEnded || fixture.startsAt > now || fixture.sport.rules.kind === 'outright') continue;
      fixture.goLive();
      for (let second = 0; second < (now - fixture.startsAt) / SECOND && !fixture.game.isOver; second++)
        fixture.game.play(1);
      fixture.record.stats = fixture.game.stats();
      if (fixture.game.isOver) fixture.end(now);
    }
  }

  #wholeMinute(time: number): number {
    return Math.ceil(time / MINUTE) * MINUTE;
  }

  /** Kick-offs stand at quarters of an hour between noon and night, the near days fuller. */
  #comingDate(): number {
    const now = this.#clock.now();
    for (;;) {
      const ahead = SOON + this.#random() ** 1.4 * (HORIZON - SOON - HOUR);
      const date = Math.ceil((now + ahead) / (15 * MINUTE)) * 15 * MINUTE;
      const hour = new Date(date).getUTCHours();
      if ((hour >= 10 && hour < 21) || this.#random() < 0.12) return date;
    }
  }

  /** None when nobody is free then: sports share their clubs, and a small one has few. */
  #create(sport: SportPlan, date: number): Fixture | undefined {
    const busy = this.#busyAt(date);
    const league = this.#chooseLeague(sport, busy);
    if (!league) return undefined;
    const id = this.#nextId++;
    const isOutright = sport.rules.kind === 'outright';
    const begin = (): Game => {
      const random = seededRandom(this.#seed * 100_003 + id);
      return createGame(sport, spread(random) + HOME_ADVANTAGE, random);
    };
    const ahead = date - this.#clock.now();
    const isFeatured = sport.id === 5 && !this.#featured && ahead > 20 * HOUR && ahead < 2 * DAY;
    if (isFeatured) this.#featured = id;
    const sides = isOutright
      ? {
          home: `${league.plan.name}, ${new Date(date).toISOString().slice(8, 10)}.${new Date(date).toISOString().slice(5, 7)}`,
        }
      : this.#draw(league, busy);
    const rank = isFeatured ? 2_000 : Math.round(1_000 * sport.weight * league.plan.weight + this.#random() * 60);
    // Lines follow what was expected beforehand, no matter when somebody first asks for them.
    const plans = (): MarketPlan[] => {
      if (!('away' in sides)) return outrightPlans(league.names.slice(0, (sport.rules as OutrightRules).field));
      const fresh = begin();
      return matchPlans(sport, sides, (scope, view) => fresh.expect(scope)?.seen(view) ?? [], isFeatured);
    };
    const fixture = new Fixture({
      id,
      sport,
      groups: league.groups,
      date,
      sides,
      rank,
      game: begin(),
      plans,
    });
    this.fixtures.set(id, fixture);
    return fixture;
  }

  /** Sides with a match that would be played at the same time as one of this date. Cups and other sports count too. */
  #busyAt(date: number): Set<string | undefined> {
    const busy = new Set<string | undefined>();
    for (const { isEnded, startsAt, record } of this.fixtures.values()) {
      if (isEnded || Math.abs(startsAt - date) >= LONGEST_MATCH) continue;
      busy.add(record.participants.home).add(record.participants.away);
    }
    return busy;
  }

  #chooseLeague(sport: SportPlan, busy: ReadonlySet<unknown>): League | undefined {
    const leagues = this.#leagues.filter(
      (one) => one.sport === sport && one.names.filter((name) => !busy.has(name)).length >= 2,
    );
    let drawn = this.#random() * leagues.reduce((sum, { plan }) => sum + plan.weight, 0);
    return leagues.find(({ plan }) => (drawn -= plan.weight) <= 0) ?? leagues[0];
  }

  /** Everybody who is free plays once before anybody plays again. */
  #draw(league: League, busy: ReadonlySet<unknown>): { home: string; away: string } {
    const isFree = (name: string) => !busy.has(name);
    let waiting = this.#waiting.get(league) ?? [];
    if (waiting.filter(isFree).length < 2) {
      waiting = [...league.names]
        .map((name) => [this.#random(), name] as const)
        .sort(([one], [other]) => one - other)
        .map(([, name]) => name);
      this.#waiting.set(league, waiting);
    }
    const next = () => waiting.splice(waiting.findLastIndex(isFree), 1)[0]!;
    return { home: next(), away: next() };
  }

  /** New matches take the place of those that ended. */
  replenish(now: number): boolean {
    const supply = new Map<number, { live: number; coming: number }>(
      sports.map(({ id }) => [id, { live: 0, coming: 0 }]),
    );
    for (const fixture of this.fixtures.values()) {
      if (fixture.isEnded) continue;
      supply.get(fixture.sport.id)![fixture.startsAt <= now + SOON ? 'live' : 'coming']++;
    }
    let isMoved = false;
    for (const sport of sports) {
      const { live, coming } = supply.get(sport.id)!;
      if (live < sport.live && this.#create(sport, this.#wholeMinute(now + MINUTE))) isMoved = true;
      if (coming < sport.coming && this.#create(sport, this.#comingDate())) isMoved = true;
    }
    return isMoved;
  }

  /** Makes room after a match has ended. */
  retire(fixture: Fixture): void {
    if (this.#featured === fixture.id) this.#featured = undefined;
    const ended = [...this.fixtures.values()].filter((one) => one.isEnded);
    for (const { id } of ended.slice(0, Math.max(0, ended.length - REMEMBERED))) this.fixtures.delete(id);
  }
}

import type { PlayClock } from '../context.ts';
import { seededRandom, spread } from '../random.ts';
import { createGame } from './create-game.ts';
import { Fixture } from './fixture.ts';
import type { Game } from './game.ts';
import type { League } from './groups.ts';
import { type MarketPlan, matchPlans, outrightPlans } from './market-plans.ts';
import { overseas } from './names.ts';
import { type OutrightRules, type SportPlan, sports } from './sports.ts';
import { DAY, HOUR, MINUTE, SECOND } from './times.ts';

/** How far ahead matches are on offer. */
const HORIZON = 8 * DAY;
/**
 * Matches that start within this time already count as live. When a live match ends, the server adds a new match that
 * starts within 2 minutes. If the new match weren't counted as live immediately, the server would keep adding more.
 */
const SOON = 2.5 * MINUTE;
/**
 * Upper limit for the real duration of a match on this server. The match clock may show a longer time. Tennis matches
 * are the longest.
 */
const LONGEST_MATCH = 20 * MINUTE;
/**
 * Highest number of ended matches that the server keeps, of those that were added as live matches. For all others,
 * `REMEMBERED_LONG` applies.
 */
const REMEMBERED = 600;
/**
 * How long the server keeps ended matches that were announced in advance. Players may have bet on them days earlier,
 * and still want to see the results.
 */
const REMEMBERED_LONG = 3 * DAY;
/**
 * Match ids are based on the time from this date to the server's start. So a restart never reuses ids, and stored
 * betslips can't refer to the wrong match.
 */
const YEAR_OF_FIRST_MATCH = Date.UTC(2026, 0);
const MATCHES_A_SECOND = 1_000;
/**
 * Match ids start over after this many seconds (eight and a half years). Selection ids are derived from them and must
 * stay below 2^53.
 */
const SECONDS_OF_A_ROUND = 2 ** 28;
const MATCHES_OF_NEW_LEAGUE = 4;
/** How long a sport with `startsEmpty` has no live matches. */
const QUIET = 3 * MINUTE;
/** How much stronger a side is at home, in standard deviations of the sides' strength. */
const HOME_ADVANTAGE = 0.25;

const dayOf = (date: number): number => Math.floor(date / DAY);
const isNight = (date: number): boolean => {
  const hour = new Date(date).getUTCHours();
  return hour < 10 || hour >= 21;
};

/** Creates the matches on offer, and replaces matches that have ended. */
export class Supply {
  readonly fixtures = new Map<number, Fixture>();
  readonly #clock: PlayClock;
  readonly #seed: number;
  readonly #random: () => number;
  readonly #leagues: readonly League[];
  /**
   * The sides of each league that haven't played in the current round. A new round begins after all sides have played.
   */
  readonly #waiting = new Map<League, string[]>();
  /** Id of the match of the day, which has far more markets than the others. */
  #featured: number | undefined;
  readonly #firstId: number;
  readonly #openedAt: number;
  #count = 0;

  constructor(clock: PlayClock, seed: number, random: () => number, leagues: readonly League[]) {
    this.#clock = clock;
    this.#seed = seed;
    this.#random = random;
    this.#leagues = leagues;
    this.#openedAt = clock.now();
    const second = Math.floor((clock.now() - YEAR_OF_FIRST_MATCH) / SECOND) % SECONDS_OF_A_ROUND;
    this.#firstId = second * MATCHES_A_SECOND + 1;
    this.#seedMatches();
  }

  #seedMatches(): void {
    const now = this.#clock.now();
    for (const sport of sports) {
      this.#fillLive(sport, sport.startsEmpty ? 0 : sport.live);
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
    this.#playFilled();
  }

  #fillLive(sport: SportPlan, count: number): void {
    const now = this.#clock.now();
    for (let index = 0; index < count; index++) {
      const age = (index / count) * (10 * MINUTE + SOON) - SOON;
      this.#create(sport, age < 0 ? this.#wholeMinute(now - age) : now - age, false);
    }
  }

  #playFilled(): void {
    const now = this.#clock.now();
    for (const fixture of this.fixtures.values()) {
      const { isEnded, record, startsAt, sport } = fixture;
      if (isEnded || record.isLive || startsAt > now || sport.rules.kind === 'outright') continue;
      fixture.goLive();
      const end = fixture.playOn(startsAt, now);
      if (end) fixture.end(end);
    }
  }

  /** Replaces the live matches that ended while the machine was asleep. */
  refill(): void {
    const supply = this.#supplyOf(this.#clock.now());
    for (const sport of sports) this.#fillLive(sport, sport.live - supply.get(sport.id)!.live);
    this.#playFilled();
  }

  #wholeMinute(time: number): number {
    return Math.ceil(time / MINUTE) * MINUTE;
  }

  /**
   * Returns a random start time for an upcoming match. It is on a quarter-hour, such as 18:15, rarely at night, and
   * more often in the next few days than later.
   */
  #comingDate(): number {
    const now = this.#clock.now();
    for (;;) {
      const ahead = SOON + this.#random() ** 1.4 * (HORIZON - SOON - HOUR);
      const date = Math.ceil((now + ahead) / (15 * MINUTE)) * 15 * MINUTE;
      if (!isNight(date) || this.#random() < 0.12) return date;
    }
  }

  /** Adds a match. Returns undefined if too few teams or players are free at that time. */
  #create(sport: SportPlan, date: number, isAnnounced = true, given?: League): Fixture | undefined {
    const busy = this.#busyAt(date, sport);
    const league = given ?? this.#chooseLeague(sport, busy, date);
    if (!league) return undefined;
    const isOutright = sport.rules.kind === 'outright';
    const race = `${league.plan.name}, ${new Date(date).toISOString().slice(8, 10)}.${new Date(date).toISOString().slice(5, 7)}`;
    if (isOutright && [...this.fixtures.values()].some(({ record }) => record.participants.home === race)) {
      return undefined;
    }
    const count = this.#count++;
    const id = this.#firstId + count;
    const begin = (): Game => {
      // The random seed contains the match's number, not its id, because ids change with every start. So the same
      // server seed always produces the same matches.
      const random = seededRandom(this.#seed * 100_003 + count);
      return createGame(sport, spread(random) + HOME_ADVANTAGE, random);
    };
    const ahead = date - this.#clock.now();
    const isFeatured = sport.id === 5 && !this.#featured && ahead > 20 * HOUR && ahead < 2 * DAY;
    if (isFeatured) this.#featured = id;
    const sides = isOutright ? { home: race } : this.#draw(league, busy);
    const rank = isFeatured ? 2_000 : Math.round(1_000 * sport.weight * league.plan.weight + this.#random() * 60);
    // Lines such as "over 2.5" must not depend on when the markets are first read. So they are calculated from a copy
    // of the game that is still at its start.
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
      isAnnounced,
      columns: league.columns,
    });
    this.fixtures.set(id, fixture);
    return fixture;
  }

  /**
   * The teams and players who aren't free for a match at this time. Nobody plays two matches at once. In the list of
   * upcoming matches, nobody should play the same sport twice on one day, because that wouldn't look real.
   */
  #busyAt(date: number, sport: SportPlan): Set<string | undefined> {
    const isLater = date > this.#clock.now() + HOUR;
    const busy = new Set<string | undefined>();
    for (const fixture of this.fixtures.values()) {
      const { isEnded, startsAt, record } = fixture;
      if (isEnded) continue;
      const isSameDay = isLater && fixture.sport === sport && dayOf(startsAt) === dayOf(date);
      if (!isSameDay && Math.abs(startsAt - date) >= LONGEST_MATCH) continue;
      busy.add(record.participants.home).add(record.participants.away);
    }
    return busy;
  }

  #chooseLeague(sport: SportPlan, busy: ReadonlySet<unknown>, date: number): League | undefined {
    const isOverseas = date > this.#clock.now() + SOON && isNight(date);
    const leagues = this.#leagues.filter(
      (one) =>
        one.sport === sport &&
        (!isOverseas || overseas.has(one.plan.region)) &&
        one.names.filter((name) => !busy.has(name)).length >= 2,
    );
    let drawn = this.#random() * leagues.reduce((sum, { plan }) => sum + plan.weight, 0);
    return leagues.find(({ plan }) => (drawn -= plan.weight) <= 0) ?? leagues[0];
  }

  /**
   * Chooses the two sides of a new match, but none that is in `busy`. All sides of a league play before any of them
   * plays again.
   */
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

  #supplyOf(now: number): ReadonlyMap<number, { live: number; coming: number }> {
    const supply = new Map<number, { live: number; coming: number }>(
      sports.map(({ id }) => [id, { live: 0, coming: 0 }]),
    );
    for (const fixture of this.fixtures.values()) {
      if (fixture.isEnded) continue;
      supply.get(fixture.sport.id)![fixture.startsAt <= now + SOON ? 'live' : 'coming']++;
    }
    return supply;
  }

  /** Replaces matches that have ended. Returns true if it has added any. */
  replenish(now: number): boolean {
    const supply = this.#supplyOf(now);
    let hasChanged = false;
    for (const sport of sports) {
      const { live, coming } = supply.get(sport.id)!;
      const isQuiet = sport.startsEmpty && now < this.#openedAt + QUIET;
      if (live < sport.live && !isQuiet && this.#create(sport, this.#wholeMinute(now + MINUTE), false))
        hasChanged = true;
      if (coming < sport.coming && this.#create(sport, this.#comingDate())) hasChanged = true;
    }
    return hasChanged;
  }

  open(league: League): void {
    for (let count = 0; count < MATCHES_OF_NEW_LEAGUE; count++)
      this.#create(league.sport, this.#comingDate(), true, league);
  }

  /** Called when a match has ended. Deletes the oldest of the ended matches, so that they don't pile up in memory. */
  retire(fixture: Fixture): void {
    if (this.#featured === fixture.id) this.#featured = undefined;
    const ended = [...this.fixtures.values()].filter((one) => one.isEnded);
    const brief = ended.filter((one) => !one.isAnnounced).sort((one, other) => other.endedAt! - one.endedAt!);
    const oldest = this.#clock.now() - REMEMBERED_LONG;
    const old = ended.filter((one) => one.isAnnounced && one.endedAt! < oldest);
    for (const { id } of [...brief.slice(REMEMBERED), ...old]) this.fixtures.delete(id);
  }
}

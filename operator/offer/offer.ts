import type { Context, FoundSelection, OfferView } from '../context.ts';
import { pick, seededRandom, spread } from '../random.ts';
import type { GroupRef, Market, Match, SelectionResult, SportsGroup } from '../wire.ts';
import { Fixture, marketOfSelection, matchOfMarket } from './fixture.ts';
import { createGame, type Game, type Pair } from './game.ts';
import { columnsOf, type MarketPlan, matchPlans, outrightPlans, SUM } from './market-plans.ts';
import { clubNames, consoleNames, countries, pairNames, playerNames, squadNames } from './names.ts';
import { type LeaguePlan, type OutrightRules, type SportPlan, sports } from './sports.ts';

const SECOND = 1_000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** How far ahead the offer reaches. */
const HORIZON = 8 * DAY;
const PAUSE_AFTER_SCORE = 5 * SECOND;
/** Matches that start so soon count as a sport's live supply. */
const SOON = 2.5 * MINUTE;
/** Coming matches whose odds move each second: every match about once a minute. */
const DRIFTING_A_SECOND = 12;
/** Ended matches that still answer. */
const REMEMBERED = 600;
const RECENTLY_RESOLVED = 50;
export const ROOT = 1;
const FIRST_MATCH = 10_001;
/** In the deviations by which sides differ. */
const HOME_ADVANTAGE = 0.25;

/** Scores come so fast here that pausing after each would leave no time to bet: odds follow every few seconds. */
const FAST = new Set([
  'basketball',
  'handball',
  'volleyball',
  'beach-volleyball',
  'table-tennis',
  'badminton',
  'counter-strike-go',
]);

const NEWSWORTHY = ['score', 'period', 'eventType', 'side', 'gameScore', 'setScore', 'currentMinute'] as const;

interface League {
  sport: SportPlan;
  plan: LeaguePlan;
  groups: [GroupRef, GroupRef, GroupRef];
  names: string[];
  /** Sides that haven't met anybody in this round. */
  waiting: string[];
}

export interface OfferNews {
  match?: Match;
  markets?: readonly Market[];
  /** A match came, started or went: numbers in the menus change. */
  counts?: boolean;
}

const slug = (name: string): string =>
  name
    .toLowerCase()
    .replaceAll('ł', 'l')
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');

/** The sportsbook's offer with its simulation: matches come, are played, score, end and settle. */
export class Offer implements OfferView {
  readonly #clock: Context['clock'];
  readonly #seed: number;
  readonly #random: () => number;
  readonly #fixtures = new Map<number, Fixture>();
  readonly #leagues: League[] = [];
  readonly #tree: SportsGroup[] = [];
  readonly #groups = new Map<number, SportsGroup>();
  readonly #settledListeners: ((match: Match, market: Market) => void)[] = [];
  readonly #changedListeners: ((match: Match) => void)[] = [];
  readonly #newsListeners: ((news: OfferNews) => void)[] = [];
  readonly #nextDrift = new Map<number, number>();
  #recentlyResolved: Market[] = [];
  #nextId = FIRST_MATCH;

  constructor(clock: Context['clock'], seed: number) {
    this.#clock = clock;
    this.#seed = seed;
    this.#random = seededRandom(seed);
    this.#plant();
    this.#seedMatches();
    clock.every(SECOND, () => this.#tick());
  }

  /** Works out the odds of all matches in small portions, so that the first lists don't wait for it. */
  prepare(): void {
    const waiting = [...this.#fixtures.values()].filter((fixture) => !fixture.isEnded);
    waiting.sort((one, other) => Number(other.record.isLive) - Number(one.record.isLive));
    const work = (): void => {
      const end = performance.now() + 6;
      while (waiting.length > 0 && performance.now() < end) void waiting.shift()!.record.marketsCount;
      if (waiting.length > 0) this.#preparing = setTimeout(work, 6);
    };
    work();
  }

  #preparing: NodeJS.Timeout | undefined;

  close(): void {
    clearTimeout(this.#preparing);
  }

  // What others read.

  match(id: number): Match | undefined {
    return this.#fixtures.get(id)?.record;
  }

  fixture(id: number): Fixture | undefined {
    return this.#fixtures.get(id);
  }

  *matches(): Iterable<Match> {
    for (const fixture of this.#fixtures.values()) if (!fixture.isEnded) yield fixture.record;
  }

  market(id: number): Market | undefined {
    return this.#fixtures.get(matchOfMarket(id))?.market(id);
  }

  selection(id: number): FoundSelection | undefined {
    const market = this.market(marketOfSelection(id));
    const selection = market?.selections.find((one) => one.id === id);
    return market && selection && { match: this.match(market.matchId)!, market, selection };
  }

  /** The latest first. */
  finished(): Fixture[] {
    return [...this.#fixtures.values()]
      .filter((fixture) => fixture.isEnded)
      .sort((one, other) => other.startsAt - one.startsAt);
  }

  get recentlyResolved(): readonly Market[] {
    return this.#recentlyResolved;
  }

  get tree(): readonly SportsGroup[] {
    this.#countMatches();
    return this.#tree;
  }

  group(id: number): SportsGroup | undefined {
    this.#countMatches();
    return this.#groups.get(id);
  }

  onSettled(listener: (match: Match, market: Market) => void): void {
    this.#settledListeners.push(listener);
  }

  onChanged(listener: (match: Match) => void): void {
    this.#changedListeners.push(listener);
  }

  onNews(listener: (news: OfferNews) => void): void {
    this.#newsListeners.push(listener);
  }

  // The groups.

  #plant(): void {
    let regionId = 100;
    let leagueId = 1_000;
    for (const sport of sports) {
      const node: SportsGroup = {
        id: sport.id,
        name: sport.name,
        label: sport.label,
        parentId: ROOT,
        count: { live: 0, prematch: 0 },
        children: [],
        primaryMarketTypes: columnsOf(sport),
      };
      this.#tree.push(node);
      this.#groups.set(node.id, node);
      const divisions = new Map<string, number>();
      for (const plan of sport.leagues) {
        let region = node.children!.find((one) => one.label === plan.region);
        if (!region) {
          const name = plan.regionName ?? countries.find((one) => one.label === plan.region)!.name;
          region = {
            id: regionId++,
            name,
            label: plan.region,
            parentId: sport.id,
            count: { live: 0, prematch: 0 },
            children: [],
          };
          node.children!.push(region);
          this.#groups.set(region.id, region);
        }
        const group: SportsGroup = {
          id: leagueId++,
          name: plan.name,
          label: slug(plan.name),
          parentId: region.id,
          count: { live: 0, prematch: 0 },
          children: [],
        };
        region.children!.push(group);
        this.#groups.set(group.id, group);
        const division = divisions.get(plan.region) ?? 0;
        divisions.set(plan.region, division + 1);
        const ref = ({ id, name, label }: SportsGroup): GroupRef => ({ id, name, label });
        this.#leagues.push({
          sport,
          plan,
          groups: [ref(node), ref(region), ref(group)],
          names: this.#namesFor(sport, plan, division),
          waiting: [],
        });
      }
    }
  }

  #namesFor(sport: SportPlan, { region }: LeaguePlan, division: number): string[] {
    switch (sport.pool) {
      case 'football':
      case 'clubs':
        // A cup takes the best of every country.
        return countries.some(({ label }) => label === region)
          ? clubNames(region, sport.pool, division)
          : countries.flatMap(({ label }) => clubNames(label, sport.pool as 'football' | 'clubs', 0).slice(0, 2));
      case 'players':
        return playerNames(this.#random, 28);
      case 'pairs':
        return pairNames(this.#random, 16);
      case 'squads':
        return squadNames();
      case 'console':
        return consoleNames(this.#random, 24);
    }
  }

  #countMatches(): void {
    for (const group of this.#groups.values()) group.count = { live: 0, prematch: 0 };
    for (const match of this.matches()) {
      if (!match.isVisible) continue;
      for (const { id } of match.sportsGroups) this.#groups.get(id)!.count[match.isLive ? 'live' : 'prematch']++;
    }
  }

  // Matches come.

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
        while (!fixture.game.isOver) fixture.game.play(4);
        fixture.end(fixture.startsAt + 10 * MINUTE);
      }
    }
    for (const fixture of this.#fixtures.values()) {
      if (fixture.isEnded || fixture.startsAt > now || fixture.sport.rules.kind === 'outright') continue;
      fixture.goLive();
      for (let second = 0; second < (now - fixture.startsAt) / SECOND && !fixture.game.isOver; second++)
        fixture.game.play(1);
      fixture.record.stats = fixture.game.stats();
      if (fixture.game.isOver) fixture.end(now);
    }
    for (const fixture of this.finished().slice(0, 12).reverse()) {
      fixture.openWinners();
      this.#remember(fixture.takeSettled());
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

  #create(sport: SportPlan, date: number): Fixture {
    const id = this.#nextId++;
    const league = this.#chooseLeague(sport);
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
      : this.#draw(league);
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
    this.#fixtures.set(id, fixture);
    return fixture;
  }

  /** The match of the day, with far more markets than the others. */
  #featured: number | undefined;

  #chooseLeague(sport: SportPlan): League {
    const leagues = this.#leagues.filter((one) => one.sport === sport);
    let drawn = this.#random() * leagues.reduce((sum, { plan }) => sum + plan.weight, 0);
    return leagues.find(({ plan }) => (drawn -= plan.weight) <= 0) ?? leagues[0]!;
  }

  /** Everybody plays once before anybody plays again. */
  #draw(league: League): { home: string; away: string } {
    if (league.waiting.length < 2) {
      league.waiting = [...league.names]
        .map((name) => [this.#random(), name] as const)
        .sort(([one], [other]) => one - other)
        .map(([, name]) => name);
    }
    return { home: league.waiting.pop()!, away: league.waiting.pop()! };
  }

  // Time passes.

  #tick(): void {
    const now = this.#clock.now();
    let isMoved = false;
    const coming: Fixture[] = [];
    for (const fixture of this.#fixtures.values()) {
      if (fixture.isEnded) continue;
      if (fixture.isTakenOver) {
        this.#resume(fixture, now);
        continue;
      }
      if (fixture.record.isLive) {
        if (this.#play(fixture, now)) isMoved = true;
      } else if (fixture.startsAt <= now) {
        this.#begin(fixture, now);
        isMoved = true;
      } else coming.push(fixture);
    }
    for (let count = 0; count < DRIFTING_A_SECOND && coming.length > 0; count++) {
      const fixture = pick(this.#random, coming);
      fixture.game.drift();
      this.#reprice(fixture, false);
    }
    if (this.#replenish(now)) isMoved = true;
    if (isMoved) this.#tell({ counts: true });
  }

  #begin(fixture: Fixture, now: number): void {
    if (fixture.sport.rules.kind === 'outright') return this.#end(fixture, now);
    fixture.goLive();
    this.#reprice(fixture, true);
  }

  #play(fixture: Fixture, now: number): boolean {
    const { game, record } = fixture;
    const happening = game.play(1);
    if (happening === 'end') {
      this.#end(fixture, now);
      return true;
    }
    const before = record.stats!;
    const stats = (record.stats = game.stats());
    // The clock alone is no news: it comes along with the next odds.
    const isNews = NEWSWORTHY.some((name) => before[name] !== stats[name]);
    const isPaused = fixture.pausedUntil > now;
    const isDue = (this.#nextDrift.get(fixture.id) ?? 0) <= now;
    if (happening === 'score' && !FAST.has(fixture.sport.label)) {
      this.#changed(fixture, fixture.pause(now + PAUSE_AFTER_SCORE));
    } else if (!isPaused && (isDue || happening === 'period' || fixture.pausedUntil > 0)) {
      if (isDue) {
        game.drift();
        this.#nextDrift.set(fixture.id, now + (3 + Math.floor(this.#random() * 4)) * SECOND);
      }
      const mayDecide = happening === 'period' || fixture.pausedUntil > 0;
      fixture.pausedUntil = 0;
      this.#reprice(fixture, mayDecide);
    } else if (isNews) this.#changed(fixture, []);
    return false;
  }

  /** A match led by a test still ends the pause after a score. */
  #resume(fixture: Fixture, now: number): void {
    if (fixture.pausedUntil === 0 || fixture.pausedUntil > now) return;
    fixture.pausedUntil = 0;
    this.#reprice(fixture, true);
  }

  #reprice(fixture: Fixture, mayDecide: boolean): void {
    this.#changed(fixture, fixture.reprice(mayDecide));
  }

  #end(fixture: Fixture, now: number, score?: Pair, given?: Readonly<Record<string, SelectionResult>>): void {
    fixture.openWinners();
    fixture.end(now, score, given);
    this.#nextDrift.delete(fixture.id);
    if (this.#featured === fixture.id) this.#featured = undefined;
    this.#changed(fixture, fixture.seenMarkets());
    const ended = [...this.#fixtures.values()].filter((one) => one.isEnded);
    for (const { id } of ended.slice(0, Math.max(0, ended.length - REMEMBERED))) this.#fixtures.delete(id);
  }

  #changed(fixture: Fixture, markets: readonly Market[]): void {
    const { record } = fixture;
    const settled = fixture.takeSettled();
    this.#remember(settled);
    for (const market of settled) for (const listener of this.#settledListeners) listener(record, market);
    for (const listener of this.#changedListeners) listener(record);
    this.#tell({ match: record, markets: [...new Set([...markets, ...settled])] });
  }

  /** Only markets with one winner, and of each match the main ones: the strip shows who won. */
  #remember(settled: readonly Market[]): void {
    const clear = settled.filter(
      ({ selections, primaryColumn }) =>
        primaryColumn !== undefined &&
        primaryColumn !== SUM &&
        selections.filter(({ status }) => status?.label === 'won').length === 1,
    );
    this.#recentlyResolved = [...clear, ...this.#recentlyResolved].slice(0, RECENTLY_RESOLVED);
  }

  #tell(news: OfferNews): void {
    for (const listener of this.#newsListeners) listener(news);
  }

  /** New matches take the place of those that ended. */
  #replenish(now: number): boolean {
    const supply = new Map<number, { live: number; coming: number }>(
      sports.map(({ id }) => [id, { live: 0, coming: 0 }]),
    );
    for (const fixture of this.#fixtures.values()) {
      if (fixture.isEnded) continue;
      supply.get(fixture.sport.id)![fixture.startsAt <= now + SOON ? 'live' : 'coming']++;
    }
    let isMoved = false;
    for (const sport of sports) {
      const { live, coming } = supply.get(sport.id)!;
      if (live < sport.live) this.#create(sport, this.#wholeMinute(now + MINUTE));
      if (coming < sport.coming) this.#create(sport, this.#comingDate());
      isMoved ||= live < sport.live || coming < sport.coming;
    }
    return isMoved;
  }

  // What tests change by hand: the simulation then leaves the match alone.

  start(fixture: Fixture): void {
    if (fixture.record.isLive || fixture.isEnded) return;
    this.#begin(fixture, this.#clock.now());
    this.#tell({ counts: true });
  }

  finish(fixture: Fixture, score?: Pair, given?: Readonly<Record<string, SelectionResult>>): void {
    if (fixture.isEnded) return;
    this.#end(fixture, this.#clock.now(), score, given);
    this.#tell({ counts: true });
  }

  score(fixture: Fixture, [home, away]: Pair): void {
    fixture.game.setScore(home, away);
    fixture.record.stats = fixture.game.stats();
    if (fixture.game.isOver) return this.finish(fixture);
    this.#changed(fixture, fixture.pause(this.#clock.now() + PAUSE_AFTER_SCORE));
  }

  announce(fixture: Fixture, markets: readonly Market[] = [], counts = false): void {
    this.#changed(fixture, markets);
    if (counts) this.#tell({ counts });
  }
}

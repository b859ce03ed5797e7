import { pick, spread } from '../random.ts';
import type { Stats } from '../wire.ts';
import {
  countToCome,
  Counts,
  type Distribution,
  gameChance,
  type Outcome,
  type Race,
  raceDistribution,
  raceWinner,
  Results,
} from './distribution.ts';
import type { SetRules, SportPlan, TimedRules } from './sports.ts';

export type Pair = [home: number, away: number];
export type Side = 1 | 2;

/** The count a market is about. Periods and scores are numbered from 1. */
export type Scope =
  | { of: 'match' } // goals, or sets won
  | { of: 'overtime' } // goals with the overtime
  | { of: 'period'; number: number } // goals, or games of a set
  | { of: 'points' } // games or points of all sets
  | { of: 'score'; number: number } // who makes it: 1:0, 0:1, or 0:0 for nobody
  | { of: 'course' } // who leads at half-time, then at the end: 1, 0 or 2 each
  | { of: 'corners' }
  | { of: 'cards' };

/** What a step brought: enough to say whether markets must pause. */
export type Happening = 'nothing' | 'score' | 'period' | 'end';

/** One match under way: its score, its clock and what may still come. */
export interface Game {
  readonly isOver: boolean;
  /** Share of the match that has been played, 0 to 1. */
  readonly progress: number;
  readonly score: Pair;
  /** Moves on by so many seconds of the machine's clock. */
  play(seconds: number): Happening;
  /** What the count may end with. Undefined when the sport has no such count. */
  expect(scope: Scope): Distribution | undefined;
  stats(): Stats;
  /** Lets the form of the day wander, and with it the odds. */
  drift(): void;
  setScore(home: number, away: number): void;
  /** Ends at once; with a score given, with that one. */
  finish(score?: Pair): void;
  /** Goals made so far; undefined where single scores aren't bet on. */
  readonly scoresMade: number | undefined;
}

const text = ([home, away]: Pair): string => `${home}:${away}`;
const sum = (pairs: readonly Pair[]): Pair => [
  pairs.reduce((total, [home]) => total + home, 0),
  pairs.reduce((total, [, away]) => total + away, 0),
];
const bounded = (value: number, low: number, high: number): number => Math.min(high, Math.max(low, value));

const BREAK_SECONDS = 15;

interface PlayEvent {
  name: string;
  side?: Side;
}

/** Where a match stands; without a period's number it is over. */
function standing(
  { finished, sportKind }: SportPlan,
  number: number | undefined,
  isBreak: boolean,
  { name, side }: PlayEvent,
): Stats {
  const eventType = number === undefined ? 'period' : name;
  // Play counts periods, the start and end of one count the breaks too.
  const withBreaks = number === undefined ? finished : (number - 1) * 2 + (isBreak ? 1 : 0);
  return {
    eventType,
    period: eventType === 'period' ? withBreaks : number,
    ...(side ? { side } : {}),
    ...(sportKind ? { sportKind } : {}),
  };
}

/** Corners and cards in a usual match. */
const CORNERS = 10;
const CARDS = 4.2;

/** Between goals a watcher wants to see something happen. */
const PLAY_EVENTS: Record<string, string[]> = {
  football: [
    'attack',
    'dangerous_attack',
    'ball_safe',
    'throw_in',
    'goal_kick',
    'free_kick',
    'offside',
    'shot_on_target',
    'shot_off_target',
    'shot_blocked',
    'goalkeeper_save',
    'substitution',
  ],
  basketball: ['attack', 'attack', 'attack', 'foul', 'missed_free_throw', 'timeout'],
};

const BASKETS: Record<number, string> = { 1: 'free_throw', 2: 'two_points', 3: 'three_points' };

/** Every market asks, and chances take a while to work out: once per state of the game is enough. */
class Memo {
  readonly #known = new Map<string, Distribution | undefined>();

  forget(): void {
    if (this.#known.size > 0) this.#known.clear();
  }

  once<Found extends Distribution | undefined>(key: string, find: () => Found): Found {
    if (!this.#known.has(key)) this.#known.set(key, find());
    return this.#known.get(key) as Found;
  }
}

export class TimedGame implements Game {
  readonly #sport: SportPlan;
  readonly #rules: TimedRules;
  readonly #random: () => number;
  /** Scores that each side is expected to make in the whole match, now and as the day began. */
  readonly #base: Pair;
  #rates: Pair;
  #periods: Pair[] = [[0, 0]];
  #order: Side[] = [];
  /** Minutes played of the period. */
  #minutes = 0;
  #breakLeft = 0;
  #isOver = false;
  #corners: Pair = [0, 0];
  #yellow: Pair = [0, 0];
  #red: Pair = [0, 0];
  #event: PlayEvent = { name: 'period' };
  readonly #memo = new Memo();

  constructor(sport: SportPlan, rules: TimedRules, strength: number, random: () => number) {
    this.#sport = sport;
    this.#rules = rules;
    this.#random = random;
    const worth = rules.worth.reduce((total, one) => total + one, 0) / rules.worth.length;
    const scores = rules.average / worth;
    const pace = 0.88 + random() * 0.24;
    this.#base = [scores * pace * Math.exp(strength / 2), scores * pace * Math.exp(-strength / 2)];
    this.#rates = [...this.#base];
  }

  get isOver(): boolean {
    return this.#isOver;
  }

  get score(): Pair {
    return sum(this.#periods);
  }

  get scoresMade(): number | undefined {
    return this.#rules.average < 6 ? this.#order.length : undefined;
  }

  get progress(): number {
    if (this.#isOver) return 1;
    const { periods, minutes } = this.#rules;
    return Math.min(0.99, (this.#periods.length - 1 + this.#minutes / minutes) / periods);
  }

  get #length(): number {
    return this.#periods.length > this.#rules.periods ? this.#rules.overtime! : this.#rules.minutes;
  }

  /** Scores a side makes in a minute. */
  #perMinute(side: Side): number {
    return this.#rates[side - 1]! / (this.#rules.periods * this.#rules.minutes);
  }

  play(seconds: number): Happening {
    if (this.#isOver) return 'nothing';
    this.#memo.forget();
    if (this.#breakLeft > 0) {
      this.#breakLeft -= seconds;
      if (this.#breakLeft > 0) return 'nothing';
      this.#periods.push([0, 0]);
      this.#minutes = 0;
      this.#event = { name: 'period' };
      return 'period';
    }
    const { periods, minutes } = this.#rules;
    const passed = Math.min((seconds * periods * minutes) / this.#rules.seconds, this.#length - this.#minutes);
    this.#minutes += passed;
    let happening: Happening = 'nothing';
    for (const side of [1, 2] as const) {
      if (this.#random() < this.#perMinute(side) * passed) {
        this.#scored(side, pick(this.#random, this.#rules.worth));
        happening = 'score';
      }
    }
    if (happening === 'nothing') this.#watch(passed);
    if (this.#minutes >= this.#length - 1e-9) return this.#endPeriod();
    return happening;
  }

  #scored(side: Side, worth: number): void {
    this.#periods.at(-1)![side - 1]! += worth;
    this.#order.push(side);
    this.#event = { name: this.#sport.label === 'basketball' ? BASKETS[worth]! : 'goal', side };
  }

  #watch(minutes: number): void {
    const side: Side = this.#random() < 0.5 ? 1 : 2;
    const chance = this.#random() * 90;
    if (this.#rules.hasSetPieces) {
      // Ten corners, four yellow cards and now and then a red one in ninety minutes.
      if (chance < CORNERS * minutes) return this.#count(this.#corners, side, 'corner');
      if (chance < (CORNERS + CARDS) * minutes) return this.#count(this.#yellow, side, 'yellow_card');
      if (chance < (CORNERS + CARDS + 0.15) * minutes) return this.#count(this.#red, side, 'red_card');
    }
    const events = PLAY_EVENTS[this.#sport.label];
    if (events && this.#random() < 0.2) this.#event = { name: pick(this.#random, events), side };
  }

  #count(counter: Pair, side: Side, name: string): void {
    counter[side - 1]!++;
    this.#event = { name, side };
  }

  #endPeriod(): Happening {
    const [home, away] = this.score;
    const played = this.#periods.length;
    if (played < this.#rules.periods || (this.#rules.overtime && home === away)) {
      this.#breakLeft = BREAK_SECONDS;
      this.#event = { name: 'period' };
      return 'period';
    }
    this.#isOver = true;
    return 'end';
  }

  setScore(home: number, away: number): void {
    this.#memo.forget();
    const [oldHome, oldAway] = this.score;
    const current = this.#periods.at(-1)!;
    const wanted: Pair = [home - oldHome, away - oldAway];
    for (const side of [1, 2] as const) {
      let change = wanted[side - 1]!;
      for (let made = 0; made < change; made++) this.#order.push(side);
      for (; change < 0 && this.#order.includes(side); change++) this.#order.splice(this.#order.lastIndexOf(side), 1);
      current[side - 1]! += wanted[side - 1]!;
    }
    // A score taken back may reach into the periods before.
    for (const side of [0, 1] as const) {
      for (let index = this.#periods.length - 1; index > 0; index--) {
        const missing = Math.min(0, this.#periods[index]![side]);
        this.#periods[index]![side] -= missing;
        this.#periods[index - 1]![side] += missing;
      }
    }
    const side = wanted[0] > 0 ? 1 : wanted[1] > 0 ? 2 : undefined;
    if (side) this.#event = { name: this.#sport.label === 'football' ? 'goal' : this.#event.name, side };
  }

  finish(score?: Pair): void {
    this.#memo.forget();
    if (score) this.setScore(...score);
    while (this.#periods.length < this.#rules.periods) this.#periods.push([0, 0]);
    this.#minutes = this.#length;
    this.#breakLeft = 0;
    this.#isOver = true;
  }

  drift(): void {
    this.#memo.forget();
    this.#rates = this.#rates.map((rate, index) =>
      bounded(rate * (0.975 + this.#random() * 0.05), this.#base[index]! * 0.8, this.#base[index]! * 1.25),
    ) as Pair;
  }

  /** What is left of a period for the rates, 0 to 1. */
  #left(period: number): number {
    if (this.#isOver || period < this.#periods.length) return 0;
    if (period > this.#periods.length) return 1;
    return this.#breakLeft > 0 ? 0 : Math.max(0, 1 - this.#minutes / this.#length);
  }

  #toCome(made: Pair, share: number): Distribution {
    return new Counts(
      countToCome(made[0], this.#rates[0] * share, this.#rules.worth),
      countToCome(made[1], this.#rates[1] * share, this.#rules.worth),
    );
  }

  expect(scope: Scope): Distribution | undefined {
    return this.#memo.once(`${scope.of} ${'number' in scope ? scope.number : ''}`, () => this.#expect(scope));
  }

  #expect(scope: Scope): Distribution | undefined {
    const { periods, hasSetPieces } = this.#rules;
    const regular = Array.from({ length: periods }, (_, index) => index + 1);
    const share = regular.reduce((total, period) => total + this.#left(period), 0) / periods;
    switch (scope.of) {
      case 'match':
        return this.#toCome(sum(this.#periods.slice(0, periods)), share);
      case 'overtime':
        return this.#withOvertime(share);
      case 'period':
        return scope.number > periods
          ? undefined
          : this.#toCome(this.#periods[scope.number - 1] ?? [0, 0], this.#left(scope.number) / periods);
      case 'score':
        return this.#nextScore(scope.number, share);
      case 'course':
        return this.#course();
      case 'corners':
        return hasSetPieces ? this.#setPieces(this.#corners, CORNERS, share) : undefined;
      case 'cards':
        return hasSetPieces ? this.#setPieces(sum([this.#yellow, this.#red]), CARDS, share) : undefined;
      default:
        return undefined;
    }
  }

  #setPieces(made: Pair, average: number, share: number): Distribution {
    const mean = (average / 2) * share;
    return new Counts(countToCome(made[0], mean), countToCome(made[1], mean));
  }

  /** A draw goes to overtime, where the better side wins a little more often. */
  #withOvertime(share: number): Distribution {
    const [home, away] = this.score;
    if (this.#isOver) return Results.certain(home, away);
    const favour = this.#rates[0] / (this.#rates[0] + this.#rates[1]);
    if (this.#periods.length > this.#rules.periods) {
      const left =
        (this.#left(this.#periods.length) * this.#rules.overtime!) / (this.#rules.periods * this.#rules.minutes);
      return decided(this.#toCome([home, away], left), favour);
    }
    return decided(this.#toCome([home, away], share), favour);
  }

  #nextScore(number: number, share: number): Distribution | undefined {
    if (this.#rules.average >= 6) return undefined;
    const made = this.#order[number - 1];
    if (made) return Results.certain(made === 1 ? 1 : 0, made === 2 ? 1 : 0);
    if (share === 0) return Results.certain(0, 0);
    const mean = (this.#rates[0] + this.#rates[1]) * share;
    const missing = number - this.#order.length;
    const { chances } = countToCome(0, mean);
    const nobody = chances.slice(0, missing).reduce((total, one) => total + one, 0);
    const favour = this.#rates[0] / (this.#rates[0] + this.#rates[1]);
    return new Results([
      [1, 0, (1 - nobody) * favour],
      [0, 1, (1 - nobody) * (1 - favour)],
      [0, 0, nobody],
    ]);
  }

  #course(): Distribution | undefined {
    if (this.#rules.periods !== 2) return undefined;
    const leader = (difference: number): number => (difference > 0 ? 1 : difference < 0 ? 2 : 0);
    const chances = new Map<number, number>();
    const first = this.expect({ of: 'period', number: 1 })!.seen('difference');
    const second = this.expect({ of: 'period', number: 2 })!.seen('difference');
    for (const [half, , one] of first) {
      for (const [rest, , other] of second) {
        const key = leader(half) * 10 + leader(half + rest);
        chances.set(key, (chances.get(key) ?? 0) + one * other);
      }
    }
    return new Results([...chances].map(([key, chance]): Outcome => [Math.floor(key / 10), key % 10, chance]));
  }

  stats(): Stats {
    const { periods, showsMinute, hasSetPieces } = this.#rules;
    const number = this.#periods.length;
    const stats: Stats = {
      score: text(this.score),
      ...standing(this.#sport, this.#isOver ? undefined : number, this.#breakLeft > 0, this.#event),
      periodScore: text(this.#periods.at(-1)!),
    };
    if (showsMinute) {
      stats.currentMinute = Math.min(
        number * this.#rules.minutes,
        (number - 1) * this.#rules.minutes + Math.floor(this.#minutes) + 1,
      );
    } else {
      const seconds = Math.round((this.#length - this.#minutes) * 60);
      const two = (value: number): string => String(value).padStart(2, '0');
      stats.remainingTime = `00:${two(Math.floor(seconds / 60))}:${two(seconds % 60)}`;
    }
    if (hasSetPieces) {
      stats.cornerScore = text(this.#corners);
      stats.yellowcardScore = text(this.#yellow);
      stats.redcardScore = text(this.#red);
    } else {
      this.#periods.slice(0, periods).forEach((pair, index) => (stats[`set${index + 1}Score`] = text(pair)));
      stats.setCount = periods;
    }
    if (number > periods) stats.extraTimeScore = text(sum(this.#periods.slice(periods)));
    return stats;
  }
}

/** Splits the chance of a draw between the sides. */
function decided(open: Distribution, favour: number): Distribution {
  const chances: Pair = [0, 0];
  for (const [difference, , chance] of open.seen('difference')) {
    if (difference > 0) chances[0] += chance;
    else if (difference < 0) chances[1] += chance;
    else {
      chances[0] += chance * favour;
      chances[1] += chance * (1 - favour);
    }
  }
  return new Results(
    [[1, 0, chances[0]] as const, [0, 1, chances[1]] as const].filter(([, , chance]) => chance > 1e-12),
  );
}

export class SetGame implements Game {
  readonly #sport: SportPlan;
  readonly #rules: SetRules;
  readonly #random: () => number;
  readonly #base: number;
  /** Home's chance in one rally: a tennis point, else what the set counts. */
  #chance: number;
  #sets: Pair[] = [[0, 0]];
  #points: Pair = [0, 0];
  #server: Side;
  #breakLeft = 0;
  #isOver = false;
  /** Seconds until the next rally ends. */
  #rally = 0;
  #event: PlayEvent = { name: 'period' };
  readonly #memo = new Memo();

  constructor(sport: SportPlan, rules: SetRules, strength: number, random: () => number) {
    this.#sport = sport;
    this.#rules = rules;
    this.#random = random;
    const game = bounded(0.5 + strength, 0.5 - 2 * rules.contrast, 0.5 + 2 * rules.contrast);
    this.#base = rules.hasPoints ? pointFor(game) : game;
    this.#chance = this.#base;
    this.#server = random() < 0.5 ? 1 : 2;
  }

  get isOver(): boolean {
    return this.#isOver;
  }

  get scoresMade(): undefined {
    return undefined;
  }

  get score(): Pair {
    return this.#won(this.#sets);
  }

  get progress(): number {
    if (this.#isOver) return 1;
    const games = sum(this.#sets);
    return Math.min(0.99, (games[0] + games[1]) / this.#usualGames);
  }

  get #usualGames(): number {
    return (this.#rules.target * 2 - 1) * this.#rules.games * 1.45;
  }

  #race(set: number): Race {
    const { games, cap, lastSetGames, target } = this.#rules;
    return set === target * 2 - 1 && lastSetGames ? { to: lastSetGames, cap } : { to: games, cap };
  }

  #won(sets: readonly Pair[]): Pair {
    const score: Pair = [0, 0];
    sets.forEach(([home, away], index) => {
      const winner = raceWinner(this.#race(index + 1), home, away);
      if (winner) score[winner - 1]!++;
    });
    return score;
  }

  play(seconds: number): Happening {
    if (this.#isOver) return 'nothing';
    if (this.#breakLeft > 0) {
      this.#breakLeft -= seconds;
      if (this.#breakLeft > 0) return 'nothing';
      this.#memo.forget();
      this.#sets.push([0, 0]);
      this.#event = { name: 'period' };
      return 'period';
    }
    this.#rally -= seconds;
    if (this.#rally > 0) return 'nothing';
    this.#memo.forget();
    const rallies = this.#usualGames * (this.#rules.hasPoints ? 6.2 : 1);
    this.#rally += (this.#rules.seconds / rallies) * (0.6 + this.#random() * 0.8);
    const side: Side = this.#random() < this.#chance ? 1 : 2;
    if (!this.#rules.hasPoints) return this.#gameWon(side);
    this.#points[side - 1]!++;
    this.#event = { name: this.#random() < 0.1 && side === this.#server ? 'ace' : 'point', side };
    if (Math.max(...this.#points) < 4 || Math.abs(this.#points[0] - this.#points[1]) < 2) return 'nothing';
    return this.#gameWon(side);
  }

  #gameWon(side: Side): Happening {
    const set = this.#sets.at(-1)!;
    set[side - 1]!++;
    this.#points = [0, 0];
    this.#server = this.#rules.hasPoints ? (this.#server === 1 ? 2 : 1) : side;
    this.#event = { name: this.#rules.hasPoints ? 'game' : 'point', side };
    if (!raceWinner(this.#race(this.#sets.length), ...set)) return 'score';
    if (Math.max(...this.score) === this.#rules.target) {
      this.#isOver = true;
      return 'end';
    }
    this.#breakLeft = BREAK_SECONDS;
    this.#event = { name: 'period' };
    return 'period';
  }

  /** Sets that are over keep their games; those missing are filled with usual ones. */
  setScore(home: number, away: number): void {
    this.#memo.forget();
    const { target } = this.#rules;
    const wanted: Pair = [bounded(home, 0, target), bounded(away, 0, home >= target ? target - 1 : target)];
    const sets: Pair[] = [];
    const rest: Pair = [...wanted];
    while (rest[0] + rest[1] > 0) {
      // The winner of the match takes the last set.
      const side: Side = rest[1] === 0 || (rest[0] > 0 && wanted[0] < wanted[1]) ? 1 : 2;
      const { to } = this.#race(sets.length + 1);
      const loser = Math.max(0, to - 2 - (sets.length % 3));
      sets.push(side === 1 ? [to, loser] : [loser, to]);
      rest[side - 1]!--;
    }
    this.#isOver = Math.max(...wanted) === target;
    if (!this.#isOver) sets.push([0, 0]);
    this.#sets = sets;
    this.#points = [0, 0];
    this.#breakLeft = 0;
    this.#event = { name: 'period' };
  }

  finish(score?: Pair): void {
    if (score) this.setScore(...score);
    while (!this.#isOver) this.play(60);
  }

  drift(): void {
    this.#memo.forget();
    const room = this.#rules.contrast / (this.#rules.hasPoints ? 4 : 2);
    this.#chance = bounded(this.#chance + (this.#random() - 0.5) * room * 0.3, this.#base - room, this.#base + room);
  }

  expect(scope: Scope): Distribution | undefined {
    switch (scope.of) {
      case 'match':
      case 'overtime':
        return this.#memo.once('sets', () => this.#expectSets());
      case 'period':
        return this.#expectSet(scope.number);
      case 'points':
        return this.#memo.once('games', () => this.#expectGames());
      default:
        return undefined;
    }
  }

  get #gameChance(): number {
    return this.#rules.hasPoints ? gameChance(0, 0, this.#chance) : this.#chance;
  }

  /** The games of a set. One that may never be played has its chances as if it were. */
  #expectSet(number: number): Distribution {
    const set = this.#sets[number - 1];
    if (!set && this.#isOver) return new Results([]);
    const isCurrent = number === this.#sets.length;
    const next = isCurrent && this.#rules.hasPoints ? gameChance(...this.#points, this.#chance) : this.#gameChance;
    const race = this.#race(number);
    return this.#memo.once(set ? `set ${number}` : `race to ${race.to}`, () =>
      raceDistribution(race, ...(set ?? [0, 0]), this.#gameChance, next),
    );
  }

  #setChance(number: number): number {
    let chance = 0;
    for (const [difference, , part] of this.#expectSet(number).seen('difference')) if (difference > 0) chance += part;
    return chance;
  }

  /** Sets won before the one that is played now, whose winner may stand already. */
  get #before(): Pair {
    return this.#won(this.#sets.slice(0, -1));
  }

  #expectSets(): Distribution {
    if (this.#isOver) return Results.certain(...this.score);
    const { target } = this.#rules;
    const outcomes: Outcome[] = [];
    const walk = (home: number, away: number, chance: number): void => {
      if (chance < 1e-12) return;
      if (home === target || away === target) return void outcomes.push([home, away, chance]);
      const won = this.#setChance(home + away + 1);
      walk(home + 1, away, chance * won);
      walk(home, away + 1, chance * (1 - won));
    };
    walk(...this.#before, 1);
    return new Results(merge(outcomes));
  }

  /** All games or points of the match as a total, its loser's sets counted in. */
  #expectGames(): Distribution {
    const played = sum(this.#sets.slice(0, -1));
    const { target } = this.#rules;
    if (this.#isOver) return Results.certain(sum(this.#sets)[0] + sum(this.#sets)[1], 0);
    const size = played[0] + played[1] + (target * 2 - 1) * this.#rules.cap * 2;
    const totals = new Float64Array(size);
    const start = new Float64Array(size);
    start[played[0] + played[1]] = 1;
    let level = new Map([[text(this.#before), { sets: this.#before, reached: start }]]);
    while (level.size > 0) {
      const following: typeof level = new Map();
      for (const { sets, reached } of level.values()) {
        const ways = new Map<number, number>();
        for (const [home, away, chance] of this.#expectSet(sets[0] + sets[1] + 1).seen('pair')) {
          const key = (home + away) * 2 + (home > away ? 0 : 1);
          ways.set(key, (ways.get(key) ?? 0) + chance);
        }
        const first = reached.findIndex((one) => one > 1e-7);
        const last = reached.findLastIndex((one) => one > 1e-7);
        for (const [key, chance] of ways) {
          if (chance < 1e-5) continue;
          const after: Pair = key % 2 === 0 ? [sets[0] + 1, sets[1]] : [sets[0], sets[1] + 1];
          const isEnd = Math.max(...after) === target;
          const name = text(after);
          if (!isEnd && !following.has(name)) following.set(name, { sets: after, reached: new Float64Array(size) });
          const into = isEnd ? totals : following.get(name)!.reached;
          const games = key >> 1;
          for (let total = first; total <= last; total++) into[total + games]! += reached[total]! * chance;
        }
      }
      level = following;
    }
    const outcomes: Outcome[] = [];
    totals.forEach((chance, total) => {
      if (chance > 1e-9) outcomes.push([total, 0, chance]);
    });
    return new Results(outcomes);
  }

  stats(): Stats {
    const number = this.#isOver ? undefined : this.#sets.length;
    const stats: Stats = {
      score: text(this.score),
      ...standing(this.#sport, number, this.#breakLeft > 0, this.#event),
      setScore: text(this.#sets.at(-1)!),
      periodScore: text(this.#sets.at(-1)!),
      setCount: this.#rules.target * 2 - 1,
      server: this.#server,
    };
    this.#sets.forEach((pair, index) => (stats[`set${index + 1}Score`] = text(pair)));
    if (this.#rules.hasPoints) stats.gameScore = tennisPoints(this.#points);
    return stats;
  }
}

function merge(outcomes: readonly Outcome[]): Outcome[] {
  const chances = new Map<string, Outcome>();
  for (const [home, away, chance] of outcomes) {
    const key = `${home}:${away}`;
    chances.set(key, [home, away, chance + (chances.get(key)?.[2] ?? 0)]);
  }
  return [...chances.values()];
}

/** "40:A" as the umpire calls it; after deuce only the advantage counts. */
export function tennisPoints([home, away]: Pair): string {
  const names = ['0', '15', '30', '40'];
  if (home >= 3 && away >= 3) return home === away ? '40:40' : home > away ? 'A:40' : '40:A';
  return `${names[home]}:${names[away]}`;
}

/** The chance for a point that wins a game as often as asked. */
function pointFor(game: number): number {
  let low = 0.2;
  let high = 0.8;
  for (let round = 0; round < 30; round++) {
    const middle = (low + high) / 2;
    if (gameChance(0, 0, middle) < game) low = middle;
    else high = middle;
  }
  return (low + high) / 2;
}

/** A race or a season: nobody watches its score, it only ends. Outcome = who comes first and second. */
export class OutrightGame implements Game {
  readonly scoresMade = undefined;
  readonly score: Pair = [0, 0];
  readonly #random: () => number;
  readonly #weights: number[];
  #places: Pair | undefined;

  constructor(field: number, random: () => number) {
    this.#random = random;
    this.#weights = Array.from({ length: field }, () => Math.exp(spread(random) * 0.9));
  }

  get isOver(): boolean {
    return this.#places !== undefined;
  }

  get progress(): number {
    return this.isOver ? 1 : 0;
  }

  play(): Happening {
    if (this.isOver) return 'nothing';
    this.finish();
    return 'end';
  }

  expect(scope: Scope): Distribution | undefined {
    if (scope.of !== 'match') return undefined;
    if (this.#places) return Results.certain(...this.#places);
    const sum = this.#weights.reduce((total, one) => total + one, 0);
    return new Results(
      this.#weights.flatMap((first, i) =>
        this.#weights.flatMap((second, j): Outcome[] =>
          i === j ? [] : [[i, j, (first / sum) * (second / (sum - first))]],
        ),
      ),
    );
  }

  stats(): Stats {
    return {};
  }

  drift(): void {
    const index = Math.floor(this.#random() * this.#weights.length);
    this.#weights[index]! *= 0.95 + this.#random() * 0.1;
  }

  setScore(): void {
    // There is none.
  }

  finish(places?: Pair): void {
    let drawn = this.#random();
    const outcomes = this.expect({ of: 'match' })!.seen('pair');
    const [first, second] = outcomes.find(([, , chance]) => (drawn -= chance) <= 0) ?? outcomes[0]!;
    this.#places ??= places ?? [first, second];
  }
}

export function createGame(sport: SportPlan, strength: number, random: () => number): Game {
  switch (sport.rules.kind) {
    case 'timed':
      return new TimedGame(sport, sport.rules, strength * sport.rules.contrast * 1.6, random);
    case 'sets':
      return new SetGame(sport, sport.rules, strength * sport.rules.contrast, random);
    case 'outright':
      return new OutrightGame(sport.rules.field, random);
  }
}

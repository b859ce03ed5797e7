import type { StatsRecord } from '../../src/records/stats.model.ts';
import { pick } from '../random.ts';
import { countToCome, Counts, type Distribution, type Outcome, Results } from './distribution.ts';
import {
  bounded,
  BREAK_SECONDS,
  type Game,
  type Happening,
  Memo,
  type Pair,
  type PlayEvent,
  type Scope,
  type Side,
  standing,
  sum,
  text,
} from './game.ts';
import type { SportPlan, TimedRules } from './sports.ts';

/** How many corners and how many cards a match has on average. */
const CORNERS = 10;
const CARDS = 4.2;

/** Events between goals, so that the match animation has something to show. */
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

/** A match with a fixed playing time, such as football or basketball. */
export class TimedGame implements Game {
  readonly #sport: SportPlan;
  readonly #rules: TimedRules;
  readonly #random: () => number;
  /**
   * How many times each side is expected to score in the whole match. `#rates` changes during the match, but stays
   * close to these values.
   */
  readonly #base: Pair;
  #rates: Pair;
  #periods: Pair[] = [[0, 0]];
  #order: Side[] = [];
  /** Minutes played in the current period. */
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
      // In 90 minutes there are about ten corners, four yellow cards and, rarely, a red card.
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
    // A goal that is taken back may have been scored in an earlier period. If a period's count falls below 0, the
    // difference is moved to the previous period.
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

  /** The share of a period that is still to be played, 0 to 1. */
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
      case 'halfTimeFullTime':
        return this.#halfTimeFullTime();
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

  /** Each side's chance to win the match, including overtime after a draw. */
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

  #halfTimeFullTime(): Distribution | undefined {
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

  stats(): StatsRecord {
    const { periods, showsMinute, hasSetPieces } = this.#rules;
    const number = this.#periods.length;
    const stats: StatsRecord = {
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

/** Splits the chance of a draw between both sides. `favour` is the home side's share. */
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

/*
 * Plays a match point by point or rally by rally, through games and sets, and forecasts its sets,
 * games and totals from the current state. `play` spends time until the next rally is due, and
 * `#gameWon` carries a win up to the set and the match. The forecasts build on one another: set
 * chances come from the game chance, and match chances and totals from the sets. They are kept in
 * a memo, so code that changes the score or the point chance has to clear it first.
 */
import type { StatsRecord } from '../../src/records/stats.model.ts';
import {
  type Distribution,
  gameChance,
  type Outcome,
  type Race,
  raceDistribution,
  raceWinner,
  Results,
} from './distribution.ts';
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
import type { SetRules, SportPlan } from './sports.ts';

/** A match that is decided by sets, not by the clock. */
export class SetGame implements Game {
  readonly #sport: SportPlan;
  readonly #rules: SetRules;
  readonly #random: () => number;
  /**
   * The starting chance, around which `drift` keeps the current one.
   */
  readonly #base: number;
  /** The home side's chance to win the next point or round. */
  #chance: number;
  /**
   * Games per set, with the latest set last. During a break that is still the finished set,
   * because the next one is added when the break ends.
   */
  #sets: Pair[] = [[0, 0]];
  #points: Pair = [0, 0];
  #server: Side;
  #breakLeft = 0;
  #isOver = false;
  /** Seconds until the next point or round is decided. */
  #rally = 0;
  #event: PlayEvent = { name: 'period' };
  /**
   * Holds forecasts until the next `forget`. A change of state without it would leave old odds in
   * use.
   */
  readonly #memo = new Memo();

  constructor(sport: SportPlan, rules: SetRules, strength: number, random: () => number) {
    this.#sport = sport;
    this.#rules = rules;
    this.#random = random;
    // A strength of 0 means an even 0.5. With a contrast of 0.1, the chance stays between 0.3 and
    // 0.7.
    const game = bounded(0.5 + strength, 0.5 - 2 * rules.contrast, 0.5 + 2 * rules.contrast);
    // The strength describes whole games, so sports with points need it converted into the chance
    // of a single point.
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
    // Stays below 1 until the match is really over, even if it runs longer than usual.
    return Math.min(0.99, (games[0] + games[1]) / this.#usualGames);
  }

  get #usualGames(): number {
    // An estimate for pacing and progress: with 2 sets to win and 6 games a set, 3 × 6 × 1.45 =
    // 26.1.
    return (this.#rules.target * 2 - 1) * this.#rules.games * 1.45;
  }

  #race(set: number): Race {
    const { games, cap, lastSetGames, target } = this.#rules;
    // Only the deciding set can have its own length. With 2 sets to win, that is set 3.
    return set === target * 2 - 1 && lastSetGames ? { to: lastSetGames, cap } : { to: games, cap };
  }

  #won(sets: readonly Pair[]): Pair {
    const score: Pair = [0, 0];
    sets.forEach(([home, away], index) => {
      // An unfinished set has no winner and adds to neither side.
      const winner = raceWinner(this.#race(index + 1), home, away);
      if (winner) score[winner - 1]!++;
    });
    return score;
  }

  /**
   * Decides at most one rally per call, however many seconds are passed.
   */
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
    // Adds to the remainder, so that overshoot shortens the next wait. The factor lies between 0.6
    // and 1.4 and averages 1, which keeps the match near its planned length.
    this.#rally += (this.#rules.seconds / rallies) * (0.6 + this.#random() * 0.8);
    const side: Side = this.#random() < this.#chance ? 1 : 2;
    if (!this.#rules.hasPoints) return this.#gameWon(side);
    this.#points[side - 1]!++;
    this.#event = { name: this.#random() < 0.1 && side === this.#server ? 'ace' : 'point', side };
    // A game needs four points and a lead of two: 4:2 ends it, 4:3 does not.
    if (Math.max(...this.#points) < 4 || Math.abs(this.#points[0] - this.#points[1]) < 2) return 'nothing';
    return this.#gameWon(side);
  }

  #gameWon(side: Side): Happening {
    const set = this.#sets.at(-1)!;
    set[side - 1]!++;
    this.#points = [0, 0];
    // With points, the serve alternates after each game. Without them, the winner of the rally
    // serves next.
    this.#server = this.#rules.hasPoints ? (this.#server === 1 ? 2 : 1) : side;
    this.#event = { name: this.#rules.hasPoints ? 'game' : 'point', side };
    if (!raceWinner(this.#race(this.#sets.length), ...set)) return 'score';
    // The finished set is already part of `score` here, so this sees the decisive set at once.
    if (Math.max(...this.score) === this.#rules.target) {
      this.#isOver = true;
      return 'end';
    }
    this.#breakLeft = BREAK_SECONDS;
    this.#event = { name: 'period' };
    return 'period';
  }

  /** Sets the match's score in sets. The score within each set is invented, even for sets that were already played. */
  setScore(home: number, away: number): void {
    this.#memo.forget();
    const { target } = this.#rules;
    // Both sides cannot reach the target: 2:2 with a target of 2 becomes 2:1.
    const wanted: Pair = [bounded(home, 0, target), bounded(away, 0, home >= target ? target - 1 : target)];
    const sets: Pair[] = [];
    const rest: Pair = [...wanted];
    while (rest[0] + rest[1] > 0) {
      // The match's winner must win its last set, so the loser's sets come first.
      const side: Side = rest[1] === 0 || (rest[0] > 0 && wanted[0] < wanted[1]) ? 1 : 2;
      const { to } = this.#race(sets.length + 1);
      // Varies the loser's score by set: in a race to 6, the first three sets end with 4, 3 and 2.
      const loser = Math.max(0, to - 2 - (sets.length % 3));
      sets.push(side === 1 ? [to, loser] : [loser, to]);
      rest[side - 1]!--;
    }
    this.#isOver = Math.max(...wanted) === target;
    // Play goes on in the last set of the list, so an undecided match needs an empty one.
    if (!this.#isOver) sets.push([0, 0]);
    this.#sets = sets;
    this.#points = [0, 0];
    this.#breakLeft = 0;
    this.#event = { name: 'period' };
  }

  finish(score?: Pair): void {
    if (score) this.setScore(...score);
    // A call decides one rally or shortens a break, so the loop runs until the last set is won.
    while (!this.#isOver) this.play(60);
  }

  drift(): void {
    this.#memo.forget();
    const room = this.#rules.contrast / (this.#rules.hasPoints ? 4 : 2);
    // One drift moves the chance by at most 15% of the room, and the bounds stop many drifts from
    // carrying it far from its base.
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

  /**
   * The possible results of a set, in games or points. For a set that may not take place, the forecast assumes that it
   * will.
   */
  #expectSet(number: number): Distribution {
    const set = this.#sets[number - 1];
    // A set that was not needed in a finished match has no possible results.
    if (!set && this.#isOver) return new Results([]);
    const isCurrent = number === this.#sets.length;
    // The game in progress counts its points so far, while later games start from 0:0.
    const next = isCurrent && this.#rules.hasPoints ? gameChance(...this.#points, this.#chance) : this.#gameChance;
    const race = this.#race(number);
    // Sets that have not begun share an entry if they have the same length, as their forecast is
    // the same. A started set depends on its own score and gets its own key.
    return this.#memo.once(set ? `set ${number}` : `race to ${race.to}`, () =>
      raceDistribution(race, ...(set ?? [0, 0]), this.#gameChance, next),
    );
  }

  #setChance(number: number): number {
    let chance = 0;
    // A positive difference means that the home side wins the set.
    for (const [difference, , part] of this.#expectSet(number).seen('difference')) if (difference > 0) chance += part;
    return chance;
  }

  /** How many sets each side has won, not counting the latest set. */
  get #before(): Pair {
    // The latest set enters the forecasts through `#expectSet`, even when it is finished and the
    // break is running. Including it here would count it twice.
    return this.#won(this.#sets.slice(0, -1));
  }

  #expectSets(): Distribution {
    if (this.#isOver) return Results.certain(...this.score);
    const { target } = this.#rules;
    const outcomes: Outcome[] = [];
    // Follows both outcomes of each next set until one side reaches the target. With a set chance
    // of 0.6 and 2 sets to win, 2:0 gets 0.36, and 2:1 is reached along two paths of 0.144, which
    // `merge` joins to 0.288.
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

  /** The possible total numbers of games or points in the match. */
  #expectGames(): Distribution {
    const played = sum(this.#sets.slice(0, -1));
    const { target } = this.#rules;
    if (this.#isOver) return Results.certain(sum(this.#sets)[0] + sum(this.#sets)[1], 0);
    // An upper bound for the total. With nothing played, 2 sets to win and a cap of 7, it is 3 × 7
    // × 2 = 42.
    const size = played[0] + played[1] + (target * 2 - 1) * this.#rules.cap * 2;
    const totals = new Float64Array(size);
    const start = new Float64Array(size);
    start[played[0] + played[1]] = 1;
    // Maps each set score to the chances of the totals reached so far. Paths that arrive at the
    // same set score share an array, which keeps the work small.
    let level = new Map([[text(this.#before), { sets: this.#before, reached: start }]]);
    while (level.size > 0) {
      const following: typeof level = new Map();
      for (const { sets, reached } of level.values()) {
        const ways = new Map<number, number>();
        for (const [home, away, chance] of this.#expectSet(sets[0] + sets[1] + 1).seen('pair')) {
          // Packs total and winner into one number: 6:4 becomes 20 and 4:6 becomes 21. Shifting
          // right by one gives 10 games for both.
          const key = (home + away) * 2 + (home > away ? 0 : 1);
          ways.set(key, (ways.get(key) ?? 0) + chance);
        }
        const first = reached.findIndex((one) => one > 1e-7);
        const last = reached.findLastIndex((one) => one > 1e-7);
        for (const [key, chance] of ways) {
          // Drops very unlikely sets to save time, at the cost of a tiny part of the total chance.
          if (chance < 1e-5) continue;
          const after: Pair = key % 2 === 0 ? [sets[0] + 1, sets[1]] : [sets[0], sets[1] + 1];
          const isEnd = Math.max(...after) === target;
          const name = text(after);
          if (!isEnd && !following.has(name)) following.set(name, { sets: after, reached: new Float64Array(size) });
          const into = isEnd ? totals : following.get(name)!.reached;
          const games = key >> 1;
          // Shifts the totals by this set's games. A total of 10 with chance 0.3 and a set of 9
          // games with chance 0.2 add 0.06 to total 19.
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

  stats(): StatsRecord {
    // A finished match has no current period.
    const number = this.#isOver ? undefined : this.#sets.length;
    const stats: StatsRecord = {
      score: text(this.score),
      ...standing(this.#sport, number, this.#breakLeft > 0, this.#event),
      setScore: text(this.#sets.at(-1)!),
      periodScore: text(this.#sets.at(-1)!),
      setCount: this.#rules.target * 2 - 1,
      server: this.#server,
    };
    // Creates one field per set, such as `set1Score`, including the set in progress.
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

/** The score of a tennis game, such as "30:15" or "40:A". */
export function tennisPoints([home, away]: Pair): string {
  const names = ['0', '15', '30', '40'];
  // From three points each, only the difference counts, so 4:4 reads 40:40 and 5:4 reads A:40.
  if (home >= 3 && away >= 3) return home === away ? '40:40' : home > away ? 'A:40' : '40:A';
  return `${names[home]}:${names[away]}`;
}

/** Converts a side's chance to win a tennis game into its chance to win a point. */
function pointFor(game: number): number {
  // Halves the interval 30 times, which leaves it narrower than a billionth. This works because
  // the game chance rises with the point chance; the result stays between 0.2 and 0.8.
  let low = 0.2;
  let high = 0.8;
  for (let round = 0; round < 30; round++) {
    const middle = (low + high) / 2;
    if (gameChance(0, 0, middle) < game) low = middle;
    else high = middle;
  }
  return (low + high) / 2;
}

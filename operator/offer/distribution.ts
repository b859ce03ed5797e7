/**
 * What decides a market: the numbers of both sides (`pair`, for example 2-1 in goals), their difference, their total,
 * or the number of only one side.
 */
export type View = 'pair' | 'difference' | 'total' | 'home' | 'away';

export type Outcome = readonly [home: number, away: number, chance: number];

const VIEWS: Record<Exclude<View, 'pair'>, (home: number, away: number) => number> = {
  difference: (home, away) => home - away,
  total: (home, away) => home + away,
  home: (home) => home,
  away: (_home, away) => away,
};

/** The results that are still possible, with their probabilities. At the end, only the actual result is left. */
export interface Distribution {
  /**
   * The possible results as a market sees them. For a market on the total, 2-1 and 1-2 merge into one outcome: 3, with
   * the sum of their probabilities.
   */
  seen(view: View): readonly Outcome[];
}

export class Results implements Distribution {
  readonly #pairs: readonly Outcome[];
  readonly #views = new Map<View, readonly Outcome[]>();

  constructor(pairs: readonly Outcome[]) {
    this.#pairs = pairs;
  }

  static certain(home: number, away: number): Results {
    return new Results([[home, away, 1]]);
  }

  seen(view: View): readonly Outcome[] {
    if (view === 'pair') return this.#pairs;
    let merged = this.#views.get(view);
    if (!merged) {
      const chances = new Map<number, number>();
      for (const [home, away, chance] of this.#pairs) {
        const value = VIEWS[view](home, away);
        chances.set(value, (chances.get(value) ?? 0) + chance);
      }
      merged = [...chances].map(([value, chance]) => [value, 0, chance] as const);
      this.#views.set(view, merged);
    }
    return merged;
  }
}

/** The distribution of one side's final count: `chances[i]` is the probability of `from + i` goals or points. */
interface Count {
  from: number;
  chances: number[];
}

/**
 * The possible results in sports such as football. The simulation assumes that one side's goals don't influence the
 * other side's.
 */
export class Counts implements Distribution {
  readonly #home: Count;
  readonly #away: Count;
  readonly #views = new Map<View, readonly Outcome[]>();

  constructor(home: Count, away: Count) {
    this.#home = home;
    this.#away = away;
  }

  seen(view: View): readonly Outcome[] {
    let outcomes = this.#views.get(view);
    if (!outcomes) this.#views.set(view, (outcomes = this.#look(view)));
    return outcomes;
  }

  #look(view: View): readonly Outcome[] {
    const home = this.#home;
    const away = this.#away;
    if (view === 'home') return home.chances.map((chance, index) => [home.from + index, 0, chance]);
    if (view === 'away') return away.chances.map((chance, index) => [away.from + index, 0, chance]);
    if (view === 'pair') {
      return home.chances.flatMap((one, i) =>
        away.chances.map((other, j) => [home.from + i, away.from + j, one * other] as const),
      );
    }
    const shift = view === 'total' ? 0 : away.chances.length - 1;
    const sums = new Array<number>(home.chances.length + away.chances.length - 1).fill(0);
    for (let i = 0; i < home.chances.length; i++) {
      for (let j = 0; j < away.chances.length; j++) {
        sums[view === 'total' ? i + j : i - j + shift]! += home.chances[i]! * away.chances[j]!;
      }
    }
    const from = view === 'total' ? home.from + away.from : home.from - away.from - shift;
    return sums.map((chance, index) => [from + index, 0, chance]);
  }
}

/**
 * Calculates how likely each final number of goals is. The formula is called Panjer's recursion and also works for
 * points, corners and cards.
 */
export function countToCome(made: number, expectedEvents: number, pointsPerEvent: readonly number[] = [1]): Count {
  if (expectedEvents <= 0) return { from: made, chances: [1] };
  const chances = [Math.exp(-expectedEvents)];
  let sum = chances[0]!;
  for (let total = 1; total < 400 && sum < 1 - 1e-10; total++) {
    let chance = 0;
    for (const one of pointsPerEvent) chance += one * (chances[total - one] ?? 0);
    chance *= expectedEvents / (total * pointsPerEvent.length);
    chances.push(chance);
    sum += chance;
  }
  return { from: made, chances };
}

export interface Race {
  /** Games or points needed to win a set with a lead of two. At `cap`, a lead of one is enough. */
  to: number;
  cap: number;
}

export function raceWinner({ to, cap }: Race, home: number, away: number): 1 | 2 | undefined {
  if (home >= cap || (home >= to && home - away >= 2)) return 1;
  if (away >= cap || (away >= to && away - home >= 2)) return 2;
  return undefined;
}

/**
 * The probabilities of all final scores of a set, starting from its current score. `chance` is the home side's chance
 * to win a game. `next` is the home side's chance to win the current game, in which some points may already have been
 * played.
 */
export function raceDistribution(race: Race, home: number, away: number, chance: number, next = chance): Distribution {
  if (raceWinner(race, home, away)) return Results.certain(home, away);
  const finals: Outcome[] = [];
  const width = race.cap + 1;
  const reached = new Float64Array(width * width);
  reached[home * width + away] = 1;
  // Every score follows from a lower score, so a single pass in ascending order is enough.
  for (let h = home; h < race.cap; h++) {
    for (let a = away; a < race.cap; a++) {
      const part = reached[h * width + a]!;
      if (part < 1e-12) continue;
      const step = h === home && a === away ? next : chance;
      const won = part * step;
      const lost = part - won;
      if (raceWinner(race, h + 1, a)) finals.push([h + 1, a, won]);
      else reached[(h + 1) * width + a]! += won;
      if (raceWinner(race, h, a + 1)) finals.push([h, a + 1, lost]);
      else reached[h * width + a + 1]! += lost;
    }
  }
  return new Results(finals);
}

/** The home side's chance to win a tennis game at the given score. `point` is its chance to win a point. */
export function gameChance(home: number, away: number, point: number): number {
  if (home >= 4 && home - away >= 2) return 1;
  if (away >= 4 && away - home >= 2) return 0;
  if (home >= 3 && away >= 3) {
    const deuce = point ** 2 / (point ** 2 + (1 - point) ** 2);
    if (home === away) return deuce;
    return home > away ? point + (1 - point) * deuce : point * deuce;
  }
  return point * gameChance(home + 1, away, point) + (1 - point) * gameChance(home, away + 1, point);
}

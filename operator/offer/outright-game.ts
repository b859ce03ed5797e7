/*
 * Draws the first two places of a field from random weights and gives the chances of every ordered
 * pair until then. `finish` draws from the distribution that `expect` offers, so results follow
 * the same chances as the odds.
 */
import type { StatsRecord } from '../../src/records/stats.model.ts';
import { spread } from '../random.ts';
import { type Distribution, type Outcome, Results } from './distribution.ts';
import type { Game, Happening, Pair, Scope } from './game.ts';

/** A race or a season. It has no score, only a result: who comes first and who comes second. */
export class OutrightGame implements Game {
  readonly scoresMade = undefined;
  readonly score: Pair = [0, 0];
  readonly #random: () => number;
  /**
   * Relative strengths; just their ratios matter. The exponential keeps them above zero.
   */
  readonly #weights: number[];
  /**
   * Indexes of the first and second in the field, undefined until decided.
   */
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
    // Second place is drawn among the rest. With weights 2, 1, 1, the pair (0, 1) gets 2/4 × 1/2 =
    // 0.25.
    return new Results(
      this.#weights.flatMap((first, i) =>
        this.#weights.flatMap((second, j): Outcome[] =>
          i === j ? [] : [[i, j, (first / sum) * (second / (sum - first))]],
        ),
      ),
    );
  }

  stats(): StatsRecord {
    return {};
  }

  drift(): void {
    const index = Math.floor(this.#random() * this.#weights.length);
    this.#weights[index]! *= 0.95 + this.#random() * 0.1;
  }

  setScore(): void {
    // There is no score to set.
  }

  finish(places?: Pair): void {
    // Drawn even when places are given, so later draws stay the same.
    let drawn = this.#random();
    const outcomes = this.expect({ of: 'match' })!.seen('pair');
    // Subtracts chances until the draw is used up; the fallback covers rounding.
    const [first, second] = outcomes.find(([, , chance]) => (drawn -= chance) <= 0) ?? outcomes[0]!;
    this.#places ??= places ?? [first, second];
  }
}

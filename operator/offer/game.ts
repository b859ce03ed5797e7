import { statsConfig } from '../../src/records/sport-periods.ts';
import type { StatsRecord } from '../../src/records/stats.model.ts';
import type { Distribution } from './distribution.ts';
import type { SportPlan } from './sports.ts';

export type Pair = [home: number, away: number];
export type Side = 1 | 2;

/** What a market counts: goals, sets, corners … Periods and scores are numbered from 1. */
export type Scope =
  | { of: 'match' } // goals, or sets won
  | { of: 'overtime' } // goals with the overtime
  | { of: 'period'; number: number } // goals, or games of a set
  | { of: 'points' } // games or points of all sets
  | { of: 'score'; number: number } // who makes the goal of this number: 1:0, 0:1, or 0:0 for nobody
  | { of: 'course' } // who leads at half-time, then at the end: 1 = home, 2 = away, 0 = nobody
  | { of: 'corners' }
  | { of: 'cards' };

/** What a step of play brought: enough to say whether markets must pause. */
export type Happening = 'nothing' | 'score' | 'period' | 'end';

/** One match under way: its score, its clock and what may still come. */
export interface Game {
  readonly isOver: boolean;
  /** Share of the match that has been played, 0 to 1. */
  readonly progress: number;
  readonly score: Pair;
  /** Plays on for so many seconds of the machine's clock. */
  play(seconds: number): Happening;
  /**
   * The possible results of what a market counts, such as goals or corners. Undefined when the sport doesn't count
   * that.
   */
  expect(scope: Scope): Distribution | undefined;
  stats(): StatsRecord;
  /** Changes the strength of both sides a little, and with it the odds. */
  drift(): void;
  setScore(home: number, away: number): void;
  /** Ends the match at once, with this score if one is given. */
  finish(score?: Pair): void;
  /** Goals made so far, for the bets on the next goal; undefined in sports without such bets. */
  readonly scoresMade: number | undefined;
}

export const text = ([home, away]: Pair): string => `${home}:${away}`;
export const sum = (pairs: readonly Pair[]): Pair => [
  pairs.reduce((total, [home]) => total + home, 0),
  pairs.reduce((total, [, away]) => total + away, 0),
];
export const bounded = (value: number, low: number, high: number): number => Math.min(high, Math.max(low, value));

export const BREAK_SECONDS = 15;

export interface PlayEvent {
  name: string;
  side?: Side;
}

/**
 * The period and the latest event, as a match's statistics show them. `number` is the period's; without one the match
 * is over.
 */
export function standing(
  { label, sportKind }: SportPlan,
  number: number | undefined,
  isBreak: boolean,
  { name, side }: PlayEvent,
): StatsRecord {
  const eventType = number === undefined ? 'period' : name;
  // A match's statistics number its periods in two ways: when a period starts or ends, the breaks are counted, too.
  const withBreaks =
    number === undefined ? statsConfig[label]?.periodFinishPeriod : (number - 1) * 2 + (isBreak ? 1 : 0);
  return {
    eventType,
    period: eventType === 'period' ? withBreaks : number,
    // The end of a match belongs to neither side, whoever made the last score.
    ...(side && eventType === name ? { side } : {}),
    ...(sportKind ? { sportKind } : {}),
  };
}

/** Keeps a game's chances until its state changes: every market asks for them, and they take a while to work out. */
export class Memo {
  readonly #known = new Map<string, Distribution | undefined>();

  forget(): void {
    if (this.#known.size > 0) this.#known.clear();
  }

  once<Found extends Distribution | undefined>(key: string, find: () => Found): Found {
    if (!this.#known.has(key)) this.#known.set(key, find());
    return this.#known.get(key) as Found;
  }
}

import { statsConfig } from '../../src/records/sport-periods.ts';
import type { StatsRecord } from '../../src/records/stats.model.ts';
import type { Distribution } from './distribution.ts';
import type { SportPlan } from './sports.ts';

export type Pair = [home: number, away: number];
export type Side = 1 | 2;

/** What a market is about, such as the goals of one period. The first period has the number 1, not 0. */
export type Scope =
  | { of: 'match' } // the final score without overtime, in goals or sets
  | { of: 'overtime' } // goals including overtime
  | { of: 'period'; number: number } // goals in one period, or games in one set
  | { of: 'points' } // the total of points, or in tennis the total of games
  | { of: 'score'; number: number } // who scores goal `number`, written as 1:0 (home), 0:1 (away) or 0:0 (nobody)
  | { of: 'halfTimeFullTime' } // the leader at half-time and the winner: 1 = home, 2 = away, 0 = draw
  | { of: 'corners' }
  | { of: 'cards' };

/** The most important thing that happened in one step of the simulation. */
export type Happening = 'nothing' | 'score' | 'period' | 'end';

/** The simulation of one match. It also forecasts the result. */
export interface Game {
  readonly isOver: boolean;
  /** Share of the match that has been played, 0 to 1. */
  readonly progress: number;
  readonly score: Pair;
  /**
   * Simulates the match for this many real seconds. The match clock runs faster: 90 minutes of football take only about
   * ten real minutes.
   */
  play(seconds: number): Happening;
  /**
   * The possible results for this scope with their probabilities. Undefined if the scope doesn't exist in this sport,
   * such as corners in tennis.
   */
  expect(scope: Scope): Distribution | undefined;
  stats(): StatsRecord;
  /** Changes the strength of both sides a little, and with it the odds. */
  drift(): void;
  setScore(home: number, away: number): void;
  /** Ends the match immediately, with this score if one is given. */
  finish(score?: Pair): void;
  /** Number of goals so far. Undefined in sports without bets on the next goal. */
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
 * The period and the latest event, in the format of a match's statistics. `number` is the current period, or undefined
 * if the match is over.
 */
export function standing(
  { label, sportKind }: SportPlan,
  number: number | undefined,
  isBreak: boolean,
  { name: lastEvent, side }: PlayEvent,
): StatsRecord {
  const eventType = number === undefined ? 'period' : lastEvent;
  // In "period" events, periods and breaks are numbered together. In football, 0 is the first half, 1 is half-time and
  // 2 is the second half.
  const withBreaks =
    number === undefined ? statsConfig[label]?.periodFinishPeriod : (number - 1) * 2 + (isBreak ? 1 : 0);
  return {
    eventType,
    period: eventType === 'period' ? withBreaks : number,
    ...(side && eventType === lastEvent ? { side } : {}),
    ...(sportKind ? { sportKind } : {}),
  };
}

/** Caches a game's forecasts until its state changes. They are slow to calculate, and every market needs them. */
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

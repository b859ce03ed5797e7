/*
 * Plays simulated matches from fixed seeds and compares how they end with what the same games
 * forecast partway through, both for home wins and for totals. Further cases set a score by hand,
 * take a goal back and finish a match early, then check the resulting statistics or forecasts. The
 * last one checks how tennis points are written.
 */
import { describe, expect, it } from 'vitest';
import { Stats } from '../../src/records/stats.model.ts';
import { seededRandom, spread } from '../random.ts';
import { createGame } from './create-game.ts';
import type { Scope } from './game.ts';
import { tennisPoints } from './set-game.ts';
import { sports } from './sports.ts';

const played = sports.filter(({ rules }) => rules.kind !== 'outright');

describe('a game', () => {
  // Odds are calculated from the forecast. If matches ended differently on average, some bets would always make a
  // profit.
  it.each(played)('of $label ends, on average, as forecast', (sport) => {
    const matches = 400;
    let forecast = 0;
    let variance = 0;
    let won = 0;
    let totalForecast = 0;
    let total = 0;
    for (let seed = 1; seed <= matches; seed++) {
      const random = seededRandom(seed);
      const game = createGame(sport, spread(random), random);
      // In set sports the match score counts sets, so the totals are compared in points there.
      const sum: Scope = sport.rules.kind === 'sets' ? { of: 'points' } : { of: 'match' };
      for (let second = 0; game.progress < 0.3 && !game.isOver; second++) game.play(1);
      const ahead = game
        .expect({ of: 'match' })!
        .seen('difference')
        .reduce((chance, [difference, , part]) => chance + (difference > 0 ? part : 0), 0);
      forecast += ahead;
      // A home win with probability p has the variance p * (1 - p), and the variances of separate
      // matches add up. At 0.5 per match, 400 matches give 100.
      variance += ahead * (1 - ahead);
      totalForecast += game
        .expect(sum)!
        .seen('total')
        .reduce((mean, [value, , part]) => mean + value * part, 0);
      while (!game.isOver) game.play(1);
      // A finished game has one possible result left, so the first entry must have probability 1
      // and holds the final score.
      const [home, away, chance] = game.expect({ of: 'match' })!.seen('pair')[0]!;
      expect(chance).toBe(1);
      if (home > away) won++;
      total += game.expect(sum)!.seen('total')[0]![0];
    }
    // With a variance of 100 the standard deviation is 10, so the home wins may miss the forecast
    // by less than 35.
    expect(Math.abs(won - forecast)).toBeLessThan(3.5 * Math.sqrt(variance));
    expect(total / totalForecast).toBeCloseTo(1, 1);
  });

  it.each(played)('of $label can be given a score and be ended', (sport) => {
    const game = createGame(sport, 0, seededRandom(3));
    for (let second = 0; second < 120; second++) game.play(1);
    game.setScore(1, 0);
    expect(game.stats().score).toBe('1:0');
    const target = sport.rules.kind === 'sets' ? sport.rules.target : 2;
    game.finish([target, 1]);
    expect(game.isOver).toBe(true);
    const stats = new Stats(game.stats());
    stats.getPeriodDependedData(sport.label);
    expect([stats.score, stats.extraInfo]).toEqual([`${target}:1`, 'finished']);
  });

  it('takes a goal back, also for the bets on the next goal', () => {
    const game = createGame(sports[0]!, 0, seededRandom(5));
    game.setScore(2, 1);
    game.setScore(1, 1);
    expect(game.scoresMade).toBe(2);
    // At 1:1, goal 2 is already settled, here as an away goal.
    expect(game.expect({ of: 'score', number: 2 })!.seen('pair')).toEqual([[0, 1, 1]]);
  });
});

it.each([
  [[0, 0], '0:0'],
  [[2, 3], '30:40'],
  [[3, 3], '40:40'],
  [[6, 5], 'A:40'],
] as [[number, number], string][])('calls tennis points %j "%s"', (points, text) => {
  expect(tennisPoints(points)).toBe(text);
});

import type { Game } from './game.ts';
import { OutrightGame } from './outright-game.ts';
import { SetGame } from './set-game.ts';
import type { SportPlan } from './sports.ts';
import { TimedGame } from './timed-game.ts';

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

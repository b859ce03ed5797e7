import type { ResultMatch, ResultSelection } from '../../src/records/results.model.ts';
import { pick, seededRandom } from '../random.ts';
import { clubNames } from './names.ts';

export const VIRTUAL_SPORT = { id: 9_001, name: 'Wirtualna piłka nożna', label: 'e-football', type: 'virtual' };

/**
 * Time between two virtual matches. Each match's teams and result are derived from its time, so nothing has to be
 * stored.
 */
const EVERY = 5 * 60_000;
const KEPT = 150;

interface Drawn {
  home: string;
  away: string;
  goals: [number, number];
}

function draw(number: number): Drawn {
  const random = seededRandom(number);
  const names = clubNames('poland', 'football', 2);
  const home = pick(random, names);
  const away = pick(
    random,
    names.filter((name) => name !== home),
  );
  return { home, away, goals: [Math.floor(random() * 4), Math.floor(random() * 3.4)] };
}

const lastDrawn = (now: number): number => Math.floor(now / EVERY) - 1;

export function virtualMatches(now: number): ResultMatch[] {
  const last = lastDrawn(now);
  return Array.from({ length: KEPT }, (_, index) => {
    const { home, away } = draw(last - index);
    return { id: last - index, name: `${home} - ${away}`, date: new Date((last - index) * EVERY).toISOString() };
  });
}

export function virtualSelections(now: number, id: number): ResultSelection[] {
  if (id > lastDrawn(now)) return [];
  const { home, away, goals } = draw(id);
  const updated = new Date(id * EVERY + EVERY).toISOString();
  const difference = goals[0] - goals[1];
  const row = (marketName: string, name: string, isWon: boolean) => ({
    marketName,
    name,
    updated,
    result: isWon ? 'Wygrany' : 'Przegrany',
  });
  return [
    row('Zwycięzca meczu (1x2)', home, difference > 0),
    row('Zwycięzca meczu (1x2)', 'Remis', difference === 0),
    row('Zwycięzca meczu (1x2)', away, difference < 0),
    row('Suma goli', 'Powyżej 2.5', goals[0] + goals[1] > 2),
    row('Suma goli', 'Poniżej 2.5', goals[0] + goals[1] < 3),
  ];
}

/** What sports call their playing periods. */
const PERIODS: Record<string, readonly string[]> = {
  połowa: ['football', 'handball', 'rugby-union', 'rugby-league', 'e-football'],
  set: ['tennis', 'volleyball', 'badminton', 'beach-volleyball', 'table-tennis'],
  tercja: ['ice-hockey'],
  kwarta: ['basketball', 'american-football', 'water-polo', 'e-basketball'],
  inning: ['baseball', 'cricket'],
  leg: ['darts'],
  frejm: ['snooker'],
  runda: ['boxing'],
  mapa: ['counter-strike-go', 'league-of-legends', 'dota-2', 'starcraft-2', 'heroes-of-the-storm', 'overwatch'],
};
const EXTRA_TIMES: Record<string, readonly string[]> = {
  dogrywka: [
    ...['football', 'e-football', 'ice-hockey', 'basketball', 'american-football', 'e-basketball'],
    ...['counter-strike-go', 'league-of-legends', 'dota-2', 'starcraft-2', 'heroes-of-the-storm', 'overwatch'],
  ],
  'złoty set': ['volleyball'],
  'dodatkowy inning': ['baseball'],
};
const WITH_QUARTERS = ['basketball', 'american-football'];
/** The break after the second quarter, when breaks are counted too. */
const HALF_TIME = 3;

const wordOf = (words: Record<string, readonly string[]>, sport = ''): string =>
  Object.entries(words).find(([, sports]) => sports.includes(sport))?.[0] ?? '';

/** Sports without a word of their own get none. */
export const periodWord = (sport: string | undefined): string => wordOf(PERIODS, sport);
export const extraTimeWord = (sport: string): string => wordOf(EXTRA_TIMES, sport);

/** The break that a match is in. */
export function breakWord(sport: string, period: number | undefined): string {
  const isHalfTime = WITH_QUARTERS.includes(sport) && period === HALF_TIME;
  return isHalfTime || PERIODS['połowa']!.includes(sport) ? 'połowa' : 'Przerwa';
}

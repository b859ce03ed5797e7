/** What the period numbers of a match mean in one sport. Where a field is missing, no number has that meaning. */
interface PeriodRow {
  /** How many regular periods the sport has: halves, quarters, sets, maps … */
  maxNormalPeriod?: number;
  /** The period number that says that the match is over, where only playing periods are counted. */
  finishPeriod?: number;
  /**
   * Subtracted from the period numbers of extra time, so that its periods count from 1. If 0, they are shown without a
   * number.
   */
  overTimePeriods?: number;
  /** The period number that says that the match is over, where breaks are counted, too. */
  periodFinishPeriod?: number;
  /** The period number for the end of extra time, where a draw leads to penalties. */
  periodOverTimeSecondEndPeriod?: number;
  /** Value of `sportKind` in the statistics of this sport's matches. */
  sportKind?: number;
}

/** What the numbers of periods mean in each sport, by the sport's label. */
export const statsConfig: Readonly<Partial<Record<string, PeriodRow>>> = {
  football: {
    maxNormalPeriod: 2,
    finishPeriod: 5,
    overTimePeriods: 2,
    periodFinishPeriod: 9,
    periodOverTimeSecondEndPeriod: 7,
  },
  tennis: { maxNormalPeriod: 5, finishPeriod: 6, overTimePeriods: 0, periodFinishPeriod: 11 },
  volleyball: { maxNormalPeriod: 5, finishPeriod: 6, overTimePeriods: 0, periodFinishPeriod: 11, sportKind: 5 },
  'ice-hockey': {
    maxNormalPeriod: 3,
    finishPeriod: 5,
    overTimePeriods: 0,
    periodFinishPeriod: 9,
    periodOverTimeSecondEndPeriod: 7,
  },
  basketball: { maxNormalPeriod: 4, finishPeriod: 6, overTimePeriods: 0, periodFinishPeriod: 11, sportKind: 3 },
  'american-football': { maxNormalPeriod: 4, finishPeriod: 6, overTimePeriods: 0, periodFinishPeriod: 10 },
  badminton: { maxNormalPeriod: 3, finishPeriod: 4, overTimePeriods: 0, periodFinishPeriod: 7 },
  baseball: { maxNormalPeriod: 9, finishPeriod: 10, overTimePeriods: 0, periodFinishPeriod: 19 },
  cricket: { maxNormalPeriod: 4, finishPeriod: 5, overTimePeriods: 0, periodFinishPeriod: 9 },
  'beach-volleyball': { maxNormalPeriod: 3, finishPeriod: 4, overTimePeriods: 0, periodFinishPeriod: 7 },
  darts: { maxNormalPeriod: 9, finishPeriod: 10, overTimePeriods: 0, periodFinishPeriod: 19 },
  handball: { maxNormalPeriod: 2, finishPeriod: 4, overTimePeriods: 0, periodFinishPeriod: 8 },
  'rugby-league': { maxNormalPeriod: 2, finishPeriod: 3, overTimePeriods: 0, periodFinishPeriod: 9 },
  'rugby-union': { maxNormalPeriod: 2, finishPeriod: 3, overTimePeriods: 0, periodFinishPeriod: 9 },
  snooker: { maxNormalPeriod: 7, finishPeriod: 8, overTimePeriods: 0, periodFinishPeriod: 15 },
  'table-tennis': { maxNormalPeriod: 7, finishPeriod: 8, overTimePeriods: 0, periodFinishPeriod: 15 },
  'water-polo': { maxNormalPeriod: 4, finishPeriod: 6, overTimePeriods: 0, periodFinishPeriod: 11 },
  'e-football': { maxNormalPeriod: 2, finishPeriod: 5, overTimePeriods: 0, periodFinishPeriod: 9 },
  'e-basketball': { maxNormalPeriod: 4, finishPeriod: 6, overTimePeriods: 0, periodFinishPeriod: 11 },
  boxing: { maxNormalPeriod: 12, periodFinishPeriod: 13 },
  'counter-strike-go': { maxNormalPeriod: 5, finishPeriod: 7, overTimePeriods: 0, periodFinishPeriod: 13 },
  'league-of-legends': { maxNormalPeriod: 5, finishPeriod: 7, overTimePeriods: 0, periodFinishPeriod: 13 },
  'dota-2': { maxNormalPeriod: 5, finishPeriod: 7, overTimePeriods: 0, periodFinishPeriod: 13 },
  'starcraft-2': { maxNormalPeriod: 5, finishPeriod: 7, overTimePeriods: 0, periodFinishPeriod: 13 },
  'heroes-of-the-storm': { maxNormalPeriod: 7, finishPeriod: 9, overTimePeriods: 0, periodFinishPeriod: 15 },
  overwatch: { maxNormalPeriod: 7, finishPeriod: 9, overTimePeriods: 0, periodFinishPeriod: 15 },
};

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
/** Number of half-time, the break after the second quarter, where quarters and breaks are counted together from 0. */
const HALF_TIME = 3;

const wordOf = (words: Record<string, readonly string[]>, sport = ''): string =>
  Object.entries(words).find(([, sports]) => sports.includes(sport))?.[0] ?? '';

/** What a sport calls its periods; an empty text for sports without a word of their own. */
export const periodWord = (sport: string | undefined): string => wordOf(PERIODS, sport);
export const extraTimeWord = (sport: string): string => wordOf(EXTRA_TIMES, sport);

/** The word for the break that a match is in. */
export function breakWord(sport: string, period: number | undefined): string {
  const isHalfTime = WITH_QUARTERS.includes(sport) && period === HALF_TIME;
  return isHalfTime || PERIODS['połowa']!.includes(sport) ? 'połowa' : 'Przerwa';
}

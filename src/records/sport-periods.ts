interface PeriodRow {
  /** Number of regular periods in a match, such as 2 halves or 4 quarters. */
  maxNormalPeriod?: number;
  /**
   * Period number that means "the match is over". Statistics with the `eventType` "period" use `periodFinishPeriod`
   * instead.
   */
  finishPeriod?: number;
  /**
   * Subtracted from period numbers in extra time, so that they start at 1. If 0, extra time is shown without a number.
   */
  overTimePeriods?: number;
  /**
   * Period number that means "the match is over" in statistics with the `eventType` "period". Such statistics count
   * breaks as periods, so the number is higher than `finishPeriod`.
   */
  periodFinishPeriod?: number;
  /** Period number that means "extra time is over". If the score is a draw, penalties follow. */
  periodOverTimeSecondEndPeriod?: number;
  /** Value of `sportKind` in the statistics of this sport's matches. */
  sportKind?: number;
}

/** The meaning of period numbers in each sport. The keys are the sports' labels. */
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

/** Polish words for a period, each with the sports that use it. */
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
/** Period number of half-time in sports with quarters. Quarters and breaks are numbered together, starting at 0. */
const HALF_TIME = 3;

const wordOf = (words: Record<string, readonly string[]>, sport = ''): string =>
  Object.entries(words).find(([, sports]) => sports.includes(sport))?.[0] ?? '';

/** Returns the sport's Polish word for a period, or an empty text if there is none. */
export const periodWord = (sport: string | undefined): string => wordOf(PERIODS, sport);
export const extraTimeWord = (sport: string): string => wordOf(EXTRA_TIMES, sport);

/** Returns the Polish word for the current break. */
export function breakWord(sport: string, period: number | undefined): string {
  const isHalfTime = WITH_QUARTERS.includes(sport) && period === HALF_TIME;
  return isHalfTime || PERIODS['połowa']!.includes(sport) ? 'połowa' : 'Przerwa';
}

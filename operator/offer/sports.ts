/**
 * Rules of a sport that is played by the clock. `seconds` is how long a match really takes on this server: about ten
 * minutes in every sport.
 */
export interface TimedRules {
  kind: 'timed';
  periods: number;
  /** Length of a period in minutes, by the match's own clock. */
  minutes: number;
  /** Average number of goals or points that one side scores in a match. */
  average: number;
  /**
   * Possible values of one score, such as 1, 2 or 3 points in basketball. A value that is listed several times occurs
   * more often.
   */
  worth: number[];
  /** Minutes of overtime after a draw. Undefined if a match may end in a draw. */
  overtime?: number;
  /** Whether the clock shows the minute of the match. If false, it shows the time left in the period. */
  showsMinute: boolean;
  /** How much the sides differ in strength. A higher value makes matches more one-sided. */
  contrast: number;
  seconds: number;
  unit: string;
  /** The Polish word for a period, such as "połowa". */
  part: string;
  /** Whether corners and cards are counted. */
  hasSetPieces?: boolean;
}

export interface SetRules {
  kind: 'sets';
  /** Number of sets needed to win the match. */
  target: number;
  /** Games or points needed to win a set with a lead of two. At `cap`, a lead of one is enough. */
  games: number;
  cap: number;
  lastSetGames?: number;
  /** Whether each game consists of points, as in tennis. */
  hasPoints?: boolean;
  contrast: number;
  seconds: number;
  unit: string;
  part: string;
}

export interface OutrightRules {
  kind: 'outright';
  field: number;
}

type Rules = TimedRules | SetRules | OutrightRules;

type NamePool = 'football' | 'clubs' | 'players' | 'pairs' | 'squads' | 'console';

export interface LeaguePlan {
  region: string;
  regionName?: string;
  name: string;
  /** The league's importance, from 0 to 1. It affects the league's place in top lists and its number of matches. */
  weight: number;
  /** Whether the league is added while apps are running. */
  isLate?: boolean;
}

export interface SportPlan {
  id: number;
  /**
   * The app uses this label to find the sport's periods (`src/records/sport-periods.ts`) and icon
   * (`tools/icons/icons.tsv`).
   */
  label: string;
  name: string;
  rules: Rules;
  pool: NamePool;
  /** Number of live matches that the server maintains. `coming` is the number of upcoming matches. */
  live: number;
  coming: number;
  /** Whether the sport has no live matches when the server starts. */
  startsEmpty?: boolean;
  weight: number;
  sportKind?: number;
  /**
   * Set for sports with very frequent scores. Their markets stay open after a score, because otherwise there would be
   * no time to bet.
   */
  isFast?: boolean;
  leagues: LeaguePlan[];
}

const WORLD = { region: 'international', regionName: 'Międzynarodowe' };
const EUROPE = { region: 'europe', regionName: 'Europa' };
const league = (region: string, name: string, weight: number): LeaguePlan => ({ region, name, weight });

export const sports: SportPlan[] = [
  {
    id: 5,
    label: 'football',
    name: 'Piłka nożna',
    pool: 'football',
    live: 38,
    coming: 430,
    weight: 1,
    sportKind: 1,
    rules: {
      kind: 'timed',
      periods: 2,
      minutes: 45,
      average: 1.38,
      worth: [1],
      showsMinute: true,
      contrast: 0.33,
      seconds: 570,
      unit: 'goli',
      part: 'połowa',
      hasSetPieces: true,
    },
    leagues: [
      { ...EUROPE, name: 'Puchar Kontynentu', weight: 1 },
      league('poland', 'Liga krajowa', 0.98),
      league('poland', 'I liga', 0.8),
      league('poland', 'II liga', 0.5),
      league('england', 'Liga Pierwsza', 0.97),
      league('england', 'Liga Druga', 0.7),
      league('spain', 'I liga', 0.96),
      league('spain', 'II liga', 0.65),
      league('germany', 'I liga', 0.94),
      league('germany', 'Liga regionalna', 0.45),
      league('italy', 'Serie 1', 0.92),
      league('italy', 'Serie 2', 0.55),
      league('france', 'I liga', 0.88),
      league('netherlands', 'I liga', 0.75),
      league('portugal', 'I liga', 0.74),
      league('scotland', 'Liga Północna', 0.55),
      league('brazil', 'Liga Wschodnia', 0.6),
      league('argentina', 'I liga', 0.58),
      league('sweden', 'I liga', 0.5),
      league('norway', 'I liga', 0.46),
      league('denmark', 'I liga', 0.48),
      league('czech-republic', 'I liga', 0.52),
      league('united-states-of-america', 'Liga Wybrzeża', 0.5),
    ],
  },
  {
    id: 10,
    label: 'tennis',
    name: 'Tenis',
    pool: 'players',
    live: 14,
    coming: 48,
    weight: 0.85,
    rules: {
      kind: 'sets',
      target: 2,
      games: 6,
      cap: 7,
      hasPoints: true,
      contrast: 0.045,
      seconds: 600,
      unit: 'gemów',
      part: 'set',
    },
    leagues: [
      { ...WORLD, name: 'Turniej w Marisela, mężczyźni', weight: 0.9 },
      { ...WORLD, name: 'Turniej w Marisela, kobiety', weight: 0.85 },
      league('poland', 'Puchar Bursztynu', 0.7),
      league('france', 'Otwarte Belleroche', 0.6),
    ],
  },
  {
    id: 71,
    label: 'volleyball',
    isFast: true,
    name: 'Siatkówka',
    pool: 'clubs',
    live: 7,
    coming: 34,
    weight: 0.75,
    sportKind: 5,
    rules: {
      kind: 'sets',
      target: 3,
      games: 25,
      cap: 40,
      lastSetGames: 15,
      contrast: 0.035,
      seconds: 600,
      unit: 'punktów',
      part: 'set',
    },
    leagues: [
      league('poland', 'Liga krajowa', 0.95),
      league('italy', 'I liga', 0.8),
      league('brazil', 'Superliga Południa', 0.6),
    ],
  },
  {
    id: 12,
    label: 'basketball',
    isFast: true,
    name: 'Koszykówka',
    pool: 'clubs',
    live: 8,
    coming: 44,
    weight: 0.72,
    sportKind: 3,
    rules: {
      kind: 'timed',
      periods: 4,
      minutes: 10,
      average: 81,
      worth: [2, 2, 2, 3, 3, 1],
      overtime: 5,
      showsMinute: false,
      contrast: 0.07,
      seconds: 560,
      unit: 'punktów',
      part: 'kwarta',
    },
    leagues: [
      league('united-states-of-america', 'Liga Wschód-Zachód', 0.95),
      league('poland', 'Liga krajowa', 0.85),
      league('spain', 'I liga', 0.8),
      league('germany', 'I liga', 0.6),
    ],
  },
  {
    id: 18,
    label: 'handball',
    isFast: true,
    name: 'Piłka ręczna',
    pool: 'clubs',
    live: 5,
    coming: 26,
    weight: 0.6,
    rules: {
      kind: 'timed',
      periods: 2,
      minutes: 30,
      average: 28,
      worth: [1],
      showsMinute: true,
      contrast: 0.12,
      seconds: 560,
      unit: 'goli',
      part: 'połowa',
    },
    leagues: [
      league('poland', 'Superliga', 0.8),
      league('germany', 'I liga', 0.75),
      league('denmark', 'I liga', 0.6),
      { ...league('sweden', 'Liga Archipelagu', 0.6), isLate: true },
    ],
  },
  {
    id: 14,
    label: 'ice-hockey',
    name: 'Hokej na lodzie',
    pool: 'clubs',
    live: 5,
    coming: 30,
    weight: 0.62,
    rules: {
      kind: 'timed',
      periods: 3,
      minutes: 20,
      average: 2.9,
      worth: [1],
      showsMinute: false,
      contrast: 0.2,
      seconds: 550,
      unit: 'goli',
      part: 'tercja',
    },
    leagues: [
      league('czech-republic', 'Ekstraliga', 0.8),
      league('sweden', 'I liga', 0.78),
      league('united-states-of-america', 'Liga Wielkich Jezior', 0.9),
    ],
  },
  {
    id: 33,
    label: 'table-tennis',
    isFast: true,
    name: 'Tenis stołowy',
    pool: 'players',
    live: 5,
    coming: 24,
    weight: 0.35,
    rules: { kind: 'sets', target: 3, games: 11, cap: 20, contrast: 0.05, seconds: 540, unit: 'punktów', part: 'set' },
    leagues: [league('czech-republic', 'Liga Mistrzowska', 0.5), league('poland', 'Puchar Zimowy', 0.45)],
  },
  {
    id: 41,
    label: 'badminton',
    isFast: true,
    name: 'Badminton',
    pool: 'players',
    live: 2,
    coming: 12,
    weight: 0.3,
    rules: { kind: 'sets', target: 2, games: 21, cap: 30, contrast: 0.04, seconds: 560, unit: 'punktów', part: 'set' },
    leagues: [league('denmark', 'Otwarte Strandby', 0.5)],
  },
  {
    id: 72,
    label: 'beach-volleyball',
    isFast: true,
    name: 'Siatkówka plażowa',
    pool: 'pairs',
    live: 2,
    coming: 10,
    weight: 0.3,
    rules: {
      kind: 'sets',
      target: 2,
      games: 21,
      cap: 35,
      lastSetGames: 15,
      contrast: 0.04,
      seconds: 560,
      unit: 'punktów',
      part: 'set',
    },
    leagues: [league('brazil', 'Turniej Porto Celeste', 0.5)],
  },
  {
    id: 47,
    label: 'water-polo',
    name: 'Piłka wodna',
    pool: 'clubs',
    live: 1,
    coming: 8,
    startsEmpty: true,
    weight: 0.25,
    rules: {
      kind: 'timed',
      periods: 4,
      minutes: 8,
      average: 10.5,
      worth: [1],
      showsMinute: false,
      contrast: 0.16,
      seconds: 540,
      unit: 'goli',
      part: 'kwarta',
    },
    leagues: [league('italy', 'I liga', 0.4)],
  },
  {
    id: 90,
    label: 'counter-strike-go',
    isFast: true,
    name: 'Counter-Strike',
    pool: 'squads',
    live: 2,
    coming: 14,
    weight: 0.4,
    rules: { kind: 'sets', target: 2, games: 13, cap: 19, contrast: 0.05, seconds: 600, unit: 'rund', part: 'mapa' },
    leagues: [{ ...WORLD, name: 'Puchar Polarny', weight: 0.6 }],
  },
  {
    id: 95,
    label: 'e-football',
    name: 'E-piłka nożna',
    pool: 'console',
    live: 4,
    coming: 20,
    weight: 0.32,
    rules: {
      kind: 'timed',
      periods: 2,
      minutes: 6,
      average: 2.1,
      worth: [1],
      showsMinute: true,
      contrast: 0.2,
      seconds: 480,
      unit: 'goli',
      part: 'połowa',
    },
    leagues: [{ ...WORLD, name: 'E-liga 2x6 minut', weight: 0.5 }],
  },
  {
    id: 55,
    label: 'speedway',
    name: 'Żużel',
    pool: 'players',
    live: 0,
    coming: 4,
    weight: 0.45,
    rules: { kind: 'outright', field: 16 },
    leagues: [league('poland', 'Grand Prix Karniewa', 0.7), { ...EUROPE, name: 'Mistrzostwa Europy', weight: 0.6 }],
  },
  {
    id: 58,
    label: 'motorsport',
    name: 'Sporty motorowe',
    pool: 'players',
    live: 0,
    coming: 3,
    weight: 0.4,
    rules: { kind: 'outright', field: 20 },
    leagues: [{ ...WORLD, name: 'Seria Grand Tour', weight: 0.6 }],
  },
  {
    id: 60,
    label: 'cycling',
    name: 'Kolarstwo',
    pool: 'players',
    live: 0,
    coming: 4,
    weight: 0.3,
    rules: { kind: 'outright', field: 24 },
    leagues: [{ ...EUROPE, name: 'Wyścig Trzech Przełęczy', weight: 0.5 }],
  },
];

/*
 * Defines which markets a match or a long-term event offers, and for each selection the results
 * with which it wins. matchPlans chooses the builder for the sport, which adds its markets to a
 * Book, and the Book gives them their type ids and positions. Football uses fixed lines, while the
 * other sports place most of theirs around the totals and leads that the `expect` callback
 * forecasts. Because positions follow the order of adding, moving a call in a builder also
 * renumbers the markets after it.
 */
import type { Outcome, View } from './distribution.ts';
import type { Pair, Scope } from './game.ts';
import type { SetRules, SportPlan, TimedRules } from './sports.ts';

/**
 * What the two numbers mean depends on the market's view. With 'pair' they are the values of home
 * and away. With 'difference' the first is home minus away, with 'total' their sum, and with
 * 'home' or 'away' that side's own value. The picks for these views ignore the second number.
 */
export interface Pick {
  name: string;
  /** Whether the selection wins with this result. Undefined = the stake is refunded. */
  wins: (one: number, other: number) => boolean | undefined;
}

/**
 * The definition of a market. Each of its `picks` becomes a selection, and defines which results make that selection
 * win.
 */
export interface MarketPlan {
  name: string;
  typeId: number;
  group: { id: number; name: string };
  scope: Scope;
  /**
   * Must fit the picks: a condition written for the difference would give wrong winners if it
   * received the total.
   */
  view: View;
  picks: Pick[];
  line?: number;
  /**
   * Lists of matches have a few columns for odds, and this is the id of the market's column. A market without a column
   * isn't shown in these lists.
   */
  column?: number;
  /** The market's position on the match page. Markets that differ only in their line have the same position. */
  order: number;
  /**
   * Fixed odds, set by a test. The score doesn't decide such a market. Stakes are refunded unless the test sets a
   * result.
   */
  odds?: number[];
}

/**
 * Ids of the odds columns. A market appears in a column by carrying one of these ids as its
 * `column`.
 */
const THREE_WAY = 1;
const TWO_WAY = 2;
export const SUM = 3;
const FIRST_SET = 4;
const DOUBLE_CHANCE = 5;

const COLUMNS = [
  { id: THREE_WAY, name: '3-drogowy', columns: ['1', 'x', '2'], hasLine: false },
  { id: TWO_WAY, name: '2-drogowy', columns: ['1', '2'], hasLine: false },
  { id: SUM, name: 'suma', columns: ['linia', 'powyżej', 'poniżej'], hasLine: true },
  { id: FIRST_SET, name: '1. set', columns: ['1', '2'], hasLine: false },
];

/** An odds column that is added while apps are running, as a real operator may do. */
export const LATE_COLUMN = { id: DOUBLE_CHANCE, name: 'podwójna szansa', columns: ['1x', '12', 'x2'], hasLine: false };

export function columnsOf(sport: SportPlan): typeof COLUMNS {
  // The result keeps the order of COLUMNS, not the order of the ids here. filter() also creates a
  // new array for each call, so a column pushed to one sport's array doesn't reach the other
  // sports.
  const wanted: number[] = { timed: [THREE_WAY, TWO_WAY, SUM], sets: [TWO_WAY, SUM, FIRST_SET], outright: [] }[
    sport.rules.kind
  ];
  return COLUMNS.filter(({ id }) => wanted.includes(id));
}

/**
 * The ids become the hundreds of the type ids in Book.add, so they must stay unique, and changing
 * one renumbers all markets of that group.
 */
const GROUPS = {
  main: { id: 1, name: 'Główne' },
  sums: { id: 2, name: 'Sumy' },
  goals: { id: 3, name: 'Gole' },
  parts: { id: 4, name: 'Połowy' },
  quarters: { id: 5, name: 'Części gry' },
  sets: { id: 6, name: 'Sety' },
  handicaps: { id: 7, name: 'Handicapy' },
  setPieces: { id: 8, name: 'Rożne i kartki' },
  exact: { id: 9, name: 'Dokładny wynik' },
  combined: { id: 10, name: 'Łączone' },
  outright: { id: 11, name: 'Długoterminowe' },
  maps: { id: 12, name: 'Mapy' },
};

export interface Sides {
  home: string;
  away: string;
}

/**
 * A total equal to the line would lose on both picks, without a refund. The lines therefore have
 * to end in .5.
 */
const sumPicks = (line: number): Pick[] => [
  { name: `Powyżej ${line}`, wins: (total) => total > line },
  { name: `Poniżej ${line}`, wins: (total) => total < line },
];

/**
 * The same market with another line, such as 3.5 goals instead of 2.5. Needed when the old lines no longer suit the
 * score.
 */
export const withLine = (plan: MarketPlan, line: number): MarketPlan => ({ ...plan, line, picks: sumPicks(line) });

const signed = (line: number): string => (line > 0 ? `+${line}` : String(line));

/** Collects the markets of a match. They appear on the match page in the order in which they are added. */
class Book {
  readonly plans: MarketPlan[] = [];
  /**
   * Position of each market name that has been added, counted across all groups.
   */
  readonly #types = new Map<string, number>();
  readonly sides: Sides;

  constructor(sides: Sides) {
    this.sides = sides;
  }

  add(
    group: MarketPlan['group'],
    name: string,
    scope: Scope,
    view: View,
    picks: Pick[],
    more: Partial<MarketPlan> = {},
  ): void {
    // A name that was added before keeps its position and so its type id. That is how the lines of
    // one market stay together, even if some are added much later. A new name gets the next
    // number: the third name, placed in group 2, has the type id 203. Positions must stay below
    // 100, or the ids would run into the next group's hundred.
    const order = this.#types.get(name) ?? this.#types.size + 1;
    this.#types.set(name, order);
    this.plans.push({ name, typeId: group.id * 100 + order, group, scope, view, picks, order, ...more });
  }

  winner(group: MarketPlan['group'], name: string, scope: Scope, column?: number): void {
    this.add(group, name, scope, 'difference', this.#twoWay(0), { column });
  }

  /**
   * The line is added to home's lead, and away is shown with the opposite sign. With -1.5 and a
   * result of 2:1, the sum is 1 - 1.5 = -0.5, so away +1.5 wins. Whole lines can end in exactly 0,
   * which refunds both picks.
   */
  #twoWay(line: number): Pick[] {
    const { home, away } = this.sides;
    const suffix = line ? ` ${signed(line)}` : '';
    const other = line ? ` ${signed(-line)}` : '';
    return [
      { name: home + suffix, wins: (difference) => (difference + line === 0 ? undefined : difference + line > 0) },
      { name: away + other, wins: (difference) => (difference + line === 0 ? undefined : difference + line < 0) },
    ];
  }

  threeWay(group: MarketPlan['group'], name: string, scope: Scope, column?: number): void {
    const { home, away } = this.sides;
    this.add(
      group,
      name,
      scope,
      'difference',
      [
        { name: home, wins: (difference) => difference > 0 },
        { name: 'Remis', wins: (difference) => difference === 0 },
        { name: away, wins: (difference) => difference < 0 },
      ],
      { column },
    );
  }

  doubleChance(group: MarketPlan['group'], name: string, scope: Scope, column?: number): void {
    const { home, away } = this.sides;
    // Two of the three picks win with any result. After 1:0, these are the first and the second.
    const picks = [
      { name: `${home} lub remis`, wins: (difference: number) => difference >= 0 },
      { name: `${home} lub ${away}`, wins: (difference: number) => difference !== 0 },
      { name: `${away} lub remis`, wins: (difference: number) => difference <= 0 },
    ];
    this.add(group, name, scope, 'difference', picks, { column });
  }

  sums(
    group: MarketPlan['group'],
    name: string,
    scope: Scope,
    lines: readonly number[],
    view: View = 'total',
    column?: number,
  ): void {
    // Each line becomes a market of its own. They share name, type id and position, and differ in
    // `line`.
    for (const line of lines) {
      this.add(group, name, scope, view, sumPicks(line), { line, column });
    }
  }

  handicaps(group: MarketPlan['group'], name: string, scope: Scope, lines: readonly number[]): void {
    for (const line of lines) this.add(group, name, scope, 'difference', this.#twoWay(line), { line });
  }

  yesNo(
    group: MarketPlan['group'],
    name: string,
    scope: Scope,
    view: View,
    holds: (one: number, other: number) => boolean,
  ): void {
    // The second pick is the exact opposite of the first, so one of them wins with every result
    // and nothing is refunded.
    this.add(group, name, scope, view, [
      { name: 'Tak', wins: holds },
      { name: 'Nie', wins: (one, other) => !holds(one, other) },
    ]);
  }

  parity(group: MarketPlan['group'], name: string, scope: Scope): void {
    // A total of 0 counts as even.
    this.add(group, name, scope, 'total', [
      { name: 'Parzysta', wins: (total) => total % 2 === 0 },
      { name: 'Nieparzysta', wins: (total) => total % 2 === 1 },
    ]);
  }

  exact(group: MarketPlan['group'], name: string, scope: Scope, scores: readonly Pair[], other?: string): void {
    const picks: Pick[] = scores.map(([home, away]) => ({
      name: `${home}:${away}`,
      wins: (one, two) => one === home && two === away,
    }));
    // Without `other`, a result that isn't listed would make every pick lose. It may be left out
    // only if the list covers all possible results, as the set scores do.
    if (other) {
      picks.push({ name: other, wins: (one, two) => !scores.some(([home, away]) => one === home && two === away) });
    }
    this.add(group, name, scope, 'pair', picks);
  }
}

/** Lines around the expected total. All of them end in .5, so that a total can never equal a line. */
function linesAround(expected: number, count: number, step: number): number[] {
  // For 2.7 expected, five lines and a step of 1, the middle is 2.5 and the lines run from 0.5 to
  // 4.5. For 1.2 they would start at -0.5, which is dropped, so fewer lines than `count` can come
  // back. With an even count, the extra line lies above the middle. The step must be a whole
  // number to keep the .5.
  const middle = Math.floor(expected) + 0.5;
  const first = middle - Math.floor((count - 1) / 2) * step;
  return Array.from({ length: count }, (_, index) => first + index * step).filter((line) => line > 0);
}

/**
 * Weighted by probability, so the chances have to add up to 1. It reads the first value alone,
 * which suits views such as 'total' and 'difference', but not 'pair'.
 */
const mean = (outcomes: readonly Outcome[]): number =>
  outcomes.reduce((sum, [value, , chance]) => sum + value * chance, 0);

type Expect = (scope: Scope, view: View) => readonly Outcome[];

const MATCH: Scope = { of: 'match' };
const period = (number: number): Scope => ({ of: 'period', number });

/** The market for the next score, such as "Następny gol (2.)". After each score, a new one opens. */
export function nextScorePlan(sport: SportPlan, sides: Sides, number: number): MarketPlan {
  // This plan doesn't go through a Book, so it brings its own type id. 99 can't collide with the
  // others, because a Book's ids start at 101.
  const isFirst = number === 1;
  return {
    name: isFirst ? 'Pierwszy gol' : `Następny gol (${number}.)`,
    typeId: 99,
    group: sport.label === 'football' ? GROUPS.goals : GROUPS.main,
    scope: { of: 'score', number },
    view: 'pair',
    order: 4,
    picks: [
      { name: sides.home, wins: (home) => home === 1 },
      { name: 'Bez gola', wins: (home, away) => home + away === 0 },
      { name: sides.away, wins: (_home, away) => away === 1 },
    ],
  };
}

/**
 * The order is the order of the selections. Other low-scoring sports use the same list in
 * timedPlans.
 */
const FOOTBALL_SCORES: Pair[] = [
  [1, 0], [0, 0], [0, 1], [2, 0], [1, 1], [0, 2], [2, 1], [2, 2], [1, 2],
  [3, 0], [3, 3], [0, 3], [3, 1], [1, 3], [3, 2], [2, 3], [4, 0], [0, 4], [4, 1], [1, 4],
]; // prettier-ignore
const HALF_SCORES: Pair[] = [[1, 0], [0, 0], [0, 1], [2, 0], [1, 1], [0, 2], [2, 1], [1, 2]]; // prettier-ignore

function footballPlans(book: Book): void {
  const { home, away } = book.sides;
  const { main, goals, parts, handicaps, setPieces, exact } = GROUPS;
  const first = period(1);
  const second = period(2);
  book.threeWay(main, 'Zwycięzca meczu (1x2)', MATCH, THREE_WAY);
  book.winner(main, 'Remis - zwrot stawki', MATCH, TWO_WAY);
  book.doubleChance(main, 'Podwójna szansa', MATCH);
  book.sums(goals, 'Suma goli', MATCH, [0.5, 1.5, 2.5, 3.5, 4.5, 5.5], 'total', SUM);
  book.yesNo(goals, 'Obie drużyny strzelą gola', MATCH, 'pair', (one, other) => one > 0 && other > 0);
  book.sums(goals, `${home} - suma goli`, MATCH, [0.5, 1.5, 2.5], 'home');
  book.sums(goals, `${away} - suma goli`, MATCH, [0.5, 1.5, 2.5], 'away');
  book.parity(goals, 'Parzysta/nieparzysta suma goli', MATCH);
  book.threeWay(parts, '1. połowa - wynik', first);
  book.sums(parts, '1. połowa - suma goli', first, [0.5, 1.5]);
  book.threeWay(parts, '2. połowa - wynik', second);
  book.sums(parts, '2. połowa - suma goli', second, [0.5, 1.5]);
  book.add(parts, 'Połowa/mecz', { of: 'halfTimeFullTime' }, 'pair', halfTimeFullTimePicks(book.sides));
  book.handicaps(handicaps, 'Handicap', MATCH, [-2.5, -1.5, 1.5, 2.5]);
  book.sums(setPieces, 'Suma rzutów rożnych', { of: 'corners' }, [8.5, 9.5, 10.5]);
  book.threeWay(setPieces, 'Więcej rzutów rożnych', { of: 'corners' });
  book.sums(setPieces, 'Suma kartek', { of: 'cards' }, [3.5, 4.5]);
  book.exact(exact, 'Dokładny wynik', MATCH, FOOTBALL_SCORES, 'Inny wynik');
}

function halfTimeFullTimePicks({ home, away }: Sides): Pick[] {
  // The index is the code used by the scope: 0 = draw, 1 = home, 2 = away. The lists below repeat
  // these codes in the order home, draw, away. A draw at half-time followed by a home win arrives
  // as (0, 1) and wins "Remis / home".
  const names = ['Remis', home, away];
  return [1, 0, 2].flatMap((half) =>
    [1, 0, 2].map((end) => ({
      name: `${names[half]} / ${names[end]}`,
      wins: (one: number, other: number) => one === half && other === end,
    })),
  );
}

/** Additional markets for the match of the day, which has far more markets than the others. */
function richPlans(book: Book): void {
  const { home, away } = book.sides;
  const { goals, parts, handicaps, setPieces, exact, combined } = GROUPS;
  const results: [string, (one: number, other: number) => boolean][] = [
    [home, (one, other) => one > other],
    ['Remis', (one, other) => one === other],
    [away, (one, other) => one < other],
  ];
  for (const line of [1.5, 2.5, 3.5, 4.5]) {
    book.add(
      combined,
      `Wynik i suma goli ${line}`,
      MATCH,
      'pair',
      results.flatMap(([name, holds]) => [
        {
          name: `${name} i powyżej ${line}`,
          wins: (one: number, other: number) => holds(one, other) && one + other > line,
        },
        {
          name: `${name} i poniżej ${line}`,
          wins: (one: number, other: number) => holds(one, other) && one + other < line,
        },
      ]),
    );
  }
  book.add(
    combined,
    'Wynik i obie drużyny strzelą',
    MATCH,
    'pair',
    results.flatMap(([name, holds]) => [
      { name: `${name} / tak`, wins: (one: number, other: number) => holds(one, other) && one > 0 && other > 0 },
      { name: `${name} / nie`, wins: (one: number, other: number) => holds(one, other) && (one === 0 || other === 0) },
    ]),
  );
  // Both limits are included. The ranges overlap, which is no problem because each is a yes/no
  // market with its own name.
  for (const [low, high] of [
    [1, 2],
    [1, 3],
    [2, 3],
    [2, 4],
    [2, 5],
    [3, 4],
    [3, 5],
    [4, 6],
  ] as const) {
    // prettier-ignore
    book.yesNo(goals, `Liczba goli ${low}-${high}`, MATCH, 'total', (total) => total >= low && total <= high);
  }
  // The view decides whose goals, corners or cards the conditions below receive as `total`.
  for (const [name, view] of [
    [home, 'home'],
    [away, 'away'],
  ] as const) {
    // prettier-ignore
    for (const [low, high] of [[1, 2], [1, 3], [2, 3]] as const) { // prettier-ignore
      book.yesNo(goals, `${name} - liczba goli ${low}-${high}`, MATCH, view, (total) => total >= low && total <= high);
    }
    // Has the same name as the market in footballPlans, so these lines join 0.5, 1.5 and 2.5
    // there.
    book.sums(goals, `${name} - suma goli`, MATCH, [3.5, 4.5], view);
    for (const half of [1, 2]) {
      book.sums(parts, `${half}. połowa - ${name}, suma goli`, period(half), [0.5, 1.5, 2.5], view);
    }
    book.sums(setPieces, `${name} - rzuty rożne`, { of: 'corners' }, [2.5, 3.5, 4.5, 5.5, 6.5, 7.5], view);
    book.sums(setPieces, `${name} - kartki`, { of: 'cards' }, [0.5, 1.5, 2.5, 3.5], view);
    const isHome = view === 'home';
    // Winning to nil depends on the goals of both sides, so this needs the pair and not the view
    // of one side.
    book.yesNo(goals, `${name} wygra do zera`, MATCH, 'pair', (one, other) =>
      isHome ? one > 0 && other === 0 : other > 0 && one === 0,
    );
  }
  for (const half of [1, 2]) {
    book.sums(parts, `${half}. połowa - suma goli`, period(half), [2.5, 3.5]);
    book.doubleChance(parts, `${half}. połowa - podwójna szansa`, period(half));
    book.parity(parts, `${half}. połowa - parzysta/nieparzysta`, period(half));
    book.winner(parts, `${half}. połowa - remis zwrot stawki`, period(half));
    book.yesNo(parts, `${half}. połowa - obie strzelą`, period(half), 'pair', (one, other) => one > 0 && other > 0);
    book.exact(exact, `${half}. połowa - dokładny wynik`, period(half), HALF_SCORES, 'Inny wynik');
    book.handicaps(handicaps, `${half}. połowa - handicap`, period(half), [-1.5, -0.5, 0.5, 1.5]);
  }
  // Fills the gaps in the basic handicaps, so that the lines cover every half from -4.5 to 4.5.
  book.handicaps(handicaps, 'Handicap', MATCH, [-4.5, -3.5, -0.5, 0.5, 3.5, 4.5]);
  // Here the lead is a fictional starting score, and a level result is a selection of its own
  // instead of a refund. With -1 the market is called 0:1, and a 2:1 win gives 1 - 1 = 0, so
  // "Remis" wins.
  for (const lead of [-3, -2, -1, 1, 2, 3]) {
    const start = lead > 0 ? `${lead}:0` : `0:${-lead}`;
    book.add(handicaps, `Handicap europejski ${start}`, MATCH, 'difference', [
      { name: home, wins: (difference) => difference + lead > 0 },
      { name: 'Remis', wins: (difference) => difference + lead === 0 },
      { name: away, wins: (difference) => difference + lead < 0 },
    ]);
  }
  book.sums(goals, 'Suma goli', MATCH, [6.5, 7.5], 'total', SUM);
  // The last pick is open-ended, so that every total has a winner.
  book.add(
    exact,
    'Dokładna liczba goli',
    MATCH,
    'total',
    [0, 1, 2, 3, 4, 5]
      .map((count) => ({ name: String(count), wins: (total: number) => total === count }))
      .concat([{ name: '6 i więcej', wins: (total: number) => total >= 6 }]),
  );
  // A draw or a lead of more than three goals belongs to the last pick. Without it, such results
  // would have no winner.
  book.add(
    exact,
    'Różnica zwycięstwa',
    MATCH,
    'difference',
    [1, 2, 3]
      .flatMap((lead) => [
        { name: `${home} o ${lead}`, wins: (difference: number) => difference === lead },
        { name: `${away} o ${lead}`, wins: (difference: number) => difference === -lead },
      ])
      .concat([{ name: 'Inny wynik', wins: (difference: number) => difference === 0 || Math.abs(difference) > 3 }]),
  );
  book.sums(setPieces, 'Suma rzutów rożnych', { of: 'corners' }, [5.5, 6.5, 7.5, 11.5, 12.5, 13.5, 14.5]);
  book.handicaps(setPieces, 'Rzuty rożne - handicap', { of: 'corners' }, [-3.5, -2.5, -1.5, 1.5, 2.5, 3.5]);
  book.parity(setPieces, 'Parzysta/nieparzysta liczba rzutów rożnych', { of: 'corners' });
  book.sums(setPieces, 'Suma kartek', { of: 'cards' }, [1.5, 2.5, 5.5, 6.5, 7.5]);
  book.threeWay(setPieces, 'Więcej kartek', { of: 'cards' });
}

function timedPlans(book: Book, rules: TimedRules, expect: Expect): void {
  const { home, away } = book.sides;
  const { unit, part, periods } = rules;
  // Sports with high scores get wider gaps between lines and no double chance. Those with low
  // scores get fewer lines and, at the end, the markets on exact scores.
  const isHigh = rules.average > 40;
  const isLow = rules.average < 6;
  const step = isHigh ? 3 : 1;
  const total = mean(expect(MATCH, 'total'));
  const lead = mean(expect(MATCH, 'difference'));
  const { main, sums, quarters, handicaps, exact } = GROUPS;
  book.threeWay(main, 'Wynik meczu (1x2)', MATCH, THREE_WAY);
  // With overtime, the bet is settled on the score that includes it. Otherwise a draw is possible
  // and refunds the stakes.
  if (rules.overtime) book.winner(main, 'Zwycięzca meczu (z dogrywką)', { of: 'overtime' }, TWO_WAY);
  else book.winner(main, 'Remis - zwrot stawki', MATCH, TWO_WAY);
  // The column id is set from the start, although the column itself is added later by
  // Groups.extend(). These markets can fill it as soon as it exists.
  if (!isHigh) book.doubleChance(main, 'Podwójna szansa', MATCH, DOUBLE_CHANCE);
  book.sums(sums, `Suma ${unit}`, MATCH, linesAround(total, 5, step), 'total', SUM);
  // Home's share follows from the total and the lead: with 5.5 goals and a lead of 1.5, home
  // expects 3.5 and away 2.
  book.sums(sums, `${home} - suma ${unit}`, MATCH, linesAround((total + lead) / 2, 3, step), 'home');
  book.sums(sums, `${away} - suma ${unit}`, MATCH, linesAround((total - lead) / 2, 3, step), 'away');
  book.parity(sums, `Parzysta/nieparzysta suma ${unit}`, MATCH);
  // The handicap is meant to cancel the expected lead. With a lead of 4.2 and a step of 3, the
  // middle is -4 and the lines are -9.5, -6.5, -3.5, -0.5 and 2.5. The added 0.5 rules out
  // refunds.
  const middle = -Math.round(lead);
  const leads = isLow ? [-1.5, 1.5] : [-2, -1, 0, 1, 2].map((one) => middle + one * step + 0.5);
  book.handicaps(handicaps, 'Handicap', MATCH, leads);
  // The expected total is divided evenly among the periods. With 160 points in four periods, the
  // lines of a high-scoring sport are 38.5, 40.5 and 42.5.
  for (let number = 1; number <= periods; number++) {
    const name = `${number}. ${part}`;
    book.threeWay(quarters, `${name} - wynik`, period(number));
    book.sums(
      quarters,
      `${name} - suma ${unit}`,
      period(number),
      linesAround(total / periods, isLow ? 2 : 3, isHigh ? 2 : 1),
    );
  }
  // The listed scores go up to four per side. In sports with higher scores, nearly all results
  // would fall under "Inny wynik".
  if (!isLow) return;
  book.yesNo(sums, 'Obie drużyny strzelą gola', MATCH, 'pair', (one, other) => one > 0 && other > 0);
  book.exact(exact, 'Dokładny wynik', MATCH, FOOTBALL_SCORES, 'Inny wynik');
}

function setPlans(book: Book, rules: SetRules, expect: Expect): void {
  const { home, away } = book.sides;
  const { unit, part, target } = rules;
  // Polish needs different word forms for maps and sets, so they can't be derived from `part`.
  const plural = part === 'mapa' ? 'map' : 'setów';
  const sets = part === 'mapa' ? GROUPS.maps : GROUPS.sets;
  const isLong = rules.games > 12;
  // The scope matters: 'points' adds up the whole match, while the total of MATCH is the number of
  // sets.
  const total = mean(expect({ of: 'points' }, 'total'));
  const inSet = mean(expect(period(1), 'total'));
  const { main, sums, handicaps, exact } = GROUPS;
  book.winner(main, 'Zwycięzca meczu', MATCH, TWO_WAY);
  book.sums(sums, `Suma ${unit}`, { of: 'points' }, linesAround(total, 5, isLong ? 3 : 1), 'total', SUM);
  book.winner(sets, `1. ${part} - zwycięzca`, period(1), FIRST_SET);
  // A match lasts from `target` to 2 * target - 1 sets. For a target of 3 the lines are 3.5 and
  // 4.5, and for 2 there is just 2.5.
  const lengths = Array.from({ length: target - 1 }, (_, index) => target + index + 0.5);
  book.sums(sums, `Suma ${plural}`, MATCH, lengths);
  // Sets that the loser can have won: 0, 1 and 2 for a target of 3. The scores below then run from
  // 3:0 to 3:2 and from 2:3 to 0:3, which are all possible results.
  const finals = Array.from({ length: target }, (_, lost) => lost);
  book.exact(exact, `Dokładny wynik w ${part === 'mapa' ? 'mapach' : 'setach'}`, MATCH, [
    ...finals.map((lost): Pair => [target, lost]),
    ...finals.map((lost): Pair => [lost, target]).reverse(),
  ]);
  // Starts at 1.5, because a finished match can't be level and a handicap of 0.5 would repeat the
  // winner market. A target of 3 gives 1.5 and 2.5.
  const leads = finals.slice(1).map((lead) => lead + 0.5);
  book.handicaps(handicaps, `Handicap ${plural}`, MATCH, [...leads.map((lead) => -lead), ...leads]);
  book.yesNo(sets, `${home} wygra co najmniej 1 ${part === 'mapa' ? 'mapę' : 'set'}`, MATCH, 'home', (won) => won > 0);
  book.yesNo(sets, `${away} wygra co najmniej 1 ${part === 'mapa' ? 'mapę' : 'set'}`, MATCH, 'away', (won) => won > 0);
  // The winner needs at least `target` sets, so the sets offered here are certain to be played.
  for (let number = 1; number <= Math.min(3, target); number++) {
    const name = `${number}. ${part}`;
    // The winner of the first set was added above, with its column.
    if (number > 1) book.winner(sets, `${name} - zwycięzca`, period(number));
    book.sums(sets, `${name} - suma ${unit}`, period(number), linesAround(inSet, 3, isLong ? 2 : 1));
    book.handicaps(handicaps, `${name} - handicap ${unit}`, period(number), isLong ? [-3.5, 3.5] : [-2.5, 2.5]);
    book.parity(sets, `${name} - parzysta/nieparzysta suma ${unit}`, period(number));
  }
}

export function matchPlans(sport: SportPlan, sides: Sides, expect: Expect, isRich = false): MarketPlan[] {
  const book = new Book(sides);
  // A sport with outright rules matches none of these branches. Its markets come from
  // outrightPlans.
  if (sport.label === 'football') footballPlans(book);
  else if (sport.rules.kind === 'timed') timedPlans(book, sport.rules, expect);
  else if (sport.rules.kind === 'sets') setPlans(book, sport.rules, expect);
  // Has to come last, so that the basic markets have the same type ids and positions in rich and
  // ordinary matches.
  if (isRich) richPlans(book);
  return book.plans;
}

/** Markets of a race or a season: who comes first, and who second. */
export function outrightPlans(names: readonly string[]): MarketPlan[] {
  // The result of such an event isn't a score. Its pair holds the positions in `names` of the
  // first and the second: (3, 0) means that names[3] won ahead of names[0]. The order of the names
  // must therefore match the one used for the result.
  const pick = (name: string, index: number): Pick => ({ name, wins: (first) => first === index });
  return [
    {
      name: 'Zwycięzca',
      typeId: 1101,
      group: GROUPS.outright,
      scope: MATCH,
      view: 'pair',
      order: 1,
      picks: names.map(pick),
    },
    {
      name: 'Drugie miejsce',
      typeId: 1102,
      group: GROUPS.outright,
      scope: MATCH,
      view: 'pair',
      order: 2,
      picks: names.map((name, index) => ({ name, wins: (_first: number, second: number) => second === index })),
    },
  ];
}

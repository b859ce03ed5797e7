/*
 * Checks the rules of the game as plain functions: lines and totals, the sorting of results into
 * columns, and the grouping of jackpots by day.
 */
import { columnsOf, countLines, getJackpotDays, readStart, totalStake } from './jackpot-rules';
import { Jackpot, type JackpotMarket } from './jackpot.model';

/**
 * Fills in only names and orders, since `columnsOf` reads nothing else of a selection.
 */
const market = (...selections: [name: string, order: number][]) =>
  ({ selections: selections.map(([name, order]) => ({ name, order })) }) as JackpotMarket;

describe('the jackpot game', () => {
  // A match without picks sets the count back to 1: for 2, 0, 3 it goes 2, 1, 3. The stake 0.07 is
  // rounded to 7 cents, and 7 x 1296 / 100 is 90.72.
  it.each([
    { picks: [3, 2], stake: 5, lines: 6, total: 30 },
    { picks: [1, 1, 1, 1], stake: 2, lines: 1, total: 2 },
    { picks: [6, 6, 6, 6], stake: 0.07, lines: 1296, total: 90.72 },
    { picks: [3], stake: 1.1, lines: 3, total: 3.3 },
    { picks: [2, 0, 3], stake: 5, lines: 3, total: 15 },
    { picks: [2, 3, 0], stake: 5, lines: 1, total: 5 },
    { picks: [0, 0], stake: 5, lines: 1, total: 5 },
  ])('$picks picks a match make $lines lines, $total at $stake a line', ({ picks, stake, lines, total }) => {
    expect(countLines(picks)).toBe(lines);
    expect(totalStake(stake, lines)).toBe(total);
  });

  it('sorts scores into home wins, draws and away wins', () => {
    // "10 - 2" would be an away win if the goals were compared as text. "01" and "1" differ as
    // text, so that score isn't a draw, and as numbers neither is greater, which leaves the away
    // column. "inny" has no second part and ends up there too.
    const scores = ['10 - 2', '1 - 1', '2 - 10', '01 - 1', 'inny', '2 - 0'].map((name): [string, number] => [name, 1]);
    const { homeWin, draw, awayWin } = columnsOf(market(...scores), 'correct_score');
    const names = [homeWin, draw, awayWin].map((column) => column.map(({ name }) => name));
    expect(names).toEqual([['10 - 2', '2 - 0'], ['1 - 1'], ['2 - 10', '01 - 1', 'inny']]);
  });

  it.each([
    { stored: [3, 2, 1], columns: [[1], [2], [3]] },
    { stored: [3, 1], columns: [[1], [], [3]] },
    { stored: [3], columns: [[3], [], []] },
  ])('puts winners stored as $stored into $columns', ({ stored, columns }) => {
    const winners = stored.map((order): [string, number] => [String(order), order]);
    const { homeWin, draw, awayWin } = columnsOf(market(...winners), 'match_winner');
    expect([homeWin, draw, awayWin].map((column) => column.map(({ order }) => order))).toEqual(columns);
  });

  it('groups jackpots by the date as written, earliest day first', () => {
    // The second start is written as 14 June but is 04:30 UTC on 15 June, later than the first,
    // which is 22:30 UTC on 14 June. Days are sorted by the moment of their first jackpot, so the
    // group of 15 June comes first.
    const starts = ['2018-06-15 00:30:00+02:00', '2018-06-14 23:30:00-05:00', '2018-06-15 21:00:00+02:00'];
    const days = getJackpotDays(starts.map((dateFrom) => new Jackpot({ dateFrom })));
    expect(days.map(({ jackpots }) => jackpots.map(({ dateFrom }) => dateFrom))).toEqual([
      [starts[0], starts[2]],
      [starts[1]],
    ]);
    expect(readStart(starts[0]!)?.toISOString()).toBe('2018-06-14T22:30:00.000Z');
    expect(readStart('soon')).toBeNull();
  });
});

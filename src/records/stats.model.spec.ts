/*
 * Checks which number and which phase `Stats` derives from a sport, an event type and a period
 * number, and when a score counts as a draw. Each row builds its own `Stats`, so no state passes
 * between rows.
 */
import { Stats } from './stats.model';

describe('Stats', () => {
  it.each([
    ['football', 'other', 1, '0:0', 1, ''],
    ['football', 'other', 3, '0:0', 1, 'extraTime'],
    ['football', 'other', 5, '0:0', undefined, 'finished'],
    ['football', 'period', 0, '0:0', 1, ''],
    ['football', 'period', 1, '0:0', 1, 'endOfPeriod'],
    ['football', 'period', 3, '0:0', 2, 'endOfPeriod'],
    ['football', 'period', 4, '0:0', 1, 'extraTime'],
    ['football', 'period', 5, '0:0', 1, 'endOfPeriod'],
    ['football', 'period', 7, '1:1', undefined, 'penalties'],
    ['football', 'period', 7, '2:1', 2, 'endOfPeriod'],
    ['football', 'period', 9, '2:1', undefined, 'finished'],
    // In ice hockey, extra time is shown without a number.
    ['ice-hockey', 'other', 4, '1:1', undefined, 'extraTime'],
    // `statsConfig` has no entry for chess.
    ['chess', 'other', 12, '0:0', 12, ''],
    ['chess', 'period', 2, '0:0', 2, ''],
    ['chess', 'period', 3, '0:0', 2, 'endOfPeriod'],
    ['football', 'period', undefined, '0:0', undefined, ''],
  ] as const)('%s, %s %s at %s: period %s "%s"', (sport, eventType, period, score, numeral, info) => {
    const stats = new Stats({ eventType, period, score });
    // Returns nothing and writes both fields. For football, "period" and 3: 3 <= 2 * 2 - 1, so the
    // number is ceil((3 + 1) / 2) = 2, and the odd 3 gives "endOfPeriod".
    stats.getPeriodDependedData(sport);
    expect([stats.periodOrderNumeral, stats.extraInfo]).toEqual([numeral, info]);
  });

  // A missing score has no sides to compare, so it isn't a draw.
  it.each([
    ['0:0', true],
    ['10:1', false],
    [undefined, false],
  ])('a score of %s is a draw: %s', (score, expected) => expect(new Stats({ score }).isDraw()).toBe(expected));
});

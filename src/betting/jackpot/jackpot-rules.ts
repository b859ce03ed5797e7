import type { Jackpot, JackpotDay, JackpotMarket, JackpotMarketType, JackpotSelection } from './jackpot.model';

/** Parses a date such as "2018-06-14 17:00:00+00:00". Not all browsers can parse this format themselves. */
export function readStart(text: string): Date | null {
  const [, day, time, zone] = /^(\d{4}-\d\d-\d\d) (\d\d:\d\d:\d\d) ?([+-]\d\d:\d\d)$/.exec(text) ?? [];
  const start = new Date(`${day}T${time}${zone}`);
  return Number.isNaN(start.getTime()) ? null : start;
}

/** Groups the jackpots by the date in `dateFrom`, without converting it to the device's time zone. */
export function getJackpotDays(jackpots: readonly Jackpot[]): JackpotDay[] {
  const days = new Map<string, JackpotDay>();
  for (const jackpot of jackpots) {
    const key = jackpot.dateFrom.slice(0, 10);
    const day = days.get(key);
    if (day) day.jackpots.push(jackpot);
    else days.set(key, { dateFrom: readStart(jackpot.dateFrom), jackpots: [jackpot] });
  }
  return [...days.values()].sort((a, b) => Number(a.dateFrom) - Number(b.dateFrom));
}

interface MarketColumns {
  homeWin: JackpotSelection[];
  draw: JackpotSelection[];
  awayWin: JackpotSelection[];
}

export const columnsOf = (market: JackpotMarket, type: JackpotMarketType): MarketColumns =>
  type === 'correct_score' ? getJackpotSelections(market) : getMatchWinnerJackpotSelections(market);

function getJackpotSelections({ selections }: JackpotMarket): MarketColumns {
  const columns: MarketColumns = { homeWin: [], draw: [], awayWin: [] };
  for (const selection of selections) {
    const [home, away] = selection.name.replace(/\s/g, '').split('-');
    const column = home === away ? 'draw' : Number(home) > Number(away) ? 'homeWin' : 'awayWin';
    columns[column].push(selection);
  }
  return columns;
}

/** If the market has no draw, the column for draws is empty. */
function getMatchWinnerJackpotSelections({ selections }: JackpotMarket): MarketColumns {
  const sorted = [...selections].sort((a, b) => a.order - b.order);
  const [homeWin, draw, awayWin] = sorted.length === 2 ? [sorted[0], undefined, sorted[1]] : sorted;
  const column = (selection?: JackpotSelection) => (selection ? [selection] : []);
  return { homeWin: column(homeWin), draw: column(draw), awayWin: column(awayWin) };
}

/**
 * Counts the lines: combinations with one pick per match. The number may be wrong until every match has a pick, but no
 * bet can be placed until then.
 */
export const countLines = (picksPerMatch: readonly number[]): number =>
  picksPerMatch.reduce((lines, picks) => lines * picks || 1, 1);

/** Calculates in whole cents to avoid rounding errors. */
export const totalStake = (stakePerLine: number, lines: number): number =>
  (Math.round(100 * stakePerLine) * lines) / 100;

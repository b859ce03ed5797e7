import type { MyBet } from '../../../records/my-bet.model';
import type { CouponSelection } from '../../coupon/coupon';
import type { JackpotData } from '../receipt-data';
import { numberOfBets } from './bets-block';
import { bottomOf, eventLine, matchLines, rateOf } from './detailed-bets-block';
import { shorten } from './formats';
import { type Piece, framed, group, inline, line, text } from './layout';
import type { Receipt } from './receipt';
import { textStyles } from './text-styles';
import { texts } from './texts';

const BALL_RADIUS = 35;
const BALL_SPACE = 10;
const BALLS_IN_FIRST_ROW = 6;

export function jackpotBetsBlock(receipt: Receipt, { markets }: JackpotData): void {
  receipt.addRow(receipt.verticalMargin, receipt.left(numberOfBets(texts.numberOfEvents, markets.length)));
  receipt.addLine(10);
  markets.forEach(({ match, selections }, index) => {
    if (index > 0) receipt.addLine(10);
    const { home, away } = match.participants;
    const picked = selections.filter(({ isSelected }) => isSelected).map(({ name }) => name);
    receipt.addRow(10, receipt.left(line(eventLine(match), textStyles.betSportInfo, receipt.lineWidth)));
    const name = away ? `${home} vs ${away}` : home;
    receipt.addRow(0, receipt.left(line(name, textStyles.participants, receipt.lineWidth)));
    receipt.addRow(0, receipt.left(pickLine(shorten(picked.join(', '), 60))));
  });
}

/** A lottery bet on a receipt. Each of its numbers is shown as a ball. */
export function lotteryEntry(receipt: Receipt, _job: MyBet, selection: CouponSelection): Piece {
  const { market, name } = selection.item.selection;
  const parts = matchLines(receipt, selection);
  parts.push(receipt.left(pickLine(market.name), bottomOf(parts)));
  const numbers = name.split(',').map(Number);
  if (numbers.length === 1 && Number.isNaN(numbers[0])) {
    parts.push(receipt.left(text(name, textStyles.participants), bottomOf(parts)));
  } else {
    const balls = numbers.map((number) =>
      framed(text(String(number), textStyles.regular_22), 2 * BALL_RADIUS, 2 * BALL_RADIUS, BALL_RADIUS),
    );
    for (const row of [balls.slice(0, BALLS_IN_FIRST_ROW), balls.slice(BALLS_IN_FIRST_ROW)])
      if (row.length) parts.push(receipt.center(inline(row, BALL_SPACE), bottomOf(parts) + 10));
  }
  return group(...parts, ...rateOf(receipt, selection));
}

const pickLine = (content: string): Piece =>
  inline([text(`${texts.type}: `, textStyles.semibold_italic_18), text(content, textStyles.betMarketInfo)]);

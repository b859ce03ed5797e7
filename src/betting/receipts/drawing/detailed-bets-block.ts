import type { MyBet } from '../../../records/my-bet.model';
import { type CouponSelection, uniqueBetItems } from '../../coupon/coupon';
import { numberOfBets, systemBox, systemTypes } from './bets-block';
import { dateText, moneyText, timeText } from './formats';
import { type Piece, type Placed, at, framed, group, inline, line, text } from './layout';
import type { Receipt } from './receipt';
import { textStyles } from './text-styles';
import { texts } from './texts';
import { isMultisingle } from './title-block';

/** Space for the boxes "LIVE" and "B" (banker) at the paper's right edge, in pixels. */
const MARKS_COLUMN = 110;
/** Distance of the column "Stawka" from the paper's right edge, in pixels. */
const STAKE_COLUMN = 170;

/** All selections of a placed coupon. For a system, a table of the combination sizes follows. */
export function detailedBetsBlock(receipt: Receipt, job: MyBet, entry: typeof betEntry = betEntry): void {
  const { isCompact } = receipt.options;
  const selections = uniqueBetItems(job.bets);
  const [first] = selections;
  // All selections of a compact receipt belong to the same event, which is printed once at the top.
  if (isCompact && first) receipt.addRow(receipt.verticalMargin, ...matchLines(receipt, first));
  const hasStakes = isMultisingle(job) && ['sportsbook', 'virtual-compact'].includes(job.couponFormat);
  const heading = (content: string) => text(`${content}: `, textStyles.bold_italic_16);
  receipt.addRow(
    isCompact ? 0 : receipt.verticalMargin,
    receipt.left(numberOfBets(texts.numberOfBets, job.bets.length)),
    ...(hasStakes ? [at(receipt.width - STAKE_COLUMN, heading(texts.stake))] : []),
    receipt.right(heading(texts.rate)),
  );
  receipt.addLine(10);
  const margin = receipt.verticalMargin / 2;
  selections.forEach((selection, index) => {
    if (index > 0 && !isCompact) receipt.addLine(margin);
    receipt.add(entry(receipt, job, selection), margin);
  });
  if (job.type === 'system') systemRows(receipt, job);
}

function betEntry(receipt: Receipt, job: MyBet, selection: CouponSelection): Piece {
  const { item, bet } = selection;
  const { isCompact } = receipt.options;
  const parts = isCompact ? [] : matchLines(receipt, selection);
  const pickTop = bottomOf(parts);
  const pick = text(`${item.selection.market.name}: ${item.selection.name}`, textStyles.betMarketInfo, {
    wrapAt: receipt.width - 150,
  });
  parts.push(receipt.left(inline([text(`${texts.type}: `, textStyles.semibold_italic_18), pick]), pickTop));
  if (isMultisingle(job)) {
    const stake = text(moneyText(bet.stake.gross, job.currency), textStyles.bold_italic_20);
    parts.push(at(receipt.width - STAKE_COLUMN, stake, bottomOf(parts) + 10));
  }
  parts.push(...rateOf(receipt, selection));
  const banker = receipt.right(framed(text('B', textStyles.bold_26), 33), 35);
  if (item.isBanker) parts.push(banker);
  if (item.isLive && !isCompact) {
    const name = text('LIVE', textStyles.bold_18);
    const live = framed(name, name.width + 8, 25);
    // The box "LIVE" is placed to the left of the banker's box.
    if (item.isBanker) parts.push(at(banker.x - live.width - 6, live, banker.y + 4));
    else parts.push(receipt.right(live, bottomOf(parts) - 27));
  }
  return group(...parts);
}

/** Lines with the match's date, league and opponents. */
export function matchLines(receipt: Receipt, selection: CouponSelection): Placed[] {
  const { match, isBanker } = selection.item;
  const rateWidth = rateOf(receipt, selection)[0]?.piece.width ?? 0;
  const date = line(eventLine(match), textStyles.betSportInfo, receipt.lineWidth - rateWidth - 10);
  // The match's name can normally take the whole line, because the box "LIVE" is printed further down. For a banker,
  // the boxes "B" and "LIVE" are printed at the end of this line.
  const room = receipt.lineWidth - (isBanker ? MARKS_COLUMN : 0);
  return [receipt.left(date), receipt.left(line(match.name, textStyles.participants, room), date.height)];
}

/** For example "24-12-2026 18:30 Piłka nożna - Polska - I liga". */
export function eventLine({ date, sportsGroups }: { date: string; sportsGroups: { name: string }[] }): string {
  // If there is only one sports group, the server sends it without an array.
  const groups = [sportsGroups].flat().map(({ name }) => name);
  return `${dateText(date)} ${timeText(date)} ${groups.join(' - ')}`;
}

export function rateOf(receipt: Receipt, { item }: CouponSelection): Placed[] {
  const { rateType, isCompact } = receipt.options;
  const rate = item.rate[rateType];
  if (!rate || rate === '0') return [];
  return [receipt.right(text(String(rate), isCompact ? textStyles.semibold20 : textStyles.semibold_26))];
}

export const bottomOf = (parts: readonly Placed[]): number => group(...parts).height;

function systemRows(receipt: Receipt, job: MyBet): void {
  const heading = (content: string) => text(content, textStyles.bold_italic_16);
  receipt.addLine(10);
  receipt.addRow(
    30,
    receipt.left(heading(texts.systems)),
    receipt.center(heading(texts.numberOfBets)),
    receipt.right(heading(texts.stake)),
  );
  receipt.addLine(10);
  for (const { label, numberOfBets: count, stakePerBet } of systemTypes(job))
    receipt.addRow(
      10,
      receipt.left(systemBox(label)),
      at(receipt.width / 2, text(String(count), textStyles.semibold_18)),
      receipt.right(text(moneyText(stakePerBet, job.currency), textStyles.semibold_18)),
    );
}

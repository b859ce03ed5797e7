import type { BetJob, JackpotData } from '../receipt-data';
import { moneyText } from './formats';
import { text } from './layout';
import type { Receipt } from './receipt';
import { type textStyles as allStyles, textStyles } from './text-styles';
import { texts } from './texts';

type Style = (typeof allStyles)[keyof typeof allStyles];

/** Odds, stake, tax and possible winnings. */
export function summaryBlock(receipt: Receipt, job: BetJob | JackpotData): void {
  const { isCompact, rateType } = receipt.options;
  const { currency, totalStake, possibleWinnings } = job;
  const pair = (name: string, value: string, margin: number, nameStyle: Style, valueStyle: Style) =>
    receipt.addPair(text(`${name}: `, nameStyle), text(value, valueStyle), margin);
  const amount = (name: string, value: number, margin: number) =>
    pair(name, moneyText(value, currency), margin, textStyles.semibold_italic_22, textStyles.bold_22);
  const addSeparator = () => !isCompact && receipt.addLine(15);

  receipt.addLine(15);
  if (job.type === 'combi' && job.totalRate) {
    const odds = job.totalRate[rateType];
    const shown = typeof odds === 'number' ? odds.toFixed(2) : odds;
    pair(texts.totalOdds, shown, 15, textStyles.semibold_italic_22, textStyles.semibold_26);
    addSeparator();
  }
  amount(texts.totalStake, totalStake.gross, isCompact ? 10 : 15);
  if (job.type === 'jackpot') {
    amount(texts.stakePerLine, job.stakePerLine, 0);
    pair(texts.numberOfLines, String(job.numberOfLines), 0, textStyles.semibold_italic_22, textStyles.bold_22);
  }
  addSeparator();
  const taxMargin = isCompact ? 0 : 15;
  if (totalStake.tax)
    pair(texts.tax, moneyText(totalStake.tax, currency), taxMargin, textStyles.regular_20, textStyles.regular_20);
  else receipt.addRow(taxMargin);

  const hasRange = job.type === 'jackpot' || job.bets.length > 1;
  const { max, min } = possibleWinnings ?? {};
  if (max) amount(hasRange ? texts.maximumPossibleWinnings : texts.possibleWinnings, max, 0);
  if (min && hasRange) amount(texts.minimumPossibleWinnings, min, 0);
}

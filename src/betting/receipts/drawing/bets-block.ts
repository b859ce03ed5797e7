import { getSystemDataTypes } from '../../coupon/system-data';
import type { SystemDataRow } from '../../../records/my-bet.model';
import { type BetJob, type CouponData, isPlaced } from '../receipt-data';
import { type Piece, framed, inline, text } from './layout';
import type { Receipt } from './receipt';
import { textStyles } from './text-styles';
import { texts } from './texts';
import { isMultisingle } from './title-block';

/** Summary of the bets: their number and, depending on the coupon's type, the odds or the combination sizes. */
export function betsBlock(receipt: Receipt, job: BetJob): void {
  const isSystem = job.type === 'system';
  const count = numberOfBets(texts.numberOfBets, job.bets.length);
  const heading = isMultisingle(job) ? '' : `${isSystem ? texts.systemType : texts.rate}: `;
  receipt.addRow(20, receipt.left(count), receipt.right(text(heading, textStyles.bold_italic_16)));
  if (isMultisingle(job) || job.type === 'combi') return;

  receipt.addLine(15);
  if (isSystem) {
    const boxes = systemTypes(job).map(({ label }) => systemBox(label));
    receipt.addRow(15, receipt.left(inline(boxes, 3)));
    return;
  }
  const rate = isPlaced(job) ? undefined : job.bets[0]?.bet_items[0]?.rate[receipt.options.rateType];
  if (rate)
    receipt.addPair(
      text(`${texts.rate}: `, textStyles.semibold_italic_22),
      text(String(rate), textStyles.semibold_26),
      15,
    );
}

export const numberOfBets = (name: string, count: number): Piece =>
  inline([text(`${name}: `, textStyles.semibold_italic_18), text(String(count), textStyles.bold_18)]);

export const systemBox = (label: string): Piece => framed(text(label, textStyles.regular_20), 55, 25);

/**
 * The combination sizes of a system. For a placed coupon they are computed from its bets, because the betslip may have
 * changed.
 */
export function systemTypes(job: CouponData): SystemDataRow[] {
  if (isPlaced(job)) return getSystemDataTypes(job);
  return 'systemData' in job ? ((job.systemData?.types ?? []) as SystemDataRow[]) : [];
}

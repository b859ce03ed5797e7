import type { CouponData } from '../receipt-data';
import { inline, text } from './layout';
import type { Receipt } from './receipt';
import { textStyles } from './text-styles';
import { texts } from './texts';

/** The kind of receipt and, for bets, the kind of coupon. */
export function titleBlock(receipt: Receipt, job: CouponData, title: string): void {
  const type = typeText(job);
  const parts = [text(type ? `${title}: ` : title, textStyles.regular_22), text(type, textStyles.bold_22)];
  receipt.addCentred(inline(parts), 10);
}

function typeText(job: CouponData): string {
  if ('couponFormat' in job && job.couponFormat === 'lottery') return texts.lottery;
  if (isMultisingle(job)) return texts.multisingle;
  return job.type === 'single' || job.type === 'combi' || job.type === 'system' || job.type === 'jackpot'
    ? texts[job.type]
    : '';
}

/** Several singles on one coupon, each with its own stake. */
export const isMultisingle = (job: CouponData): boolean => job.type === 'single' && job.bets.length > 1;

import type { CouponData } from '../receipt-data';
import { inline, text } from './layout';
import type { Receipt } from './receipt';
import { textStyles } from './text-styles';
import { texts } from './texts';

/** The receipt's title and, for bets, the type of coupon. */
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

/** Whether a coupon consists of several single bets, each with its own stake. */
export const isMultisingle = (job: CouponData): boolean => job.type === 'single' && job.bets.length > 1;

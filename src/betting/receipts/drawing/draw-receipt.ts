import { environment } from '../../../environments/environment';
import type { MyBet } from '../../../records/my-bet.model';
import { BetCopyTypes } from '../../../records/shop.enums';
import type { BetslipCouponData } from '../../betslip/services/placing/coupon-data';
import { type CouponData, type JackpotData, type JobNotes, isPlaced } from '../receipt-data';
import { encodeTicket } from '../ticket-code';
import { betsBlock } from './bets-block';
import { type CodeBlock, codeBlock } from './code-block';
import { drawCode } from './code-image';
import { detailedBetsBlock } from './detailed-bets-block';
import { loadFonts } from './fonts';
import { footerBlock } from './footer-block';
import { jackpotBetsBlock, lotteryEntry } from './games-bets-blocks';
import { dateRow, headerBlock } from './header-block';
import { Receipt, type ReceiptOptions } from './receipt';
import {
  dailyReportSummaryBlock,
  payeeBlock,
  payoutSummaryBlock,
  terminalAddedBlock,
  ticketBlock,
} from './slip-blocks';
import { loadSponsors } from './sponsors';
import { summaryBlock } from './summary-block';
import { texts } from './texts';
import { titleBlock } from './title-block';

const DEFAULT_QR_SIZE = 360;
const COMPACT_QR_SIZE = 230;

export interface DrawingOptions extends Omit<ReceiptOptions, 'isCompact'> {
  /** Code of the e-coupon, for the receipt of a betslip that hasn't been placed. */
  eCoupon?: string;
}

/** Draws a receipt as wide as the paper. Throws if the print job is incomplete or the barcode is too wide. */
export async function drawReceipt(
  job: CouponData,
  { eCoupon, ...options }: DrawingOptions,
): Promise<HTMLCanvasElement> {
  await Promise.all([loadFonts(), loadSponsors()]);
  const isCompact = 'couponFormat' in job && job.couponFormat === 'virtual-compact';
  const caption = codeOf(job, eCoupon);
  const size = isCompact ? COMPACT_QR_SIZE : DEFAULT_QR_SIZE;
  const image = caption ? await drawCode(caption, size, options.width) : undefined;
  const start = performance.now();
  const receipt = new Receipt({ ...options, isCompact });
  fill(receipt, job, { image, caption });
  const canvas = receipt.paint();
  // For the benchmark. Browsers keep all measures, so the previous one is cleared first.
  performance.clearMeasures('receipt');
  performance.measure('receipt', { start });
  return canvas;
}

function codeOf(job: CouponData, eCoupon?: string): string | undefined {
  if (job.type === 'merchant') return job.qrCodeValue;
  // Winnings are paid to whoever presents the code.
  if ('id' in job && !job.uuid) throw new Error(`Coupon ${job.id} has no code`);
  if (!('uuid' in job)) return eCoupon;
  if (mustBeConfirmedByCashier(job)) return `POS:${encodeTicket(job.uuid)}`;
  return isUnpayableCopy(job) ? undefined : job.uuid;
}

const isUnpayableCopy = ({ isCopy }: JobNotes): boolean =>
  !!isCopy && environment.merchant.merchantBetCopy === BetCopyTypes.UNPAYABLE_COPY;

const mustBeConfirmedByCashier = (job: CouponData): boolean =>
  environment.merchant.couponMerchantConfirmation.enabled &&
  !job.isLoggedAsMerchant &&
  isPlaced(job) &&
  !['lottery', 'virtual-compact'].includes(job.couponFormat);

function fill(receipt: Receipt, job: CouponData, code: CodeBlock): void {
  switch (job.type) {
    case 'merchant':
      return codeBlock(receipt, { image: code.image });
    case 'terminalMapperConfirmation':
      dateRow(receipt);
      return terminalAddedBlock(receipt, job);
    case 'dailyReport':
      headerBlock(receipt, job);
      titleBlock(receipt, job, texts.reportSummary);
      dailyReportSummaryBlock(receipt, job);
      return footerBlock(receipt, job);
    case 'payoutConfirmation':
    case 'extraPayoutConfirmation':
      headerBlock(receipt, job);
      titleBlock(receipt, job, texts.payoutConfirmation);
      payoutSummaryBlock(receipt, job);
      if (job.type === 'extraPayoutConfirmation') payeeBlock(receipt, job);
      footerBlock(receipt, job);
      return codeBlock(receipt, { couponNumber: job.myBet.id });
    case 'jackpot':
      return betConfirmationCoupon(receipt, job, code);
    default:
      if (!isPlaced(job)) return previewCoupon(receipt, job, code);
      return mustBeConfirmedByCashier(job)
        ? betConfirmationTicket(receipt, job, code)
        : betConfirmationCoupon(receipt, job, code);
  }
}

function previewCoupon(receipt: Receipt, job: JobNotes & BetslipCouponData, code: CodeBlock): void {
  headerBlock(receipt, job);
  titleBlock(receipt, job, texts.previewTicket);
  betsBlock(receipt, job);
  summaryBlock(receipt, job);
  // The bets on this receipt haven't been placed, so its footer must not say that the player's account is charged.
  footerBlock(receipt, { ...job, isLoggedAsPlayer: false });
  codeBlock(receipt, { ...code, heading: texts.notConfirmation });
}

function betConfirmationCoupon(receipt: Receipt, job: JobNotes & (MyBet | JackpotData), code: CodeBlock): void {
  headerBlock(receipt, job);
  titleBlock(receipt, job, texts.confirmationOfTheBet);
  if (job.type === 'jackpot') jackpotBetsBlock(receipt, job);
  else if (job.couponFormat === 'lottery') detailedBetsBlock(receipt, job, lotteryEntry);
  else if (receipt.options.withoutParticipantsSection) betsBlock(receipt, job);
  else detailedBetsBlock(receipt, job);
  summaryBlock(receipt, job);
  footerBlock(receipt, job);
  codeBlock(receipt, { ...code, couponNumber: job.id });
}

function betConfirmationTicket(receipt: Receipt, job: JobNotes & MyBet, { image }: CodeBlock): void {
  headerBlock(receipt, job);
  ticketBlock(receipt, job);
  codeBlock(receipt, { image });
}

import { environment } from '../../../environments/environment';
import { text, picture } from './layout';
import type { Receipt } from './receipt';
import { textStyles } from './text-styles';
import { texts } from './texts';

export interface CodeBlock {
  heading?: string;
  couponNumber?: number;
  /** The receipt's barcode or QR code. Some receipts have none, such as the confirmation of a payout. */
  image?: HTMLCanvasElement;
  /** The code as text, printed below the image. */
  caption?: string;
}

/** The end of a receipt: the coupon's number, the barcode or QR code, and the operator's address. */
export function codeBlock(receipt: Receipt, { heading, couponNumber, image, caption }: CodeBlock): void {
  const margin = receipt.verticalMargin;
  if (!receipt.options.isCompact) receipt.addHalfLine(30);
  if (heading) receipt.addCentred(text(heading, textStyles.semibold_16), margin);
  if (couponNumber)
    receipt.addCentred(text(`${texts.couponNumber}: ${couponNumber}`, textStyles.qrCouponNumber), margin);
  if (image) receipt.addCentred(picture(image), margin);
  if (image && caption) receipt.addCentred(text(caption, textStyles.uuid), margin);
  const { couponCompanyAddress } = environment.terminal;
  if (couponCompanyAddress)
    receipt.addRow(
      margin,
      receipt.left(text(couponCompanyAddress, textStyles.address, { wrapAt: receipt.width - 40 })),
    );
}

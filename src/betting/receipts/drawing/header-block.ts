import { environment } from '../../../environments/environment';
import { DatePrintingOptions } from '../../../records/shop.enums';
import type { JobNotes } from '../receipt-data';
import { dateText, timeText } from './formats';
import { type Placed, inline, text } from './layout';
import { logo } from './logo';
import type { Receipt } from './receipt';
import { textStyles } from './text-styles';
import { texts } from './texts';

export function headerBlock(receipt: Receipt, job: JobNotes & { created?: string }): void {
  const { isCompact, address } = receipt.options;
  receipt.addCentred(logo(isCompact ? 0.7 : 1), isCompact ? 5 : 20);
  dateRow(receipt, job.created);

  const parts: Placed[] = [];
  if (address) parts.push(receipt.left(text(address, textStyles.semibold_italic_20)));
  if (job.isCopy) parts.push(receipt.right(text(texts.copy, textStyles.bold_italic_20)));
  receipt.addRow(0, ...parts);

  if (environment.terminal.printLoginInfo && job.username)
    receipt.addRow(isCompact ? 0 : 30, receipt.left(text(`Terminal: ${job.username}`, textStyles.brandLabel)));
}

export function dateRow(receipt: Receipt, created?: string): void {
  const isServerTime = environment.terminal.couponDate === DatePrintingOptions.SERVER && created;
  const time = isServerTime ? new Date(created) : receipt.options.printedAt;
  receipt.addPair(
    text(`${texts.weekdays[time.getDay()]} ${dateText(time)}`, textStyles.semibold_italic_20),
    inline([
      text(`${texts.hour}: `, textStyles.regular_italic_20),
      text(timeText(time), textStyles.semibold_italic_20),
    ]),
    receipt.options.isCompact ? 15 : 30,
  );
}

import { environment } from '../../../environments/environment';
import type { JobNotes } from '../receipt-data';
import { text } from './layout';
import type { Receipt } from './receipt';
import { sponsors } from './sponsors';
import { textStyles } from './text-styles';
import { texts } from './texts';

export function footerBlock(receipt: Receipt, job: JobNotes): void {
  const { isCompact, withoutParticipantsSection } = receipt.options;
  if (!isCompact) receipt.addHalfLine(20);
  const picture = sponsors();
  if (picture) {
    receipt.addCentred(text(texts.sponsors, textStyles.semibold_italic_17), 20);
    receipt.addCentred(picture, 5);
  }
  receipt.addCentred(text(siteName(), textStyles.semibold_italic_24), picture ? 5 : 20);
  const note = (content: string, edges: number) =>
    receipt.addCentred(text(content, textStyles.regular_16, { wrapAt: receipt.width - edges, isCentred: true }), 20);
  if (job.isLoggedAsPlayer) note(texts.loggedAsUserWarning, withoutParticipantsSection ? 200 : 50);
  if (withoutParticipantsSection) note(texts.withoutParticipantsSection, 200);
}

/**
 * The host name printed on receipts. The phone app's pages are local files without a host, so there the content
 * service's host is printed.
 */
const siteName = (): string => location.hostname || new URL(environment.gatewaysUrl.cms).hostname;

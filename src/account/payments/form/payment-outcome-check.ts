import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { CommonModalService } from '../../../core/messages/common-modal.service';
import { requireFields } from '../../../core/requests/require-fields';
import { type PaymentSubmitResponse, TransactionStatus, type UserTransaction } from '../../../records/payments.model';
import { CANNOT_TELL } from '../../../session/commands';
import { type OutcomeCheck, stateBefore } from '../../../session/outcome-checks';
import { PlayerSession } from '../../../session/player-session';
import { readAllPages } from '../../pages/player-pages';
import { PaymentService } from '../payment.service';

const SENT_TWICE = 'Przez zerwane połączenie zlecenie dotarło do nas dwa razy. Sprawdź historię płatności.';

/** Used instead of a lost response if the withdrawal turns out to be in progress. */
const ACCEPTED: PaymentSubmitResponse = { message: 'Wypłata została przyjęta do realizacji.' };

/**
 * States of payments that weren't made. "Created" is one of them, because some services use it for refused payments.
 */
const NOT_MADE: readonly TransactionStatus[] = [
  TransactionStatus.CREATED,
  TransactionStatus.FAILED,
  TransactionStatus.CANCELLED,
];

export interface PaymentOutcomeCheck extends OutcomeCheck<PaymentSubmitResponse> {
  /**
   * Warns the player if his payment was made twice. Without idempotency keys, the server treats a request that the
   * browser repeats as a new payment. Called when the server has confirmed a payment.
   */
  warnIfDuplicate: () => void;
}

/** Payments in the history have no id. Only what never changes identifies them, so their status doesn't. */
const dateTypeAndValue = ({ date, transaction_type: type, transaction_value: value }: UserTransaction): string =>
  `${date} ${type} ${value}`;

/**
 * Finds out whether a payment was made although its response was lost. If it was made, the player's list of payments
 * has a new row. Don't just count the rows: an older one may have left the list in the meantime, and the new one would
 * be overlooked. A terminal's history contains only the last three minutes.
 */
export function paymentOutcomeChecks(): (kind: 'deposit' | 'withdrawal') => PaymentOutcomeCheck {
  const payments = inject(PaymentService);
  const session = inject(PlayerSession);
  const messages = inject(CommonModalService);
  const readHistory = () => payments.getUserTransactions().pipe(requireFields('results'), session.forThisPlayer());
  const readWithdrawals = () => readAllPages((page) => payments.getUserWithdrawals(page)).pipe(session.forThisPlayer());
  /** The newest payments come first, so a new deposit is on the first page of the history. */
  const ofDeposits = () => {
    const { readBefore, state: before } = stateBefore(readHistory);
    const newRows = async () => {
      const known = (await before()).results.map(dateTypeAndValue);
      const { results } = await firstValueFrom(readHistory());
      const added = results.filter((row) => !known.includes(dateTypeAndValue(row)));
      return added.filter(({ transaction_type: type, status }) => type === 'D' && !NOT_MADE.includes(status)).length;
    };
    return { readBefore, newRows, found: CANNOT_TELL } as const;
  };
  /**
   * Looks for the new withdrawal among the withdrawals in progress, because the payment history also contains refused
   * withdrawals.
   */
  const ofWithdrawals = () => {
    const { readBefore, state: before } = stateBefore(readWithdrawals);
    const newRows = async () => {
      const known = (await before()).map(({ id }) => id);
      return (await firstValueFrom(readWithdrawals())).filter(({ id }) => !known.includes(id)).length;
    };
    return { readBefore, newRows, found: ACCEPTED };
  };
  return (kind) => {
    const { readBefore, newRows, found } = kind === 'withdrawal' ? ofWithdrawals() : ofDeposits();
    return {
      readBefore,
      checkOutcome: async () => (await newRows()) > 0 && found,
      warnIfDuplicate: () =>
        void newRows().then(
          (count) => count > 1 && messages.error({ message: SENT_TWICE }),
          () => undefined,
        ),
    };
  };
}

import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { CommonModalService } from '../../../core/messages/common-modal.service';
import { requireFields } from '../../../core/requests/require-fields';
import { type PaymentSubmitResponse, TransactionStatus } from '../../../records/payments.model';
import { CANNOT_TELL } from '../../../session/commands';
import { type LookUp, stateBefore } from '../../../session/look-ups';
import { PlayerSession } from '../../../session/player-session';
import { readAllPages } from '../../pages/player-pages';
import { PaymentService } from '../payment.service';

const SENT_TWICE = 'Przez zerwane połączenie zlecenie dotarło do nas dwa razy. Sprawdź historię płatności.';

/** Used as the answer to a withdrawal whose own answer was lost, once the withdrawal is found under way. */
const ACCEPTED: PaymentSubmitResponse = { message: 'Wypłata została przyjęta do realizacji.' };

/** States of payments that haven't been made: some services note a refused one as "created". */
const NOT_MADE: readonly TransactionStatus[] = [
  TransactionStatus.CREATED,
  TransactionStatus.FAILED,
  TransactionStatus.CANCELLED,
];

export interface PaymentLookUp extends LookUp<PaymentSubmitResponse> {
  /**
   * Called when the server has confirmed a payment: tells the player if he has paid twice. Without idempotency keys, a
   * request that the browser repeats by itself is a second payment.
   */
  tellIfTwice: () => void;
}

/** Finds out whether a payment without an answer was made: the player's list of payments has a new row then. */
export function paymentLookUps(): (kind: 'deposit' | 'withdrawal') => PaymentLookUp {
  const payments = inject(PaymentService);
  const session = inject(PlayerSession);
  const messages = inject(CommonModalService);
  const readHistory = () =>
    payments.getUserTransactions().pipe(requireFields('count', 'results'), session.forThisPlayer());
  const readWithdrawals = () => readAllPages((page) => payments.getUserWithdrawals(page)).pipe(session.forThisPlayer());
  const ofDeposits = () => {
    const { lookBefore, state: before } = stateBefore(readHistory);
    const newRows = async () => {
      const known = (await before()).count;
      const { count, results } = await firstValueFrom(readHistory());
      // The newest payments come first.
      const added = results.slice(0, Math.max(0, count - known));
      return added.filter(({ transaction_type: type, status }) => type === 'D' && !NOT_MADE.includes(status)).length;
    };
    return { lookBefore, newRows, found: CANNOT_TELL } as const;
  };
  /**
   * Looks for a new withdrawal among those under way, as the history notes refused ones, too. The rows aren't just
   * counted: an older one may have left that list meanwhile.
   */
  const ofWithdrawals = () => {
    const { lookBefore, state: before } = stateBefore(readWithdrawals);
    const newRows = async () => {
      const known = (await before()).map(({ id }) => id);
      return (await firstValueFrom(readWithdrawals())).filter(({ id }) => !known.includes(id)).length;
    };
    return { lookBefore, newRows, found: ACCEPTED };
  };
  return (kind) => {
    const { lookBefore, newRows, found } = kind === 'withdrawal' ? ofWithdrawals() : ofDeposits();
    return {
      lookBefore,
      lookUp: async () => (await newRows()) > 0 && found,
      tellIfTwice: () =>
        void newRows().then(
          (count) => count > 1 && messages.error({ message: SENT_TWICE }),
          () => undefined,
        ),
    };
  };
}

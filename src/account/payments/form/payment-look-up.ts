import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { CommonModalService } from '../../../core/messages/common-modal.service';
import { having } from '../../../core/requests/having';
import { type PaymentSubmitResponse, TransactionStatus, type UserTransaction } from '../../../records/payments.model';
import { CANNOT_TELL } from '../../../session/commands';
import { type LookUp, earlier } from '../../../session/look-ups';
import { PlayerSession } from '../../../session/player-session';
import { PaymentService } from '../payment.service';

const SENT_TWICE = 'Przez zerwane połączenie zlecenie dotarło do nas dwa razy. Sprawdź historię płatności.';

/** A withdrawal that stands in the history needs no more of its answer. */
const ACCEPTED: PaymentSubmitResponse = { message: 'Wypłata została przyjęta do realizacji.' };

const stands = ({ status }: UserTransaction): boolean =>
  status !== TransactionStatus.FAILED && status !== TransactionStatus.CANCELLED;

export interface PaymentLookUp extends LookUp<PaymentSubmitResponse> {
  /** After a "yes": without keys the browser's own second request is a second payment. */
  tellIfTwice: () => void;
}

/** Finds a payment by the new rows of the history. */
export function paymentLookUps(): (kind: 'deposit' | 'withdrawal') => PaymentLookUp {
  const payments = inject(PaymentService);
  const session = inject(PlayerSession);
  const messages = inject(CommonModalService);
  const readHistory = () => payments.getUserTransactions().pipe(having('count', 'results'), session.forThisPlayer());
  return (kind) => {
    const [type, found] = kind === 'withdrawal' ? (['W', ACCEPTED] as const) : (['D', CANNOT_TELL] as const);
    const { lookBefore, state: before } = earlier(readHistory);
    const newRows = async () => {
      const known = (await before()).count;
      const { count, results } = await firstValueFrom(readHistory());
      // The newest come first.
      return results.filter((row, index) => index < count - known && row.transaction_type === type && stands(row))
        .length;
    };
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

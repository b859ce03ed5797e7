import { inject } from '@angular/core';
import { firstValueFrom, map } from 'rxjs';
import { CommonModalService } from '../../../core/messages/common-modal.service';
import { having } from '../../../core/requests/having';
import type { PaymentSubmitResponse } from '../../../records/payments.model';
import { CANNOT_TELL } from '../../../session/commands';
import { type LookUp, earlier } from '../../../session/look-ups';
import { PlayerSession } from '../../../session/player-session';
import { PaymentService } from '../payment.service';

const SENT_TWICE = 'Przez zerwane połączenie zlecenie dotarło do nas dwa razy. Sprawdź historię płatności.';

/** A withdrawal that stands in the history needs no more of its answer. */
export const ACCEPTED: PaymentSubmitResponse = { message: 'Wypłata została przyjęta do realizacji.' };

export interface PaymentLookUp extends LookUp<PaymentSubmitResponse> {
  /** After a "yes": without keys the browser's own second request is a second payment. */
  tellIfTwice: () => void;
}

/** Finds a payment by the new rows of the history. `found` stands for its answer, where none is needed to go on. */
export function paymentLookUps(): (found?: PaymentSubmitResponse) => PaymentLookUp {
  const payments = inject(PaymentService);
  const session = inject(PlayerSession);
  const messages = inject(CommonModalService);
  const countRows = () =>
    payments.getUserTransactions().pipe(
      having('count'),
      map(({ count }) => count),
      session.forThisPlayer(),
    );
  return (found) => {
    const { lookBefore, state: before } = earlier(countRows);
    const newRows = async () => {
      const count = await before();
      return (await firstValueFrom(countRows())) - count;
    };
    return {
      lookBefore,
      // After silence it may still come: the service may be talking to a bank.
      lookUp: async (refused) => ((await newRows()) > 0 ? (found ?? CANNOT_TELL) : !refused && CANNOT_TELL),
      tellIfTwice: () =>
        void newRows().then(
          (count) => count > 1 && messages.error({ message: SENT_TWICE }),
          () => undefined,
        ),
    };
  };
}

import { Service, inject } from '@angular/core';
import { EMPTY, type Observable, catchError, defer, filter, map, of, repeat, switchMap, take, timer } from 'rxjs';
import { SnackbarService } from '../../../core/messages/snackbar.service';
import { refusalOf } from '../../../core/requests/command';
import type { UserApiError } from '../../../records/session.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { PlayerSession } from '../../../session/player-session';
import { allServerMessages } from '../../../ui/forms/server-messages';
import { PAID } from '../form/payment-outcome';
import { PaymentService } from '../payment.service';

export const BLIK_INTERVAL = 2000;
/** Five minutes: by then hardly anybody still confirms, and the phone's battery counts. */
const PROMPT_READS = 150;
const LATE_INTERVAL = 30_000;

export const NOT_CONFIRMED = 'Płatność BLIK nie została potwierdzona.';

export type BlikEnd = { isPaid: true } | { isPaid: false; refusal: UserApiError };

export interface BlikPayment {
  /** Set by the form that shows the payment; gives whether the player sees it there. */
  tell?: (end: BlikEnd) => boolean;
}

/** Payments that wait for a "yes" on the player's phone. They go on, and are told, when their form has gone. */
@Service()
export class BlikPaymentsService {
  private readonly paymentService = inject(PaymentService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly session = inject(PlayerSession);
  private readonly snackbarService = inject(SnackbarService);
  private readonly latest = this.session.state<Readonly<Partial<Record<number, BlikPayment>>>>({});

  follow(method: number, reference: string): void {
    const payment: BlikPayment = {};
    this.latest.update((all) => ({ ...all, [method]: payment }));
    this.endOf(reference)
      .pipe(this.session.forThisPlayer())
      .subscribe((end) => {
        if (this.ofMethod(method) === payment) this.latest.update((all) => ({ ...all, [method]: undefined }));
        if (end.isPaid) this.authorizationService.intervalBalanceRequest();
        if (payment.tell?.(end)) return;
        this.session.tellUnseenChange();
        this.snackbarService.show({ content: end.isPaid ? PAID : (allServerMessages(end.refusal) ?? NOT_CONFIRMED) });
      });
  }

  /** The latest one, as long as it waits. */
  ofMethod(method: number): BlikPayment | undefined {
    return this.latest()[method];
  }

  /** A lost connection or a broken server ends nothing: the player would be invited to pay a second time. */
  private endOf(reference: string): Observable<BlikEnd> {
    const status = defer(() => this.paymentService.getConfirmTpayStatus(reference)).pipe(
      filter((answer) => !!answer?.status),
      map((): BlikEnd => ({ isPaid: true })),
      catchError((failure: unknown) => {
        const told = refusalOf(failure);
        // That nobody is logged in any more says nothing of the payment either.
        const isEnd = told && ![401, 403].includes(told.status);
        return isEnd ? of<BlikEnd>({ isPaid: false, refusal: told.refusal }) : EMPTY;
      }),
    );
    const pause = (reads: number) => timer(reads < PROMPT_READS ? BLIK_INTERVAL : LATE_INTERVAL);
    return timer(BLIK_INTERVAL).pipe(
      switchMap(() => status.pipe(repeat({ delay: pause }))),
      take(1),
    );
  }
}

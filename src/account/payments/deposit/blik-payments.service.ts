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
/** After this many polls (five minutes), the app polls less often, to save the phone's battery. */
const FAST_POLLS = 150;
const LATE_INTERVAL = 30_000;

export const NOT_CONFIRMED = 'Płatność BLIK nie została potwierdzona.';

export type BlikEnd = { isPaid: true } | { isPaid: false; refusal: UserApiError };

export interface BlikPayment {
  /** Set by the payment's form to show how the payment has ended. Returns whether the player sees the result. */
  onEnd?: (end: BlikEnd) => boolean;
}

/**
 * Polls BLIK payments until the player has confirmed them on his phone or they have failed. He sees the result even if
 * he has left the form.
 */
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
        if (payment.onEnd?.(end)) return;
        this.session.reloadOpenPages();
        this.snackbarService.show({ content: end.isPaid ? PAID : (allServerMessages(end.refusal) ?? NOT_CONFIRMED) });
      });
  }

  /** The latest unfinished BLIK payment of a deposit method. */
  ofMethod(method: number): BlikPayment | undefined {
    return this.latest()[method];
  }

  /**
   * Emits the result of a payment. Lost connections and server errors are ignored, because reporting them as a failure
   * would invite the player to pay again.
   */
  private endOf(reference: string): Observable<BlikEnd> {
    const status = defer(() => this.paymentService.getConfirmTpayStatus(reference)).pipe(
      filter((answer) => !!answer?.status),
      map((): BlikEnd => ({ isPaid: true })),
      catchError((failure: unknown) => {
        const refused = refusalOf(failure);
        // A 401 or 403 means that the player is logged out, not that the payment has failed.
        const isEnd = refused && ![401, 403].includes(refused.status);
        return isEnd ? of<BlikEnd>({ isPaid: false, refusal: refused.refusal }) : EMPTY;
      }),
    );
    const pause = (reads: number) => timer(reads < FAST_POLLS ? BLIK_INTERVAL : LATE_INTERVAL);
    return timer(BLIK_INTERVAL).pipe(
      switchMap(() => status.pipe(repeat({ delay: pause }))),
      take(1),
    );
  }
}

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
/**
 * Number of frequent polls, which take five minutes. After them the app polls rarely: hardly anybody still confirms a
 * payment by then, and polling drains the phone's battery.
 */
const PROMPT_READS = 150;
const LATE_INTERVAL = 30_000;

export const NOT_CONFIRMED = 'Płatność BLIK nie została potwierdzona.';

export type BlikEnd = { isPaid: true } | { isPaid: false; refusal: UserApiError };

export interface BlikPayment {
  /** Set by the payment's form. Shows there how the payment has ended, and returns whether the player sees it. */
  onEnd?: (end: BlikEnd) => boolean;
}

/**
 * BLIK payments that the player still has to confirm on his phone. Each is polled until it ends, and the player sees
 * the outcome even if he has left the form.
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
        this.session.tellUnseenChange();
        this.snackbarService.show({ content: end.isPaid ? PAID : (allServerMessages(end.refusal) ?? NOT_CONFIRMED) });
      });
  }

  /** The latest BLIK payment of a deposit method, as long as it waits for the player. */
  ofMethod(method: number): BlikPayment | undefined {
    return this.latest()[method];
  }

  /**
   * Emits how a payment has ended. A lost connection or a server error doesn't count as an end: the player would be
   * invited to pay a second time.
   */
  private endOf(reference: string): Observable<BlikEnd> {
    const status = defer(() => this.paymentService.getConfirmTpayStatus(reference)).pipe(
      filter((answer) => !!answer?.status),
      map((): BlikEnd => ({ isPaid: true })),
      catchError((failure: unknown) => {
        const refused = refusalOf(failure);
        // A refusal because nobody is logged in any more says nothing about the payment.
        const isEnd = refused && ![401, 403].includes(refused.status);
        return isEnd ? of<BlikEnd>({ isPaid: false, refusal: refused.refusal }) : EMPTY;
      }),
    );
    const pause = (reads: number) => timer(reads < PROMPT_READS ? BLIK_INTERVAL : LATE_INTERVAL);
    return timer(BLIK_INTERVAL).pipe(
      switchMap(() => status.pipe(repeat({ delay: pause }))),
      take(1),
    );
  }
}

import { DestroyRef, type Signal, inject, signal } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import type { Observable } from 'rxjs';
import { SnackbarService } from '../../core/messages/snackbar.service';
import { type Outcome, outcomeNow } from '../../core/requests/command';
import type { PaymentSubmitResponse } from '../../records/payments.model';
import { PlayerSession } from '../../session/player-session';
import {
  type MessageRules,
  OPERATION_FAILED,
  type OtherMessages,
  SERVER_SIDE,
  showServerMessages,
} from '../../ui/forms/server-messages';
import { failureText, isPaymentAnswer } from './payment-outcome';

export interface PaymentSubmission {
  readonly isSending: Signal<boolean>;
  /** Nobody knows what became of the last one. */
  readonly isUnknown: Signal<boolean>;
  send(payment: Observable<PaymentSubmitResponse>, follow: (result: Outcome<PaymentSubmitResponse>) => void): void;
}

/** Sends the payments of one form. A failure is told also when the player doesn't see the form any more. */
export function paymentSubmission(form: FormGroup, isVisible: () => boolean): PaymentSubmission {
  const snackbarService = inject(SnackbarService);
  const destroyRef = inject(DestroyRef);
  // Whoever logs in while a payment is under way has nothing to do with it.
  const isSending = inject(PlayerSession).state(false);
  const isUnknown = signal(false);
  return {
    isSending: isSending.asReadonly(),
    isUnknown: isUnknown.asReadonly(),
    send(payment, follow) {
      isSending.set(true);
      isUnknown.set(false);
      // The words of an earlier answer say nothing of this payment.
      showServerMessages(form, undefined);
      form.setErrors(null);
      payment.pipe(outcomeNow({ isDone: isPaymentAnswer })).subscribe((result) => {
        if (!isSending()) return;
        isSending.set(false);
        isUnknown.set(result.state === 'unknown');
        if (result.state !== 'done' && (destroyRef.destroyed || !isVisible()))
          snackbarService.show({ content: failureText(result) });
        follow(result);
      });
    },
  };
}

interface RefusalRules extends MessageRules {
  otherwise?: string;
  /** Fields that can't show their words now. */
  hidden?: readonly string[];
}

/** Puts a refusal's words on the fields that they are about, and all others on the form: none goes without a word. */
export function showRefusal(
  form: FormGroup,
  refusal: unknown,
  { otherwise = OPERATION_FAILED, hidden = [], ...rules }: RefusalRules = {},
): OtherMessages {
  const messages = showServerMessages(form, refusal, rules);
  const isAnswered = Object.values(form.controls).some((control) => control.hasError(SERVER_SIDE));
  const unseen = hidden.map((name) => form.get([name])?.getError(SERVER_SIDE) as string | undefined);
  const text = [messages.rest, ...unseen].filter(Boolean).join(' ') || (isAnswered ? undefined : otherwise);
  if (text) form.setErrors({ [SERVER_SIDE]: text });
  return messages;
}

import { Service, type Signal, computed, effect, inject, signal } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import type { Command } from '../../../core/requests/command';
import { PaymentAction, type PaymentSubmitResponse } from '../../../records/payments.model';
import { commands } from '../../../session/commands';
import { PlayerSession } from '../../../session/player-session';
import {
  type MessageRules,
  OPERATION_FAILED,
  type OtherMessages,
  SERVER_SIDE,
  showServerMessages,
} from '../../../ui/forms/server-messages';
import type { PaymentBody } from './payment-body';
import type { PaymentLookUp } from './payment-look-up';
import { CONFIRM_ON_PHONE, UNKNOWN_OUTCOME } from './payment-outcome';

interface PaymentSubmission {
  readonly isSending: Signal<boolean>;
  /** Nobody knows what became of the last payment of this form. */
  readonly isUnknown: Signal<boolean>;
  /**
   * Sends a payment. `onSuccess` handles the answer, even if the form has closed by then. Returns a refusal that the
   * form has to show.
   */
  send(
    body: PaymentBody,
    pay: () => Command<PaymentSubmitResponse>,
    onSuccess: (answer: PaymentSubmitResponse) => void,
  ): Promise<object | undefined>;
}

/**
 * Payments that have no answer yet. They outlive their forms: a player who leaves the page and comes back must not pay
 * twice by mistake.
 */
@Service()
class OpenPayments {
  private readonly session = inject(PlayerSession);
  /** Payments that are on their way, by the names of their forms. */
  readonly sent = this.session.state<readonly { name: string }[]>([]);
  /**
   * Payments of unknown outcome, by their form and the values typed there. If the player sends the same payment again,
   * it keeps its idempotency key, so that it is booked only once.
   */
  readonly unconfirmed = this.session.state<Readonly<Partial<Record<string, Command<PaymentSubmitResponse>>>>>({});
}

/**
 * Called by the pages that list payments. Once the player has seen there what became of a payment without an answer,
 * paying the same again is a new payment.
 */
export function forgetUnconfirmedPayments(rows: Signal<unknown>): void {
  const { unconfirmed } = inject(OpenPayments);
  effect(() => {
    if (rows()) unconfirmed.set({});
  });
}

/** Sends the payments of one form. `nameOf` tells this form from the other payment forms. */
export function paymentSubmission(
  form: FormGroup,
  isVisible: () => boolean,
  nameOf: () => string,
  lookUpOf?: () => PaymentLookUp,
): PaymentSubmission {
  const sender = commands(isVisible);
  const { sent, unconfirmed } = inject(OpenPayments);
  const { player } = inject(PlayerSession);
  const isSending = computed(() => sent().some(({ name }) => name === nameOf()));
  const isUnknown = signal(false);
  return {
    isSending,
    isUnknown: isUnknown.asReadonly(),
    async send(body, pay, onSuccess) {
      if (isSending()) return undefined;
      const payer = player();
      const turn = { name: nameOf() };
      const paymentKey = turn.name + JSON.stringify(body);
      const payment = unconfirmed()[paymentKey] ?? pay();
      sent.update((all) => [...all, turn]);
      isUnknown.set(false);
      // Clears the messages of an earlier answer, which say nothing of this payment.
      showServerMessages(form, undefined);
      form.setErrors(null);
      const { tellIfTwice, ...lookUp } = lookUpOf?.() ?? {};
      const result = await sender.send(payment, {
        ...lookUp,
        movesMoney: true,
        unknown: UNKNOWN_OUTCOME,
        onSuccess,
        onResult: ({ state }) => {
          // If another player has logged in meanwhile, his payments aren't touched. If the same player has only now
          // become known, as when the app starts, `sent` still holds this payment.
          if (player() !== payer && !sent().includes(turn)) return;
          sent.update((all) => all.filter((one) => one !== turn));
          unconfirmed.update((all) => ({ ...all, [paymentKey]: state === 'unknown' ? payment : undefined }));
          isUnknown.set(state === 'unknown');
          if (state === 'done') tellIfTwice?.();
        },
        notice: (result) => (result.state === 'done' ? wordsOf(result.answer) : result.message),
      });
      return result?.state === 'refused' ? result.refusal : undefined;
    },
  };
}

function wordsOf({ run_action: action, message }: PaymentSubmitResponse): string | undefined {
  // These two next steps have a notice of their own, which leads to the form.
  if (action === PaymentAction.Provider || action === PaymentAction.BlikApplications) return undefined;
  return action === PaymentAction.BlikMessage ? CONFIRM_ON_PHONE : message;
}

interface RefusalRules extends MessageRules {
  otherwise?: string;
  /** Names of hidden fields: the server's messages on them show at the form instead. */
  hidden?: readonly string[];
}

/**
 * Shows a refusal's messages on the fields that they are about, and all others on the form itself. A refusal without
 * any message shows `otherwise`.
 */
export function showRefusal(
  form: FormGroup,
  refusal: object,
  { otherwise = OPERATION_FAILED, hidden = [], ...rules }: RefusalRules = {},
): OtherMessages {
  const messages = showServerMessages(form, refusal, rules);
  const isAnswered = Object.values(form.controls).some((control) => control.hasError(SERVER_SIDE));
  const unseen = hidden.map((name) => form.get([name])?.getError(SERVER_SIDE) as string | undefined);
  const text = [messages.rest, ...unseen].filter(Boolean).join(' ') || (isAnswered ? undefined : otherwise);
  if (text) form.setErrors({ [SERVER_SIDE]: text });
  return messages;
}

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
import type { PaymentOutcomeCheck } from './payment-outcome-check';
import { CONFIRM_ON_PHONE, UNKNOWN_OUTCOME } from './payment-outcome';

interface PaymentSubmission {
  readonly isSending: Signal<boolean>;
  /** Whether the outcome of the form's last payment is unknown. */
  readonly isUnknown: Signal<boolean>;
  /**
   * Sends a payment. `onSuccess` receives the response even if the form is closed by then. Returns a refusal if the
   * form has to show one.
   */
  send(
    body: PaymentBody,
    pay: () => Command<PaymentSubmitResponse>,
    onSuccess: (answer: PaymentSubmitResponse) => void,
  ): Promise<object | undefined>;
}

/**
 * Payments whose outcome isn't known yet. They are kept when their form closes, so that the player doesn't pay twice by
 * mistake.
 */
@Service()
class OpenPayments {
  private readonly session = inject(PlayerSession);
  /** Payments that are being sent, by the names of their forms. */
  readonly sent = this.session.state<readonly { name: string }[]>([]);
  /**
   * Payments whose outcome is unknown, by form and typed values. If the player sends the same payment again, the same
   * idempotency key is used, so that he pays only once.
   */
  readonly unconfirmed = this.session.state<Readonly<Partial<Record<string, Command<PaymentSubmitResponse>>>>>({});
}

/**
 * Forgets payments with an unknown outcome when the list of payments has loaded. The player now sees whether they were
 * made, so if he sends one again, it counts as a new payment.
 */
export function forgetUnconfirmedPayments(rows: Signal<unknown>): void {
  const { unconfirmed } = inject(OpenPayments);
  effect(() => {
    if (rows()) unconfirmed.set({});
  });
}

/** Sends the payments of one form. `nameOf` returns the form's unique name. */
export function paymentSubmission(
  form: FormGroup,
  isVisible: () => boolean,
  nameOf: () => string,
  outcomeCheckOf?: () => PaymentOutcomeCheck,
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
      // `payer` is undefined if the player pays before his user info has arrived.
      const payer = player();
      const inFlight = { name: nameOf() };
      const paymentKey = inFlight.name + JSON.stringify(body);
      const payment = unconfirmed()[paymentKey] ?? pay();
      sent.update((all) => [...all, inFlight]);
      isUnknown.set(false);
      // Clears the server's messages about the previous payment.
      showServerMessages(form, undefined);
      form.setErrors(null);
      const { warnIfDuplicate, ...outcomeCheck } = outcomeCheckOf?.() ?? {};
      const result = await sender.send(payment, {
        ...outcomeCheck,
        movesMoney: true,
        unknown: UNKNOWN_OUTCOME,
        onSuccess,
        onResult: ({ state }) => {
          // Stops here after a logout, because the next player must not see anything about this payment.
          if (player() !== payer && !sent().includes(inFlight)) return;
          sent.update((all) => all.filter((one) => one !== inFlight));
          unconfirmed.update((all) => ({ ...all, [paymentKey]: state === 'unknown' ? payment : undefined }));
          isUnknown.set(state === 'unknown');
          if (state === 'done') warnIfDuplicate?.();
        },
        notice: (result) => (result.state === 'done' ? wordsOf(result.answer) : result.message),
      });
      return result?.state === 'refused' ? result.refusal : undefined;
    },
  };
}

function wordsOf({ run_action: action, message }: PaymentSubmitResponse): string | undefined {
  // `NextSteps` shows its own messages for these two actions.
  if (action === PaymentAction.Provider || action === PaymentAction.BlikApplications) return undefined;
  return action === PaymentAction.BlikMessage ? CONFIRM_ON_PHONE : message;
}

interface RefusalRules extends MessageRules {
  otherwise?: string;
  /** Names of hidden fields. The server's messages about them are shown like messages about the whole form. */
  hidden?: readonly string[];
}

/**
 * Shows the server's messages at their fields, and all other messages for the whole form. If there are no messages,
 * `otherwise` is shown.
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

import { HttpErrorResponse } from '@angular/common/http';
import { FormGroup } from '@angular/forms';
import type { Outcome } from '../../core/requests/command';
import { mayBeOpened, isWebPage } from '../../core/page/web-address';
import { PaymentAction, type PaymentSubmitResponse } from '../../records/payments.model';
import { OPERATION_FAILED, showServerMessages } from '../../ui/forms/server-messages';

export const UNKNOWN_OUTCOME =
  'Nie wiemy, czy operacja doszła do skutku. Zanim spróbujesz ponownie, sprawdź historię płatności.';

/** For a player who doesn't see the form any more. */
export const failureText = (result: Exclude<Outcome<unknown>, { state: 'done' }>): string => {
  if (result.state === 'unknown') return UNKNOWN_OUTCOME;
  const { rest } = showServerMessages(new FormGroup({}), result.refusal);
  return rest ?? OPERATION_FAILED;
};

/** Time to read where the player is being sent. */
export const REDIRECT_DELAY = 2000;

/** Whether an answer really takes the payment on: one that leads to a script or to no page at all does not. */
export function isPaymentAnswer(body: unknown): body is PaymentSubmitResponse {
  if (body === null || typeof body !== 'object' || Array.isArray(body)) return false;
  const { payment_link: link, run_action: action, options } = body as PaymentSubmitResponse;
  if (link) return mayBeOpened(link);
  return action !== PaymentAction.Provider || isWebPage(options?.iframe_src);
}

/** A gateway's "too slow" or "too often" says nothing of what was asked for. */
const NO_ANSWER = [408, 425, 429];

/** Whether the server itself has said "no": after any other failure it may have acted. */
export const isRefusal = (error: unknown): error is HttpErrorResponse =>
  error instanceof HttpErrorResponse && error.status >= 400 && error.status < 500 && !NO_ANSWER.includes(error.status);

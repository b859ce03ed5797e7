import { mayBeOpened, isWebPage } from '../../../core/page/web-address';
import { PaymentAction, type PaymentSubmitResponse } from '../../../records/payments.model';
import { unknownOutcomeMessage } from '../../../session/commands';

export const UNKNOWN_OUTCOME = unknownOutcomeMessage('Zanim spróbujesz ponownie, sprawdź historię płatności.');
export const CONFIRM_ON_PHONE =
  'Proszę potwierdź transakcję na telefonie. Środki zostaną dodane do Twojego portfela po udanej transakcji.';
export const PAID = 'Transakcja zakończona sukcesem. Środki zostały przesłane do Twojego portfela.';

/** Milliseconds before the app leaves for another page, so that the player can read the notice about it. */
export const REDIRECT_DELAY = 2000;

/**
 * Whether the app can use the server's response to a payment. If the response should open a page but contains no safe
 * address, the outcome of the payment counts as unknown.
 */
export function isPaymentAnswer(body: unknown): body is PaymentSubmitResponse {
  if (body === null || typeof body !== 'object' || Array.isArray(body)) return false;
  const { payment_link: link, run_action: action, options } = body as PaymentSubmitResponse;
  if (link) return mayBeOpened(link);
  return action !== PaymentAction.Provider || isWebPage(options?.iframe_src);
}

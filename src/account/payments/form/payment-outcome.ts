import { mayBeOpened, isWebPage } from '../../../core/page/web-address';
import { PaymentAction, type PaymentSubmitResponse } from '../../../records/payments.model';
import { unknownWords } from '../../../session/commands';

export const UNKNOWN_OUTCOME = unknownWords('Zanim spróbujesz ponownie, sprawdź historię płatności.');
export const CONFIRM_ON_PHONE =
  'Proszę potwierdź transakcję na telefonie. Środki zostaną dodane do Twojego portfela po udanej transakcji.';
export const PAID = 'Transakcja zakończona sukcesem. Środki zostały przesłane do Twojego portfela.';

/** Milliseconds in which the player can read that he is being sent to another page. */
export const REDIRECT_DELAY = 2000;

/**
 * Whether an answer means that the payment was accepted. It doesn't if its link would run a script, or if the
 * provider's page has no address.
 */
export function isPaymentAnswer(body: unknown): body is PaymentSubmitResponse {
  if (body === null || typeof body !== 'object' || Array.isArray(body)) return false;
  const { payment_link: link, run_action: action, options } = body as PaymentSubmitResponse;
  if (link) return mayBeOpened(link);
  return action !== PaymentAction.Provider || isWebPage(options?.iframe_src);
}

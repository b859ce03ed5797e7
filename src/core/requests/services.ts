import type { HttpRequest } from '@angular/common/http';
import { environment } from '../../environments/environment';

/** Whether a request goes to one of the operator's services, and not to his site or elsewhere. */
export function isForServices({ url }: HttpRequest<unknown>): boolean {
  const { sportsBookApi, userApi, walletApi, paymentApi } = environment.gatewaysUrl;
  return [sportsBookApi, userApi, walletApi, paymentApi].some((base) => url.startsWith(base));
}

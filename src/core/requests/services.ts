import type { HttpRequest } from '@angular/common/http';
import { environment } from '../../environments/environment';

/** Whether a request goes to the sportsbook, user, wallet or payment service. */
export function isForServices({ url }: HttpRequest<unknown>): boolean {
  const { sportsBookApi, userApi, walletApi, paymentApi } = environment.gatewaysUrl;
  return [sportsBookApi, userApi, walletApi, paymentApi].some((base) => url.startsWith(base));
}

import { type HttpHandlerFn, type HttpRequest, HttpResponse } from '@angular/common/http';
import { Service } from '@angular/core';
import { tap } from 'rxjs';
import { environment } from '../../environments/environment';
import { userApiUrls } from './user-api-urls';

/**
 * Adds the CSRF token to requests to the user, wallet and payment services. The token comes from the latest user info.
 */
@Service()
export class CsrfTokenInterceptor {
  private savedTokenFromUserInfo?: string;
  private readonly userApi = environment.gatewaysUrl.userApi;
  private readonly walletApi = environment.gatewaysUrl.walletApi;
  private readonly paymentApi = environment.gatewaysUrl.paymentApi;

  /** Without a CSRF token, the services refuse every login and every change. */
  get hasToken(): boolean {
    return !!this.savedTokenFromUserInfo;
  }

  intercept(request: HttpRequest<unknown>, next: HttpHandlerFn) {
    if (isBelow(userApiUrls.infoUrl, request.url))
      return next(request).pipe(
        tap((event) => {
          if (!(event instanceof HttpResponse)) return;
          this.savedTokenFromUserInfo = (event.body as { csrf_token?: string } | null)?.csrf_token;
        }),
      );
    if (!this.savedTokenFromUserInfo || !this.takesToken(request)) return next(request);
    return next(request.clone({ setHeaders: { 'X-CSRFToken': this.savedTokenFromUserInfo } }));
  }

  takesToken(request: HttpRequest<unknown>): boolean {
    return [this.userApi, this.walletApi, this.paymentApi].some((base) => isBelow(base, request.url));
  }
}

/**
 * Whether `address` belongs to the service at `base`. Only the beginning is compared, because another site's address
 * may contain `base` in its query.
 */
function isBelow(base: string, address: string): boolean {
  if (!URL.canParse(address) || !URL.canParse(base)) return false;
  return new URL(address).href.startsWith(new URL(base).href);
}

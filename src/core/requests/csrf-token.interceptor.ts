import { type HttpHandlerFn, type HttpRequest, HttpResponse } from '@angular/common/http';
import { Service } from '@angular/core';
import { tap } from 'rxjs';
import { environment } from '../../environments/environment';
import { userApiUrls } from './user-api-urls';

/** Carries the CSRF token of the latest user info to the services that hold the player's account and money. */
@Service()
export class CsrfTokenInterceptor {
  private savedTokenFromUserInfo?: string;
  private readonly userApi = environment.gatewaysUrl.userApi;
  private readonly walletApi = environment.gatewaysUrl.walletApi;
  private readonly paymentApi = environment.gatewaysUrl.paymentApi;

  /** Without a CSRF token the services refuse every login and every other change. */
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
 * Whether a request goes to the service at `base`. Only the address's beginning counts: an outside address may well
 * carry a service's address in its query.
 */
function isBelow(base: string, address: string): boolean {
  if (!URL.canParse(address) || !URL.canParse(base)) return false;
  return new URL(address).href.startsWith(new URL(base).href);
}

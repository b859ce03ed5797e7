import { type HttpErrorResponse, type HttpInterceptorFn } from '@angular/common/http';
import { Injector, inject } from '@angular/core';
import { type Observable, catchError, defaultIfEmpty, map, of, switchMap, throwError } from 'rxjs';
import { CsrfTokenInterceptor } from '../core/requests/csrf-token.interceptor';
import { AuthorizationService } from './authorization.service';
import { Door } from './door/door.service';
import { isThroughDoor } from './door/through-door';
import { PlayerSession } from './player-session';

/**
 * Gets a new token when the server refuses the old one (403), and sends the request again. The server hasn't carried
 * out the refused request. This interceptor must come before the one that adds the token.
 */
export const renewToken: HttpInterceptorFn = (request, next) => {
  const tokens = inject(CsrfTokenInterceptor);
  // `AuthorizationService` sends requests itself, so injecting it here would be circular. It is taken from the injector
  // later.
  const injector = inject(Injector);
  if (request.method === 'GET' || !tokens.takesToken(request)) return next(request);
  return next(request).pipe(
    catchError((refusal: HttpErrorResponse) => {
      if (refusal.status !== 403) return throwError(() => refusal);
      // Fetches a new token. `getInfo()` also checks that the player is still the same, because his request must never
      // be repeated in another player's name. Logins and guests' requests use `whoIsThere()`, which works even while
      // somebody is logging in or out.
      const info: Observable<unknown> =
        isThroughDoor(request) || !injector.get(PlayerSession).isAnybodyShown
          ? injector.get(Door).whoIsThere()
          : injector.get(AuthorizationService).getInfo();
      return info.pipe(
        map(() => true),
        catchError(() => of(false)),
        // `getInfo()` completes without a value if the player has changed, or if somebody starts logging in or out. The
        // refused request isn't repeated then, because it could be sent in somebody else's name.
        defaultIfEmpty(false),
        switchMap((isRenewed) => (isRenewed ? next(request) : throwError(() => refusal))),
      );
    }),
  );
};

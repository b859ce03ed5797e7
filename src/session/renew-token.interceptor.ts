import { type HttpErrorResponse, type HttpInterceptorFn } from '@angular/common/http';
import { Injector, inject } from '@angular/core';
import { type Observable, catchError, defaultIfEmpty, map, of, switchMap, throwError } from 'rxjs';
import { CsrfTokenInterceptor } from '../core/requests/csrf-token.interceptor';
import { AuthorizationService } from './authorization.service';
import { Door } from './door/door.service';
import { isThroughDoor } from './door/through-door';
import { PlayerSession } from './player-session';

/**
 * A server that has lost the session refuses every request with the session's old token (403) before it does anything.
 * The user info brings a new token, and the refused request is sent once more. This interceptor must come before the
 * one that adds the token.
 */
export const renewToken: HttpInterceptorFn = (request, next) => {
  const tokens = inject(CsrfTokenInterceptor);
  // The session sends requests itself, so it can't be injected here: it is taken from the injector when it is needed.
  const injector = inject(Injector);
  if (request.method === 'GET' || !tokens.takesToken(request)) return next(request);
  return next(request).pipe(
    catchError((refusal: HttpErrorResponse) => {
      if (refusal.status !== 403) return throwError(() => refusal);
      // Logins and guests need only the token: `whoIsThere()` gets it even while somebody is logging in or out.
      const info: Observable<unknown> =
        isThroughDoor(request) || !injector.get(PlayerSession).isAnybodyShown
          ? injector.get(Door).whoIsThere()
          : injector.get(AuthorizationService).getInfo();
      return info.pipe(
        map(() => true),
        catchError(() => of(false)),
        // The request for the user info completes without a value when the player has left: what he has sent must not
        // go out in anybody else's name.
        defaultIfEmpty(false),
        switchMap((isRenewed) => (isRenewed ? next(request) : throwError(() => refusal))),
      );
    }),
  );
};

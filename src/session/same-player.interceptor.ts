import { HttpErrorResponse, type HttpInterceptorFn } from '@angular/common/http';
import { Injector, inject } from '@angular/core';
import { defaultIfEmpty, map, switchMap, throwError } from 'rxjs';
import { CommonModalService } from '../core/messages/common-modal.service';
import { CsrfTokenInterceptor } from '../core/requests/csrf-token.interceptor';
import { AuthorizationService } from './authorization.service';
import { isThroughDoor } from './door/through-door';
import { NOT_SENT } from './door/wait-at-door.interceptor';
import { PlayerSession } from './player-session';
import { SharedLogin } from './shared-login.service';

const OTHER_PLAYER = 'W innej karcie zalogowano się na inne konto. Operacja nie została wykonana.';

/**
 * What a player sends must not reach the account of another one who has logged in with the same cookies, in a second
 * tab or outside the app. Where that may have happened, the app first reads the user info to see who is logged in.
 */
export const samePlayer: HttpInterceptorFn = (request, next) => {
  const session = inject(PlayerSession);
  const { url } = request;
  if (request.method === 'GET' || session.player() === undefined || isThroughDoor(request)) return next(request);
  const isAccountChange = inject(CsrfTokenInterceptor).takesToken(request);
  if (!inject(SharedLogin).isInDoubt && (session.isCertain || !isAccountChange)) return next(request);
  const messages = inject(CommonModalService);
  const sender = session.playerHash();
  return inject(Injector)
    .get(AuthorizationService)
    .getInfo()
    .pipe(
      map(() => true),
      // The request for the user info completes without a value when the player changes, or somebody begins to log in
      // or out.
      defaultIfEmpty(false),
      switchMap((isSame) => {
        if (isSame) return next(request);
        const isOther = session.playerHash() !== sender;
        // A player who has been logged out needs no message from here: the session shows its own.
        if (isOther && session.player() !== undefined) messages.error({ message: OTHER_PLAYER });
        const error = { error_message: isOther ? OTHER_PLAYER : NOT_SENT };
        return throwError(() => new HttpErrorResponse({ status: 401, url, error }));
      }),
    );
};

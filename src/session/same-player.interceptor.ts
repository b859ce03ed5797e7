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
 * Keeps a player's command from reaching another player's account. All tabs share one login, so somebody may have
 * switched accounts in another tab. In case of doubt, the app first asks the server who is logged in.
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
      // If the player changes or somebody starts logging in or out, `getInfo()` completes without a value. The command
      // then isn't sent.
      defaultIfEmpty(false),
      switchMap((isSame) => {
        if (isSame) return next(request);
        const isOther = session.playerHash() !== sender;
        // If nobody is logged in any more, `SessionWatch` already shows a message.
        if (isOther && session.player() !== undefined) messages.error({ message: OTHER_PLAYER });
        const error = { error_message: isOther ? OTHER_PLAYER : NOT_SENT };
        return throwError(() => new HttpErrorResponse({ status: 401, url, error }));
      }),
    );
};

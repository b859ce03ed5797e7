import { HttpErrorResponse, type HttpInterceptorFn } from '@angular/common/http';
import { Injector, inject } from '@angular/core';
import { defaultIfEmpty, map, switchMap, throwError } from 'rxjs';
import { CommonModalService } from '../core/messages/common-modal.service';
import { AuthorizationService } from './authorization.service';
import { PlayerSession } from './player-session';
import { SharedLogin } from './shared-login.service';

const OTHER_PLAYER = 'W innej karcie zalogowano się na inne konto. Operacja nie została wykonana.';

/**
 * What a player sends must not reach the account of another one who has logged in in a second tab. Where that may have
 * happened, the user info is asked first.
 */
export const samePlayer: HttpInterceptorFn = (request, next) => {
  const sender = inject(PlayerSession).player();
  if (request.method === 'GET' || sender === undefined || !inject(SharedLogin).isInDoubt) return next(request);
  const messages = inject(CommonModalService);
  const { url } = request;
  return inject(Injector)
    .get(AuthorizationService)
    .getInfo()
    .pipe(
      map(() => true),
      // Ends without a value when the player changes.
      defaultIfEmpty(false),
      switchMap((isSame) => {
        if (isSame) return next(request);
        messages.error({ message: OTHER_PLAYER });
        return throwError(() => new HttpErrorResponse({ status: 401, url, error: { error_message: OTHER_PLAYER } }));
      }),
    );
};

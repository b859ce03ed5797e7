import { HttpErrorResponse, type HttpInterceptorFn } from '@angular/common/http';
import { inject } from '@angular/core';
import { filter, map, merge, switchMap, take, throwError, timer } from 'rxjs';
import { PlayerSession } from '../player-session';
import { Door } from './door.service';
import { isThroughDoor } from './through-door';

/**
 * Milliseconds after which a waiting request fails. This must be shorter than the request's own timeout: a timeout
 * would make the outcome unknown, although the request was never sent.
 */
const LONGEST_WAIT = 8_000;
export const NOT_SENT = 'Trwa logowanie lub wylogowanie. Operacja nie została wykonana.';

/**
 * Holds requests back during a login or logout, because they could reach another person's account. Commands that a
 * player submits during his logout are never sent.
 */
export const waitAtDoor: HttpInterceptorFn = (request, next) => {
  const door = inject(Door);
  const session = inject(PlayerSession);
  if (!door.isBusy || !session.isAnybodyShown || !request.withCredentials || isThroughDoor(request))
    return next(request);
  const { url } = request;
  const isRead = request.method === 'GET';
  const refusal = { status: 401, error: { error_message: NOT_SENT, message: NOT_SENT } };
  const fail = () => throwError(() => new HttpErrorResponse({ url, ...(isRead ? { status: 0 } : refusal) }));
  if (!isRead && door.isLoggingOut()) return fail();
  const isFree = door.isBusy$.pipe(filter((isBusy) => !isBusy));
  const isTooLate = isRead ? timer(LONGEST_WAIT) : merge(timer(LONGEST_WAIT), session.changed$);
  return merge(isFree.pipe(map(() => true)), isTooLate.pipe(map(() => false))).pipe(
    take(1),
    switchMap((mayGo) => (mayGo ? next(request) : fail())),
  );
};

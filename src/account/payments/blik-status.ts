import type { HttpErrorResponse } from '@angular/common/http';
import { EMPTY, type Observable, catchError, defer, filter, map, of, switchMap, take, timer } from 'rxjs';
import { poll } from '../../core/requests/poll';
import { isRefusal } from './payment-outcome';

export const BLIK_INTERVAL = 2000;

export type BlikEnd = { isPaid: true } | { isPaid: false; refusal: HttpErrorResponse };

/**
 * Asks until the payment is confirmed or refused. A lost connection or a broken server ends nothing: the player would
 * be invited to pay a second time.
 */
export const blikEnd = (read: () => Observable<{ status: unknown } | null>): Observable<BlikEnd> =>
  timer(BLIK_INTERVAL).pipe(
    switchMap(() =>
      poll(BLIK_INTERVAL, () =>
        defer(read).pipe(
          filter((answer) => !!answer?.status),
          map((): BlikEnd => ({ isPaid: true })),
          catchError((error: unknown) => (isEnd(error) ? of<BlikEnd>({ isPaid: false, refusal: error }) : EMPTY)),
        ),
      ),
    ),
    take(1),
  );

/** That nobody is logged in any more says nothing of the payment either. */
const isEnd = (error: unknown): error is HttpErrorResponse => isRefusal(error) && error.status !== 401;

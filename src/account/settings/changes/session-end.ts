import type { HttpErrorResponse } from '@angular/common/http';
import { type Observable, catchError, map, of, throwError } from 'rxjs';
import type { AuthorizationService } from '../../../session/authorization.service';

/** Whether the server has shut the player out: a blocked account has no session. */
export const hasSessionEnded = (session: AuthorizationService): Observable<boolean> =>
  session.checkSession().pipe(
    map(() => false),
    catchError((error: HttpErrorResponse) => (error.status === 401 ? of(true) : throwError(() => error))),
  );

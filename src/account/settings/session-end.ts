import { type Observable, map } from 'rxjs';
import type { AuthorizationService } from '../../session/authorization.service';

/** Whether the server has shut the player out: a blocked account has no session. */
export const hasSessionEnded = (session: AuthorizationService): Observable<boolean> =>
  session.whoIsThere().pipe(map((player) => player === undefined));

import { type Observable, map } from 'rxjs';
import { GetInfoStatus, UserType } from '../records/account.enums';
import type { UserInfo } from '../records/session.model';
import type { HttpUserManagerService, UserRequestOptions } from '../core/requests/http-user-manager.service';
import { userApiUrls } from '../core/requests/user-api-urls';

/**
 * Reads the user info. Any other response, such as a gateway's error page, counts as a failure: it must not log anybody
 * out.
 */
export const readUserInfo = (http: HttpUserManagerService, options?: UserRequestOptions): Observable<UserInfo> =>
  http.get<UserInfo | null>(userApiUrls.infoUrl, options).pipe(
    map((info) => {
      if (!info || !Object.values(GetInfoStatus).includes(info.status))
        throw new Error('The user service sent no user info');
      return info;
    }),
  );

/** Login of the person who is logged in, or undefined. A terminal's own account isn't a person. */
export const customerOf = ({ status, login, user_type }: UserInfo): string | undefined =>
  status === GetInfoStatus.LOGGED && user_type !== UserType.terminal ? login : undefined;

import { inject } from '@angular/core';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';
import { AuthorizationService } from '../../session/authorization.service';

/** Whether the next customer registers on this device too, without a login in between. */
export function shopDevice(): () => boolean {
  const session = inject(AuthorizationService);
  return () => config.app === AppType.terminal || session.isLoggedInAsMerchant();
}

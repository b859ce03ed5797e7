import { inject } from '@angular/core';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';
import { AuthorizationService } from '../../session/authorization.service';

/**
 * Whether this is a shop's device, either a terminal or a cashier's. There the next customer may register without a
 * login in between.
 */
export function shopDevice(): () => boolean {
  const session = inject(AuthorizationService);
  return () => config.app === AppType.terminal || session.isLoggedInAsMerchant();
}

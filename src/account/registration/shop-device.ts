import { inject } from '@angular/core';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';
import { AuthorizationService } from '../../session/authorization.service';

/**
 * Whether this is a terminal or a cashier's device. Many customers register there without logging in, so the
 * registration itself must delete the previous customer's data.
 */
export function shopDevice(): () => boolean {
  const session = inject(AuthorizationService);
  return () => config.app === AppType.terminal || session.isLoggedInAsMerchant();
}

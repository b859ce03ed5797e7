import { Component, inject } from '@angular/core';
import { DialogOutletService } from '../../../core/dialogs/dialog-outlet.service';
import { LogoutService } from './logout.service';

/**
 * Logs the player out when this route opens, but only if the app itself has opened it: a link from somebody else must
 * not log the player out.
 */
@Component({ selector: 'logout', template: '' })
export class LogoutComponent {
  constructor() {
    const dialogs = inject(DialogOutletService);
    if (dialogs.hasOpened('logout')) void inject(LogoutService).logOut();
    void dialogs.close('logout');
  }
}

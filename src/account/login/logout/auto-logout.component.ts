import { Component, inject } from '@angular/core';
import { DialogOutletService } from '../../../core/dialogs/dialog-outlet.service';
import { LogoutService } from './logout.service';

/**
 * Opening this dialog logs the player out. It closes at once and shows nothing. Only the app may open it: a link that
 * somebody sent must not log anybody out.
 */
@Component({ selector: 'logout', template: '' })
export class LogoutComponent {
  constructor() {
    const dialogs = inject(DialogOutletService);
    if (dialogs.hasOpened('logout')) void inject(LogoutService).logOut();
    void dialogs.close('logout');
  }
}

import { Component, inject } from '@angular/core';
import { DialogOutletService } from '../../../core/dialogs/dialog-outlet.service';
import { LogoutService } from './logout.service';

/**
 * Opening this dialog is the logout; it is gone again before anything could be read on it. Only the app may open it: an
 * address that somebody sent must not log anybody out.
 */
@Component({ selector: 'logout', template: '' })
export class LogoutComponent {
  constructor() {
    const dialogs = inject(DialogOutletService);
    if (dialogs.hasOpened('logout')) void inject(LogoutService).logOut();
    void dialogs.close('logout');
  }
}

import { Component, inject } from '@angular/core';
import { DialogOutletService } from '../../../core/dialogs/dialog-outlet.service';
import { LogoutService } from './logout.service';

/** Opening this dialog is the logout; it is gone again before anything could be read on it. */
@Component({ selector: 'logout', template: '' })
export class LogoutComponent {
  constructor() {
    inject(LogoutService).logOut();
    void inject(DialogOutletService).close('logout');
  }
}

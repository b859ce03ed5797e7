import { Component, inject } from '@angular/core';
import { LogoutService } from '../login/logout/logout.service';

/**
 * Logs out from a dialog that can't be closed. Without this button, the next customer at a terminal would have to
 * answer in the player's name.
 */
@Component({
  selector: 'log-out-button',
  template: `<button type="button" class="qv-link" (click)="logout.logOut()">Wyloguj</button>`,
  // Places the button at the same distance from the edge as the close button of other dialogs.
  styles: `
    :host {
      margin-right: var(--qv-3);
    }
  `,
})
export class LogOutButtonComponent {
  protected readonly logout = inject(LogoutService);
}

import { Component, inject } from '@angular/core';
import { LogoutService } from '../login/logout/logout.service';

/**
 * Logs out from a dialog that can't be closed: at a terminal, the next customer would otherwise answer in the player's
 * name.
 */
@Component({
  selector: 'log-out-button',
  template: `<button type="button" class="qv-link" (click)="logout.logOut()">Wyloguj</button>`,
  // The button is where other dialogs have their close button, at the same distance from the edge.
  styles: `
    :host {
      margin-right: var(--qv-3);
    }
  `,
})
export class LogOutButtonComponent {
  protected readonly logout = inject(LogoutService);
}

import { Component, inject } from '@angular/core';
import { LogoutService } from '../login/logout/logout.service';

/** Whoever may not close a dialog may leave: at a terminal the next customer would answer in his name. */
@Component({
  selector: 'log-out-key',
  template: `<button type="button" class="qv-link" (click)="logout.logOut()">Wyloguj</button>`,
  // It takes the place of the close button, and keeps the sheet's edge.
  styles: `
    :host {
      margin-right: var(--qv-3);
    }
  `,
})
export class LogOutKeyComponent {
  protected readonly logout = inject(LogoutService);
}

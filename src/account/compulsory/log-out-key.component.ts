import { Component, inject } from '@angular/core';
import { LogoutService } from '../login/logout/logout.service';

/** Whoever may not close a dialog may leave. */
@Component({
  selector: 'log-out-key',
  template: `<button type="button" class="qv-link" (click)="logout.logOut()">Wyloguj</button>`,
})
export class LogOutKeyComponent {
  protected readonly logout = inject(LogoutService);
}

import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { AuthorizationService } from '../../session/authorization.service';

/** Explains why the login dialog has opened by itself. */
@Component({
  selector: 'login-notices',
  host: { style: 'display: contents' },
  template: `
    <!-- Hidden after the login, because the dialog may stay open to let the player choose a PIN. -->
    @if (!isLoggedIn()) {
      @if (params()['autoLoggedOut']) {
        <p class="qv-banner">Oj! Z jakiegoś powodu zostałeś wylogowany. Chcesz się zalogować ponownie?</p>
      }
      @if (params()['redirect']) {
        <p class="qv-banner">Musisz zalogować się aby kontynuować.</p>
      }
    }
  `,
})
export class LoginNoticesComponent {
  protected readonly isLoggedIn = toSignal(inject(AuthorizationService).isLoggedIn);
  protected readonly params = toSignal(inject(ActivatedRoute).queryParams, { requireSync: true });
}

import { Component, inject } from '@angular/core';
import { NavigationService } from './navigation.service';

/**
 * Shown on a player's own page while nobody is logged in: the text says what a login is for, and the button opens it.
 */
@Component({
  selector: 'login-invitation',
  template: `
    <div class="qv-state">
      <p><ng-content /></p>
      <button type="button" class="qv-btn qv-btn-main" (click)="navigation.navigateToLogin()">
        <span class="qv-cap">zaloguj</span>
      </button>
    </div>
  `,
})
export class LoginInvitationComponent {
  protected readonly navigation = inject(NavigationService);
}

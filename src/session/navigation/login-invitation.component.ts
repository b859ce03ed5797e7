import { Component, inject } from '@angular/core';
import { NavigationService } from './navigation.service';

/**
 * Shown to guests on pages that need a login. The content says what the login is for, and the button opens the login
 * dialog.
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

import { Component, effect, inject, untracked } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { onAppResume } from '../../core/live/on-app-resume';
import { AuthorizationService } from '../../session/authorization.service';
import { PlayerSession } from '../../session/player-session';
import { AccountMenuComponent } from '../account-menu/account-menu.component';

/**
 * The frame around the account pages. It closes them when the player logs out, which also deletes everything that he
 * has typed there.
 */
@Component({
  selector: 'settings',
  imports: [AccountMenuComponent, RouterOutlet],
  template: `
    <account-menu />
    @if (isTheirs()) {
      <router-outlet />
    }
  `,
})
export class SettingsComponent {
  protected readonly isTheirs = inject(PlayerSession).state(false);

  constructor() {
    const dialogs = inject(DialogOutletService);
    const authorizationService = inject(AuthorizationService);
    this.isTheirs.set(true);
    // Another player may have logged in from another tab. The refresh notices that, and the page closes, so that
    // nothing typed here is saved to his account.
    onAppResume(() => authorizationService.refreshSession());
    effect(() => {
      if (!this.isTheirs()) untracked(() => void dialogs.changePage('/'));
    });
  }
}

import { Component, effect, inject, untracked } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { onAppResume } from '../../core/live/on-app-resume';
import { AuthorizationService } from '../../session/authorization.service';
import { PlayerSession } from '../../session/player-session';
import { AccountMenuComponent } from '../account-menu/account-menu.component';

/**
 * The frame of the pages of a player's account. When he logs out they close, and all that was typed in them is gone.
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
    // Somebody else may have logged in in another tab: what is typed here must not reach that account.
    onAppResume(() => authorizationService.refreshSession());
    effect(() => {
      if (!this.isTheirs()) untracked(() => void dialogs.changePage('/'));
    });
  }
}

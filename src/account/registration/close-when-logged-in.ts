import { effect, inject } from '@angular/core';
import { AuthorizationService } from '../../session/authorization.service';
import { NavigationService } from '../../session/navigation/navigation.service';
import { PlayerSession } from '../../session/player-session';

/**
 * Closes a registration form when a player is logged in. The form may have opened before the app knew that, or he may
 * have logged in from another tab.
 */
export function closeWhenLoggedIn(isFormOpen: () => boolean): void {
  const authorizationService = inject(AuthorizationService);
  const navigationService = inject(NavigationService);
  const { player } = inject(PlayerSession);
  effect(() => {
    if (isFormOpen() && player() && authorizationService.isLoggedInAsPlayer())
      void navigationService.navigateToClosedModal();
  });
}

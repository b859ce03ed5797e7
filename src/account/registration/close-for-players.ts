import { effect, inject } from '@angular/core';
import { AuthorizationService } from '../../session/authorization.service';
import { NavigationService } from '../../session/navigation/navigation.service';
import { PlayerSession } from '../../session/player-session';

/**
 * Closes a registration's form once a player is logged in. The form may open before the app knows that he is, and
 * another tab may log him in.
 */
export function closeForPlayers(isFormOpen: () => boolean): void {
  const authorizationService = inject(AuthorizationService);
  const navigationService = inject(NavigationService);
  const { player } = inject(PlayerSession);
  effect(() => {
    if (isFormOpen() && player() && authorizationService.isLoggedInAsPlayer())
      void navigationService.navigateToClosedModal();
  });
}
